import { Lock } from 'lucide-react'
import type { MenuItem } from '@/lib/menu'
import type { Page, Space } from './types'

/** A page with the name of its space, for lists that show pages of several spaces. */
export interface PlacedPage extends Page {
  spaceName: string
}

/** "Home / Tasks" */
export const placedName = ({ spaceName, name }: PlacedPage) => `${spaceName} / ${name}`

/** The pages of one type, in the order of these spaces. */
export const pagesOfType = (spaces: readonly Space[], typeId: string): PlacedPage[] =>
  spaces.flatMap((space) =>
    space.pages.filter((page) => page.typeId === typeId).map((page) => ({ ...page, spaceName: space.name })),
  )

/** Menu items to choose one of these pages as the target. Locked pages are disabled. */
export const targetItems = (pages: readonly PlacedPage[], onPick: (page: Page) => void): MenuItem[] =>
  pages.map((page) => ({
    id: page.id,
    label: placedName(page),
    icon: page.locked ? Lock : undefined,
    disabled: page.locked,
    onSelect: () => onPick(page),
  }))
