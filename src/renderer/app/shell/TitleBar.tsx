import { isMac, toggleMaximize } from '@platform'
import { ArrowLeft, ArrowRight, PanelLeft, Search, Target } from 'lucide-react'
import type { MouseEvent } from 'react'
import { useLocation } from 'react-router'
import { WindowButtons } from '@/components/ui/window/WindowButtons'
import { useStartCapture } from '@/features/capture/startCapture'
import { SessionPill } from '@/features/focus/session/SessionPill'
import { useAppSettings } from '@/lib/settings/AppSettingsProvider'
import { IconButton } from '@/components/ui/IconButton'
import { cx } from '@/lib/cx'
import { useFocusMode } from '@/workspace/focusMode'
import { QUICK_CAPTURE } from '@/workspace/pageTypes'
import { isCaptureRoute } from '@/workspace/routes'
import { useTabs } from '@/workspace/tabs/TabsProvider'
import { TabBar } from './TabBar'
import { useReturnMotion } from './useReturnMotion'

interface TitleBarProps {
  onToggleSidebar: () => void
  onSearch: () => void
  sidebarCollapsed: boolean
  /** Whether the collapsed sidebar is shown over the page. */
  peek: boolean
  /** Called when the pointer enters or leaves the sidebar button. */
  onPeekEnter?: (() => void) | undefined
  onPeekLeave?: (() => void) | undefined
}

/** The top of the frameless window, by which it is dragged. */
export function TitleBar(props: TitleBarProps) {
  const { focusMode } = useFocusMode()
  const cluster = useReturnMotion(0)
  const tabs = useReturnMotion(60)

  const onMouseDown = (event: MouseEvent<HTMLElement>) => {
    // Some hosts handle double clicks on the title bar themselves, and prevent the default.
    if (event.detail !== 2 || event.defaultPrevented) return
    if (event.target instanceof Element && event.target.closest('button, [role=status]')) return
    void toggleMaximize()
  }

  return (
    <header
      onMouseDown={onMouseDown}
      className="flex h-11 shrink-0 items-center border-b border-border bg-chrome select-none [--app-region:drag] [&_button]:[--app-region:no-drag]"
    >
      <div ref={cluster} className="flex shrink-0 self-stretch">
        <NavigationCluster {...props} />
      </div>
      <div ref={tabs} className="flex min-w-0 flex-1 items-center self-stretch">
        <TabBar />
        <CaptureButton />
      </div>
      <SessionPill />
      {focusMode && (
        <span
          role="status"
          title="Focus mode is on — menus and customisation are hidden. Turn it off from the sidebar footer, or with Ctrl+F."
          className="mx-1.5 flex h-6 shrink-0 items-center gap-1.5 rounded-pill border border-active-edge bg-active-fill px-2.5 text-label font-medium text-primary-strong [--app-region:no-drag]"
        >
          <Target className="size-3.5" />
          Focus
        </span>
      )}
      <WindowButtons className="text-soft-foreground" />
    </header>
  )
}

/** The buttons for navigation. Above an open sidebar, they are as wide as the sidebar and continue its border. */
function NavigationCluster({
  sidebarCollapsed,
  peek,
  onToggleSidebar,
  onSearch,
  onPeekEnter,
  onPeekLeave,
}: TitleBarProps) {
  const { goBack, goForward, canGoBack, canGoForward } = useTabs()
  const sidebarTip = sidebarCollapsed ? 'Show sidebar — Ctrl+B (hover to peek)' : 'Hide sidebar — Ctrl+B'
  return (
    <div
      className={cx(
        'flex shrink-0 items-center gap-0.5 self-stretch border-r px-2 transition-[width,border-color] duration-200 ease-in-out',
        // Space for the window buttons of macOS.
        isMac && 'pl-20',
        sidebarCollapsed ? 'border-transparent' : 'w-65 border-border',
        sidebarCollapsed && (isMac ? 'w-56' : 'w-38'),
      )}
    >
      <IconButton
        size="md"
        label="Toggle sidebar"
        // A tooltip would cover the sidebar.
        title={peek ? '' : sidebarTip}
        onClick={onToggleSidebar}
        onPointerEnter={onPeekEnter}
        onPointerLeave={onPeekLeave}
      >
        <PanelLeft />
      </IconButton>
      <IconButton size="md" label="Search (Ctrl+F)" title="Search — Ctrl+F" onClick={onSearch}>
        <Search />
      </IconButton>
      {/* `IconButton` does not set `disabled`, or the second of two quick clicks would maximise the window. */}
      <IconButton size="md" label="Back" title="" disabled={!canGoBack} onClick={goBack} className="ml-auto">
        <ArrowLeft />
      </IconButton>
      <IconButton size="md" label="Forward" title="" disabled={!canGoForward} onClick={goForward}>
        <ArrowRight />
      </IconButton>
    </div>
  )
}

function CaptureButton() {
  const startCapture = useStartCapture()
  const { pathname } = useLocation()
  const { settings } = useAppSettings()
  if (!settings.showCaptureButton) return null
  return (
    <IconButton
      size="md"
      label={QUICK_CAPTURE.label}
      title={`${QUICK_CAPTURE.label} — Ctrl+Q`}
      onClick={startCapture}
      className={cx('mx-1.5', isCaptureRoute(pathname) && 'bg-fill-3 text-primary-strong')}
    >
      <QUICK_CAPTURE.icon />
    </IconButton>
  )
}
