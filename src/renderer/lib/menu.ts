import type { ComponentType } from 'react'

export type Icon = ComponentType<{ className?: string | undefined }>

/** One entry of every action and context menu. */
export interface MenuItem {
  /** Unique among its siblings. */
  id: string
  label: string
  icon?: Icon | undefined
  onSelect?: (() => void) | undefined
  disabled?: boolean | undefined
  /** What holds now, among entries to choose from. */
  current?: boolean | undefined
  /** Destructive: tinted while highlighted. */
  danger?: boolean | undefined
  separatorBefore?: boolean | undefined
  /** A hint only; it binds no key. */
  shortcut?: string | undefined
  /** With at least one entry this is a submenu. */
  items?: MenuItems | undefined
}

/** Empty places are skipped, so that callers can write conditional entries inline. */
export type MenuItems = readonly (MenuItem | false | null | undefined)[]

/** What is drawn more seldom than it changes gives what makes the entries: it is asked whenever the menu opens. */
export type Menu = MenuItems | (() => MenuItems)

export const entriesOf = (menu: Menu): MenuItem[] =>
  (typeof menu === 'function' ? menu() : menu).filter((item): item is MenuItem => Boolean(item))
