/*
 * Draws the navigation bar of the phone layout and owns the open state of the list of tabs. Home
 * and the number of tabs come from `useTabs`, and Capture starts through its own hook, while
 * Search and Pages are handed to the parent through callbacks. The sheet is rendered beside the
 * bar and can set the shared open state back to false itself.
 */
import { House, Layers, Menu, Search } from 'lucide-react'
import { useState } from 'react'
import type { ReactNode } from 'react'
import { useStartCapture } from '@/features/capture/startCapture'
import type { Icon } from '@/lib/menu'
import { QUICK_CAPTURE } from '@/workspace/pageTypes'
import { HOME_ROUTE } from '@/workspace/routes'
import { useTabs } from '@/workspace/tabs/TabsProvider'
import { lazyDialog } from '@/components/ui/layers/lazyDialog'

/**
 * The dynamic import keeps the sheet out of the static imports of this module. The module exports
 * it by name, so the loader picks that export out of the result.
 */
const TabsSheet = lazyDialog('The list of tabs', async () => (await import('./TabsSheet')).TabsSheet)

interface MobileNavProps {
  onSearch: () => void
  onMenu: () => void
}

export function MobileNav({ onSearch, onMenu }: MobileNavProps) {
  // Home is marked as current only if the path of the active tab equals `HOME_ROUTE` exactly.
  const { active, tabs, openPath } = useTabs()
  const startCapture = useStartCapture()
  const [tabsOpen, setTabsOpen] = useState(false)
  return (
    <>
      <nav
        aria-label="App"
        className="flex shrink-0 border-t border-border bg-chrome pb-[env(safe-area-inset-bottom)] select-none pointer-coarse:in-data-keyboard:hidden"
      >
        <Item
          label="Home"
          icon={House}
          current={active.path === HOME_ROUTE}
          onClick={() => openPath(HOME_ROUTE)}
        />
        <Item label="Search" icon={Search} onClick={onSearch} />
        <Item label="Capture" icon={QUICK_CAPTURE.icon} onClick={startCapture} />
        <Item label="Tabs" icon={Layers} onClick={() => setTabsOpen(true)}>
          <span
            aria-hidden
            className="absolute -top-1.5 left-3 grid size-4 place-items-center rounded-pill bg-foreground font-display text-[10px]/none font-semibold text-background ring-2 ring-chrome"
          >
            {tabs.length}
          </span>
        </Item>
        <Item label="Pages" icon={Menu} onClick={onMenu} />
      </nav>
      <TabsSheet open={tabsOpen} onOpenChange={setTabsOpen} />
    </>
  )
}

interface ItemProps {
  label: string
  icon: Icon
  current?: boolean | undefined
  onClick: () => void
  children?: ReactNode
}

/**
 * The label also makes the `data-tour` value: "Home" becomes `phone-home`. Renaming or translating
 * a label therefore changes what a tour has to look for. The children sit in the relative box of
 * the icon, so the number of tabs is positioned against the icon and not against the whole button.
 */
function Item({ label, icon: Glyph, current = false, onClick, children }: ItemProps) {
  return (
    <button
      type="button"
      data-tour={`phone-${label.toLowerCase()}`}
      aria-current={current ? 'page' : undefined}
      onClick={onClick}
      className="flex h-15.75 flex-1 flex-col items-center justify-center gap-1.25 rounded-control text-tiny text-soft-foreground focus-ring -outline-offset-2 active:bg-fill-3 aria-[current]:text-primary-strong"
    >
      <span className="relative">
        <Glyph className="size-5" />
        {children}
      </span>
      {label}
    </button>
  )
}
