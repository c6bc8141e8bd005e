import { useEffect, useState, type ReactNode } from 'react'
import { cx } from '@/lib/cx'
import { readText, writeText } from '@/lib/storage'
import { DrawerSidebar } from './DrawerSidebar'
import { useExpansion } from './expansion'
import { PeekSidebar } from './PeekSidebar'
import { SidebarBody, type SidebarView } from './SidebarBody'
import { SidebarFooter } from './SidebarFooter'
import type { NewSpace } from './useNewSpace'

const VIEW_KEY = 'nuvra:sidebar-view'

interface SidebarProps {
  collapsed: boolean
  /** Whether the collapsed sidebar is shown over the page. */
  peek: boolean
  onPeekEnter: () => void
  onPeekLeave: () => void
  /** Whether the drawer is open. Undefined in wide windows, where the sidebar is no drawer. */
  drawer?: boolean | undefined
  onCloseDrawer: () => void
  newSpace: NewSpace
}

export function Sidebar(props: SidebarProps) {
  const { collapsed, peek, onPeekEnter, onPeekLeave, drawer, onCloseDrawer, newSpace } = props
  const [view, setView] = useState<SidebarView>(() =>
    (readText(VIEW_KEY) ?? 'main') === 'main' ? 'main' : 'spaces',
  )
  useEffect(() => void writeText(VIEW_KEY, view), [view])
  const expansion = useExpansion()
  if (newSpace.id !== undefined && view !== 'spaces') setView('spaces')

  const bodyWith = (space: NewSpace) => (
    <SidebarBody view={view} onView={setView} expansion={expansion} newSpace={space} />
  )
  const body = bodyWith(newSpace)
  if (drawer !== undefined) return <DrawerSidebar open={drawer} onClose={onCloseDrawer} body={body} />
  return (
    <>
      {/* While the sidebar is hidden, it must not ask for the name of a new space. */}
      {docked(collapsed, collapsed ? bodyWith({ ...newSpace, id: undefined }) : body)}
      {collapsed && <PeekSidebar peek={peek} onEnter={onPeekEnter} onLeave={onPeekLeave} body={body} />}
    </>
  )
}

/** The sidebar beside the page. When it collapses, it slides out to the left and stays mounted. */
function docked(collapsed: boolean, body: ReactNode) {
  return (
    <div
      inert={collapsed}
      className={cx(
        'relative z-drawer shrink-0 transition-[width] duration-200 ease-in-out',
        collapsed ? 'w-0' : 'w-65',
      )}
    >
      <aside className="absolute inset-y-0 right-0 flex w-65 flex-col border-r border-border bg-chrome [--ground:var(--chrome)]">
        {body}
        <SidebarFooter />
      </aside>
    </div>
  )
}
