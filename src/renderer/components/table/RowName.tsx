import type { ReactNode } from 'react'
import type { MenuItems } from '@/lib/menu'

export interface RowNameProps {
  name: string
  /** Shown, muted, in place of an empty name. */
  untitled: string
  /** Struck through. */
  done?: boolean | undefined
  /** Behind the name: "2/5". */
  count?: string | undefined
  /** The arrow that shows the lines under the row; absent when it has none. */
  disclosure?: { open: boolean; label: string; onToggle: () => void } | undefined
  /** Whether names of this table leave room for the arrow. */
  slot?: boolean | undefined
  openLabel: string
  onOpen: () => void
  menuLabel: string
  menu: MenuItems
  onMenuOpen?: ((open: boolean) => void) | undefined
}

/** The content of a row's name cell; its two buttons show when the pointer or the keyboard comes near. */
export function RowName(_props: RowNameProps): ReactNode {
  return null
}
