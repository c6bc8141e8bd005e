import {
  ArrowRight,
  Copy,
  FilePlus,
  FolderInput,
  Pencil,
  Smile,
  SquareArrowOutUpRight,
  Star,
  StarOff,
  Trash2,
} from 'lucide-react'
import type { MenuItem, MenuItems } from '@/lib/menu'
import { useSpaces } from './spaces/SpacesProvider'
import { useTabs } from './tabs/TabsProvider'

/** The items of a page's menu that remain when customising is not allowed. */
export const PAGE_NAVIGATION_ACTIONS: readonly string[] = ['open', 'open-new']

export interface PageActionOptions {
  onRename?: (() => void) | undefined
  onChangeIcon?: (() => void) | undefined
  /** Called instead of deleting the page at once. */
  onDelete?: (() => void) | undefined
}

export interface SpaceActionOptions {
  onRename?: (() => void) | undefined
  /** Called instead of deleting the space at once. */
  onDelete?: (() => void) | undefined
  onNewPage?: (() => void) | undefined
}

const present = (items: MenuItems): MenuItem[] => items.filter((item) => !!item)

const favoriteItem = (starred: boolean, toggle: () => void): MenuItem => ({
  id: 'favorite',
  label: starred ? 'Remove from favourites' : 'Add to favourites',
  icon: starred ? StarOff : Star,
  onSelect: toggle,
})

/** Returns a function that builds the menu of a page. Call it at every render of the menu. */
export function usePageActions(
  pageId: string,
  { onRename, onChangeIcon, onDelete }: PageActionOptions = {},
): () => MenuItem[] {
  const { spaces, resolvePage, duplicatePage, togglePageFavorite, movePage, deletePage } = useSpaces()
  const { openPage } = useTabs()

  const duplicate = async () => {
    const copy = await duplicatePage(pageId)
    if (copy) openPage(copy.id)
  }

  return () => {
    const entry = resolvePage(pageId)
    if (!entry) return []
    const targets = spaces.filter((space) => space.id !== entry.space.id)
    return present([
      { id: 'open', label: 'Open in this tab', icon: ArrowRight, onSelect: () => openPage(pageId) },
      {
        id: 'open-new',
        label: 'Open in new tab',
        icon: SquareArrowOutUpRight,
        onSelect: () => openPage(pageId, { newTab: true }),
      },
      onRename && { id: 'rename', label: 'Rename', icon: Pencil, onSelect: onRename, separatorBefore: true },
      onChangeIcon && {
        id: 'icon',
        label: 'Change icon',
        icon: Smile,
        onSelect: onChangeIcon,
        separatorBefore: !onRename,
      },
      {
        id: 'duplicate',
        label: 'Duplicate',
        icon: Copy,
        onSelect: () => void duplicate(),
        separatorBefore: !onRename && !onChangeIcon,
      },
      favoriteItem(entry.page.favorite, () => togglePageFavorite(pageId)),
      targets.length > 0 && {
        id: 'move',
        label: 'Move to',
        icon: FolderInput,
        items: targets.map((space) => ({
          id: `move-${space.id}`,
          label: space.name,
          onSelect: () => movePage(pageId, space.id),
        })),
      },
      {
        id: 'delete',
        label: 'Delete page',
        icon: Trash2,
        onSelect: onDelete ?? (() => deletePage(pageId)),
        danger: true,
        separatorBefore: true,
      },
    ])
  }
}

/** Returns a function that builds the menu of a space. Call it at every render of the menu. */
export function useSpaceActions(
  spaceId: string,
  { onRename, onDelete, onNewPage }: SpaceActionOptions = {},
): () => MenuItem[] {
  const { spaces, toggleFavorite, deleteSpace } = useSpaces()

  return () => {
    const space = spaces.find((candidate) => candidate.id === spaceId)
    if (!space) return []
    return present([
      onNewPage && { id: 'new-page', label: 'New page…', icon: FilePlus, onSelect: onNewPage },
      onRename && {
        id: 'rename',
        label: 'Rename space',
        icon: Pencil,
        onSelect: onRename,
        separatorBefore: true,
      },
      { ...favoriteItem(space.favorite, () => toggleFavorite(spaceId)), separatorBefore: !onRename },
      {
        id: 'delete',
        label: 'Delete space',
        icon: Trash2,
        onSelect: onDelete ?? (() => deleteSpace(spaceId)),
        danger: true,
        // Without a space there is nowhere to put a page.
        disabled: spaces.length <= 1,
        separatorBefore: true,
      },
    ])
  }
}

/** The items with these ids, in the order of the menu and without a separator at the top. */
export function keepItems(items: MenuItems | null | undefined, ids: readonly string[]): MenuItem[] {
  const [first, ...rest] = present(items ?? []).filter((item) => ids.includes(item.id))
  return first ? [{ ...first, separatorBefore: false }, ...rest] : []
}
