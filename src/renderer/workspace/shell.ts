import { useOutletContext } from 'react-router'

/** What the app shell provides to the page that it shows. */
export interface Shell {
  /** Opens the command palette. `seed` is the first query. */
  openSearch: (seed?: string) => void
  isSidebarCollapsed: () => boolean
  setSidebarCollapsed: (collapsed: boolean) => void
  /** The element beside the main area in which pages render their detail panel; null until it is mounted. */
  panelSlot: HTMLElement | null
}

export const useShell = () => useOutletContext<Shell>()
