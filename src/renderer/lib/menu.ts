import type { ComponentType } from 'react'

export type Icon = ComponentType<{ className?: string | undefined }>

/** An entry of an action or context menu. */
export interface MenuItem {
  /** Unique among its siblings. */
  id: string
  label: string
  icon?: Icon | undefined
  onSelect?: (() => void) | undefined
  disabled?: boolean | undefined
  /** Marks the current choice. */
  current?: boolean | undefined
  /** A destructive action, which is tinted while it is highlighted. */
  danger?: boolean | undefined
  separatorBefore?: boolean | undefined
  /** Is only shown; it does not bind the key. */
  shortcut?: string | undefined
  /** The entries of a submenu. An empty list makes no submenu. */
  items?: MenuItems | undefined
}

/** Falsy entries are skipped, so that callers can write conditions inline. */
export type MenuItems = readonly (MenuItem | false | null | undefined)[]

/**
 * The entries, or a function that returns them. The function runs when the menu opens, so that a component need not
 * render again whenever its menu changes.
 */
export type Menu = MenuItems | (() => MenuItems)

export const entriesOf = (menu: Menu): MenuItem[] =>
  (typeof menu === 'function' ? menu() : menu).filter((item): item is MenuItem => Boolean(item))
