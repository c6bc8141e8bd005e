/*
 * Covers the window with the running session and joins its parts: background, title bar, title,
 * dial, audio and the dialog for ending it. SessionOverlay decides whether the screen exists, and
 * SessionScreen holds what lasts only while it is shown, such as the open tabs and the keyboard
 * focus. The settings come from the session's focus page, while pausing, renaming and minimizing
 * go to the running session that all windows share.
 */
import { ImageIcon, Maximize, Minimize } from 'lucide-react'
import { capabilities } from '@platform'
import { useEffect, useRef, useState, type ComponentProps, type ComponentType } from 'react'
import { LIMITS } from '../../../../shared/limits.ts'
import { createFocusReturn } from '@/components/ui/layers/focusReturn'
import { usePageKeys } from '@/components/page/usePageKeys'
import { useAuth } from '@/lib/server/auth'
import { cx } from '@/lib/cx'
import { FocusIcon } from '@/workspace/pageGlyphs'
import { usePageSettingsDialog } from '@/workspace/settingsDialogs'
import { BackgroundChoice } from '../BackgroundChoice'
import type { FocusSession } from '../model'
import { useFocusSession } from '../runningSession'
import { useFocusSettings } from '../settings'
import { AudioBar } from './AudioBar'
import { EndSessionDialog } from './EndSessionDialog'
import { SessionBackground } from './SessionBackground'
import { SessionDial, type ClockMode } from './SessionDial'
import { SessionTitleBar } from './SessionTitleBar'
import { useFullScreen } from './useFullScreen'
import { useUnrecordedReason } from './useUnrecordedReason'

interface SessionOverlayProps {
  open: boolean
  Tabs: ComponentType<{ onChosen: () => void }>
}

/** Shows the running session over the whole window. */
export function SessionOverlay({ open, Tabs }: SessionOverlayProps) {
  const { session, pageId } = useFocusSession()
  // The mode is held here because SessionScreen is unmounted when the session is minimized, which
  // would reset it to the full clock.
  const [clockMode, setClockMode] = useState<ClockMode>('full')
  // Leaving out SessionScreen also runs the cleanup of its effect, which gives the keyboard focus
  // back.
  if (!open || !session) return null
  return (
    <SessionScreen
      session={session}
      pageId={pageId ?? ''}
      Tabs={Tabs}
      clockMode={clockMode}
      onClockMode={setClockMode}
    />
  )
}

interface SessionScreenProps extends Pick<SessionOverlayProps, 'Tabs'> {
  session: FocusSession
  pageId: string
  clockMode: ClockMode
  onClockMode: (mode: ClockMode) => void
}

