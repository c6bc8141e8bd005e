import { House, Layers } from 'lucide-react'
import { ViewSwitch } from '@/components/page/ViewSwitch'
import type { Expansion } from './expansion'
import { MainView } from './MainView'
import { SpacesView } from './SpacesView'

export type SidebarView = 'main' | 'spaces'

const VIEWS = [
  { id: 'main', label: 'Main', icon: House },
  { id: 'spaces', label: 'Spaces', icon: Layers },
] as const

interface SidebarBodyProps {
  view: SidebarView
  onView: (view: SidebarView) => void
  expansion: Expansion
}

export function SidebarBody({ view, onView, expansion }: SidebarBodyProps) {
  return (
    <>
      <div className="shrink-0 px-2.5 pt-2.5">
        <ViewSwitch
          label="Sidebar"
          views={VIEWS}
          value={view}
          onChange={onView}
          className="w-full [&_svg]:size-3.5 [&>button]:h-7 [&>button]:flex-1 [&>button]:justify-center [&>button]:gap-1.5 [&>button]:font-medium"
        />
      </div>
      <nav
        data-lenis-prevent
        aria-label="Pages"
        className="min-h-0 flex-1 [scrollbar-gutter:stable] overflow-y-auto overscroll-contain py-2.5 pl-2.5"
      >
        {view === 'main' ? <MainView expansion={expansion} /> : <SpacesView expansion={expansion} />}
      </nav>
    </>
  )
}
