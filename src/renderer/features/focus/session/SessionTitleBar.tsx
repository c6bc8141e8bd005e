import { ChevronLeft, ChevronRight } from 'lucide-react'
import { useEffect, useState, type ComponentType } from 'react'
import { IconButton } from '@/components/ui/IconButton'
import { WindowButtons } from '@/components/ui/window/WindowButtons'
import { cx } from '@/lib/cx'
import { QUICK_CAPTURE } from '@/workspace/pageTypes'
import { NEW_CAPTURE_ROUTE } from '@/workspace/routes'
import { useTabs } from '@/workspace/tabs/TabsProvider'

/** How close to the top of the window the pointer must be to show the bar, in px. */
const REVEAL_PX = 72
const HIDE_AFTER_MS = 1200

/** Whether the bar is visible. In full screen it is only visible while the pointer is near it. */
function useRevealed(autoHide: boolean) {
  const [revealed, setRevealed] = useState(false)
  useEffect(() => {
    if (!autoHide) return
    let timer: ReturnType<typeof setTimeout> | undefined
    const move = ({ clientY }: PointerEvent) => {
      if (clientY <= REVEAL_PX) {
        clearTimeout(timer)
        timer = undefined
        setRevealed(true)
      } else if (timer === undefined) {
        timer = setTimeout(() => setRevealed(false), HIDE_AFTER_MS)
      }
    }
    addEventListener('pointermove', move)
    return () => {
      removeEventListener('pointermove', move)
      clearTimeout(timer)
      setRevealed(false)
    }
  }, [autoHide])
  return !autoHide || revealed
}

interface SessionTitleBarProps {
  Tabs: ComponentType<{ onChosen: () => void }>
  tabsOpen: boolean
  onTabsOpen: (open: boolean) => void
  /** Minimizes the session. */
  onMinimize: () => void
  /** Hides the bar until the pointer comes near it, as in full screen. */
  autoHide: boolean
}

/** The title bar of the session screen. The user can drag the window by it, and open the tabs in it. */
export function SessionTitleBar({ Tabs, tabsOpen, onTabsOpen, onMinimize, autoHide }: SessionTitleBarProps) {
  const { openPath } = useTabs()
  const revealed = useRevealed(autoHide)
  const [rendersTabs, setRendersTabs] = useState(false)
  if (tabsOpen && !rendersTabs) setRendersTabs(true)
  const Chevron = tabsOpen ? ChevronLeft : ChevronRight
  return (
    <header
      className={cx(
        'relative flex h-11 shrink-0 items-center transition-opacity duration-300 select-none [--app-region:drag] has-focus-visible:pointer-events-auto has-focus-visible:opacity-100 [&_button]:[--app-region:no-drag]',
        !revealed && 'pointer-events-none opacity-0',
      )}
    >
      <IconButton
        size="md"
        label={tabsOpen ? 'Hide your tabs' : 'Show your tabs'}
        title={
          tabsOpen
            ? 'Hide your tabs (Esc) — pick one to leave; the session keeps running'
            : 'Show your tabs — the session stays on screen'
        }
        aria-expanded={tabsOpen}
        onClick={() => onTabsOpen(!tabsOpen)}
        className="mx-2"
      >
        <Chevron />
      </IconButton>
      <div className="flex min-w-0 flex-1 self-stretch">
        {rendersTabs && (
          <div
            data-state={tabsOpen ? 'open' : 'closed'}
            inert={!tabsOpen}
            onAnimationEnd={({ target, currentTarget }) =>
              target === currentTarget && setRendersTabs(tabsOpen)
            }
            className="flex min-w-0 flex-1 animate-strip items-center"
          >
            <Tabs onChosen={onMinimize} />
            <IconButton
              size="md"
              label={QUICK_CAPTURE.label}
              onClick={() => {
                onMinimize()
                openPath(NEW_CAPTURE_ROUTE, { newTab: true })
              }}
              className="mx-1.5"
            >
              <QUICK_CAPTURE.icon />
            </IconButton>
          </div>
        )}
      </div>
      <WindowButtons />
    </header>
  )
}