/** Mounted only while the session covers the window. */
function SessionScreen({ session, pageId, Tabs, clockMode, onClockMode }: SessionScreenProps) {
  const { running, pause, resume, rename, setMinimized } = useFocusSession()
  const { settings } = useFocusSettings(pageId)
  const { openPageSettings } = usePageSettingsDialog()
  const signedIn = useAuth().status === 'signed-in'
  const screen = useRef<HTMLDivElement>(null)
  const { fullScreen, toggle } = useFullScreen()
  const [tabsOpen, setTabsOpen] = useState(false)
  // This only opens the dialog. The session goes on until the user confirms there.
  const [ending, setEnding] = useState(false)
  const unrecordedReason = useUnrecordedReason()

  // The empty dependency list ties this to mounting and unmounting. If it ran on later renders, it
  // would pull the focus out of the title while the user types.
  useEffect(() => {
    // The focused element has to be read before the next line moves the focus, or the screen
    // itself would be remembered.
    const returnFocus = createFocusReturn(document.activeElement)
    screen.current?.focus()
    return () => {
      // Browsers fall back to the body when the focused element is removed. This is a function
      // because it is asked twice, the second time to see whether returnFocus has worked. Focus
      // that has already gone elsewhere is left alone.
      const isFocusLost = () => document.activeElement === document.body
      if (isFocusLost()) returnFocus()
      // The button that opened the session was removed in the meantime. The focus returns to the new one.
      if (isFocusLost()) document.querySelector<HTMLElement>('[data-session-pill]')?.focus()
    }
  }, [])

  usePageKeys((event) => {
    // Without this, Space and Escape would still control the session behind the sign-in screen.
    if (!signedIn) return
    if (event.key === ' ') {
      // This comes before the check for repeats, so that holding the key down does not scroll the
      // page either.
      event.preventDefault()
      // A key that is held down sends repeated events, which would switch between pause and resume
      // over and over.
      if (event.repeat) return
      if (running) pause()
      else resume()
    } else if (event.key === 'Escape') {
      event.preventDefault()
      // Escape closes one layer at a time: the first press closes the open tabs, and the next one
      // minimizes the session, which keeps running.
      if (tabsOpen) setTabsOpen(false)
      else setMinimized(true)
    }
  }, screen)

  // The background is positioned absolutely and comes first, and the rows after it are positioned
  // too, so that they are painted over it. The title has no state of its own: each keystroke goes
  // through rename into local storage, and from there to the other windows.
  return (
    <div
      ref={screen}
      role="dialog"
      aria-modal
      aria-label="Focus session"
      data-state="open"
      data-lenis-prevent
      tabIndex={-1}
      // Nothing below the sign-in screen may take the focus.
      inert={!signedIn}
      className="dark fixed inset-0 z-session flex flex-col overflow-hidden bg-background text-foreground outline-none"
    >
      <SessionBackground pageId={pageId} background={settings.background} session={session} />
      <SessionTitleBar
        Tabs={Tabs}
        tabsOpen={tabsOpen}
        onTabsOpen={setTabsOpen}
        onMinimize={() => setMinimized(true)}
        autoHide={fullScreen}
      />
      <div className="relative flex shrink-0 flex-wrap items-center gap-x-6 gap-y-2 px-6 py-2">
        <FocusIcon className="size-5 shrink-0" />
        <input
          aria-label="Session title"
          data-limit={LIMITS.line}
          placeholder="What are you working on?"
          value={session.title}
          onChange={({ target }) => rename(target.value)}
          className="-ml-2 min-w-40 flex-1 truncate bg-transparent font-display text-dialog outline-none [text-shadow:0_1px_6px_rgb(0_0_0/0.4)] placeholder:text-soft-foreground"
        />
        <div className="grid auto-cols-fr grid-flow-col gap-2.5">
          {capabilities.nativeFullScreen && (
            <SideButton icon={fullScreen ? Minimize : Maximize} onClick={toggle}>
              {fullScreen ? 'Exit full screen' : 'Full screen'}
            </SideButton>
          )}
          <BackgroundChoice pageId={pageId} align="start" className="dark">
            <SideButton icon={ImageIcon}>Background</SideButton>
          </BackgroundChoice>
          <SideButton className="text-danger-text" onClick={() => setEnding(true)}>
            End session
          </SideButton>
        </div>
      </div>
      {unrecordedReason && (
        <p
          role="status"
          className="relative mx-4 shrink-0 self-center rounded-field border border-white/8 px-4 py-2 text-small glass-session"
        >
          {unrecordedReason}
        </p>
      )}
      <div className="relative flex min-h-0 flex-1 overflow-y-auto px-4 py-2">
        <SessionDial session={session} clockMode={clockMode} onClockMode={onClockMode} />
      </div>
      <AudioBar
        settings={settings}
        onOpenSettings={() => {
          // The session gives up the window first, since it would otherwise still cover it when
          // the settings open.
          setMinimized(true)
          openPageSettings(pageId)
        }}
      />
      <EndSessionDialog open={ending} onOpenChange={setEnding} session={session} />
    </div>
  )
}

interface SideButtonProps extends ComponentProps<'button'> {
  icon?: ComponentType<{ className?: string }>
}

/**
 * The icon is renamed to Glyph because JSX takes a tag in lower case for an HTML element. The
 * other props are spread before className, so that a caller's classes are added to the base ones
 * and do not replace them.
 */
function SideButton({ icon: Glyph, className, children, ...props }: SideButtonProps) {
  return (
    <button
      type="button"
      {...props}
      className={cx(
        'flex h-8.5 items-center justify-center gap-2 rounded-pill border border-white/8 px-4 text-small font-medium whitespace-nowrap focus-ring glass-session transition-colors hover:bg-black/70',
        className,
      )}
    >
      {Glyph && <Glyph className="size-4" />}
      {children}
    </button>
  )
}
