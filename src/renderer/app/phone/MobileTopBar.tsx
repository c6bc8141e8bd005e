/*
 * Draws the bar at the top of the phone layout from the active tab: its icon, its title and a way
 * back. It keeps no state; going back is left to `useTabs`, and the menu and the search to the
 * parent. The header is marked as a region for dragging the window, and the buttons in it are
 * exempted so that they still receive clicks.
 */
import { ArrowLeft, Menu, Search } from 'lucide-react'
import type { ReactNode } from 'react'
import { TabIcon } from '@/app/shell/TabIcon'
import { WindowButtons } from '@/components/ui/window/WindowButtons'
import { SessionPill } from '@/features/focus/session/SessionPill'
import { useTabs } from '@/workspace/tabs/TabsProvider'

interface MobileTopBarProps {
  onMenu: () => void
  onSearch: () => void
}

export function MobileTopBar({ onMenu, onSearch }: MobileTopBarProps) {
  // `canGoBack` decides which button stands on the left: the menu button gives way to the back
  // button as long as there is somewhere to go back to.
  const { active, titleOf, canGoBack, goBack } = useTabs()
  return (
    <header className="shrink-0 border-b border-border bg-chrome pt-[env(safe-area-inset-top)] select-none [--app-region:drag] [&_button]:[--app-region:no-drag]">
      <div className="flex h-13 items-center gap-1 px-1">
        {canGoBack ? (
          <TouchButton label="Back" onClick={goBack}>
            <ArrowLeft className="size-5" />
          </TouchButton>
        ) : (
          <TouchButton label="Open the menu" onClick={onMenu}>
            <Menu className="size-5" />
          </TouchButton>
        )}
        <TabIcon tab={active} className="size-4.5 shrink-0" />
        <span className="ml-1.5 min-w-0 flex-1 truncate text-card">{titleOf(active)}</span>
        <SessionPill />
        <TouchButton label="Search" onClick={onSearch}>
          <Search className="size-5" />
        </TouchButton>
        {/* A desktop window that is zoomed in can be as narrow as a phone, and it has no frame with buttons. */}
        <WindowButtons className="-mr-1 text-soft-foreground" />
      </div>
    </header>
  )
}

/** An icon button that is large enough for a finger. */
export function TouchButton(props: { label: string; onClick: () => void; children: ReactNode }) {
  // The children are meant to be a bare icon, so `label` is the name that a screen reader
  // announces. With Tailwind's default spacing and a root size of 16px the button measures 44px.
  return (
    <button
      type="button"
      aria-label={props.label}
      onClick={props.onClick}
      className="grid size-11 shrink-0 place-items-center rounded-control text-soft-foreground focus-ring -outline-offset-2 active:bg-fill-3"
    >
      {props.children}
    </button>
  )
}
