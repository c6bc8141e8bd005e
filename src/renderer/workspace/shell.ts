import { useOutletContext } from 'react-router'

/** What the app shell offers to the screen it shows. */
export interface Shell {
  /** Opens the command palette, with a first query if given. */
  openSearch: (seed?: string) => void
  isSidebarCollapsed: () => boolean
  setSidebarCollapsed: (collapsed: boolean) => void
  /** Beside the main area, where pages draw their detail panel; null before it exists. */
  panelSlot: HTMLElement | null
}

export const useShell = () => useOutletContext<Shell>()
