import { Lock } from 'lucide-react'
import type { MenuItem } from '@/lib/menu'
import type { Page, Space } from './types'

interface PageTarget {
  page: Page
  /** Tells it apart from those of other spaces: "Home / Tasks". */
  label: string
}

/** The pages of one type, to which something can go. */
export const pageTargets = (spaces: readonly Space[], typeId: string): PageTarget[] =>
  spaces.flatMap((space) =>
    space.pages
      .filter((page) => page.typeId === typeId)
      .map((page) => ({ page, label: `${space.name} / ${page.name}` })),
  )

/** Their entries in a menu. One that is locked takes nothing. */
export const targetItems = (targets: readonly PageTarget[], onPick: (page: Page) => void): MenuItem[] =>
  targets.map(({ page, label }) => ({
    id: page.id,
    label,
    icon: page.locked ? Lock : undefined,
    disabled: page.locked,
    onSelect: () => onPick(page),
  }))
