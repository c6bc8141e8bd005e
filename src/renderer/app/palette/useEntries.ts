/*
 * Connects the palette to the workspace. It takes spaces, tabs, focus mode and settings from their
 * hooks, wraps them as the actions `buildIndex` expects, and adds the page rows from
 * `useContentIndex`.
 */
import { House, PanelLeft, Plus, Settings, Target } from 'lucide-react'
import { SETTINGS_SECTIONS } from '@/app/settings/sections'
import { useFocusMode } from '@/workspace/focusMode'
import { HOME_ROUTE } from '@/workspace/routes'
import { useSettingsDialog } from '@/workspace/settingsDialogs'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import { useTabs } from '@/workspace/tabs/TabsProvider'
import type { PageTypeId } from '@/workspace/types'
import { buildIndex, type PaletteEntry } from './entries'
import { useContentIndex } from './useContentIndex'

/** Returns everything that can be found now, and whether more is still loading. */
export function useEntries(
  open: boolean,
  query: string,
  shell: { toggleSidebar: () => void; newSpace: () => void },
): { entries: readonly PaletteEntry[]; pending: boolean } {
  const { spaces, addPage } = useSpaces()
  const { openPage, openPath, newTab } = useTabs()
  const { focusMode, toggleFocusMode } = useFocusMode()
  const { openSettings } = useSettingsDialog()
  const { items, pending } = useContentIndex(open, query, spaces, openPath)

  // The new page goes into the first space. Without any space nothing happens, and if `addPage`
  // yields no page, none is opened.
  const createPage = async (typeId: PageTypeId) => {
    const [target] = spaces
    if (!target) return
    const page = await addPage(target.id, typeId)
    if (page) openPage(page.id)
  }
  const index = buildIndex({
    spaces,
    actions: {
      openPage: (pageId) => (pageId === undefined ? openPath(HOME_ROUTE) : openPage(pageId)),
      openSettings,
      hasSettings: (section) => SETTINGS_SECTIONS.some(({ id }) => id === section),
      newTab,
      ...shell,
      // `run` returns nothing, so the promise is dropped on purpose.
      createPage: (typeId) => void createPage(typeId),
      focusMode,
      toggleFocusMode,
      homeIcon: House,
      settingsIcon: Settings,
      plusIcon: Plus,
      sidebarIcon: PanelLeft,
      focusIcon: Target,
    },
  })
  // The rows come last, and the search keeps the order of equal matches, so a page goes before a
  // row with the same points in its group. `pending` concerns only the rows; the index is complete
  // at once.
  return { entries: [...index, ...items], pending }
}
