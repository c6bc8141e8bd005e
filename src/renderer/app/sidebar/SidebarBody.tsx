/*
 * Lays out the switch between the two sidebar views and, below it, a scrolling area with the
 * chosen one. It keeps no state: the view and the expansion belong to `Sidebar`, so several bodies
 * mounted at once stay in step.
 */
import { House, Layers } from 'lucide-react'
import { ViewSwitch } from '@/components/page/ViewSwitch'
import type { Expansion } from './expansion'
import { MainView } from './MainView'
import { SpacesView } from './SpacesView'
import type { NewSpace } from './useNewSpace'

/**
 * `Sidebar` stores this value and reads back anything other than `main` as `spaces`.
 */
export type SidebarView = 'main' | 'spaces'

/**
 * `as const` keeps the ids as literal types, which match `SidebarView`.
 */
const VIEWS = [
  { id: 'main', label: 'Main', icon: House },
  { id: 'spaces', label: 'Spaces', icon: Layers },
] as const

interface SidebarBodyProps {
  view: SidebarView
  onView: (view: SidebarView) => void
  expansion: Expansion
  newSpace: NewSpace
}

/**
 * `newSpace` goes only to `SpacesView`, which is why `Sidebar` switches to that view once a new
 * space has an id.
 */
export function SidebarBody({ view, onView, expansion, newSpace }: SidebarBodyProps) {
  return (
    <>
      {/* The tip about spaces points here, unless the spaces themselves are shown. */}
      <div data-tour={view === 'main' ? 'space' : undefined} className="mx-2.5 mt-2.5 shrink-0 rounded-field">
        <ViewSwitch
          label="Sidebar"
          views={VIEWS}
          value={view}
          onChange={onView}
          className="w-full [&_svg]:size-3.5 [&>button]:h-7 [&>button]:flex-1 [&>button]:justify-center [&>button]:gap-1.5 [&>button]:font-medium"
        />
      </div>
      <div className="@container min-h-0 flex-1">
        <nav
          data-lenis-prevent
          aria-label="Pages"
          className="h-full overflow-y-auto overscroll-contain py-2.5 pl-2.5"
        >
          {/* The space on the right is for the scroll bar, which does not move the content when it appears. */}
          <div className="w-[calc(100cqw-20px)]">
            {view === 'main' ? (
              <MainView expansion={expansion} />
            ) : (
              <SpacesView expansion={expansion} newSpace={newSpace} />
            )}
          </div>
        </nav>
      </div>
    </>
  )
}
