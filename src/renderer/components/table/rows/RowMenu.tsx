/*
 * Holds the one open row menu and hands `show` to the rows through context. While a menu is open,
 * its row carries `data-active`, which is set directly on the element so that no row has to render
 * again.
 */
import { createContext, useState, type ReactNode } from 'react'
import type { MenuOpening, MenuPlace } from '@/components/ui/layers/menu'
import { MenuPanel } from '@/components/ui/layers/MenuPanel'
import { entriesOf, type Menu } from '@/lib/menu'

interface Opened extends MenuOpening {
  menu: Menu
  row: HTMLElement
}

type OpenRowMenu = (menu: Menu, row: HTMLElement, at: MenuPlace | HTMLElement) => void

export const RowMenuContext = createContext<OpenRowMenu>(() => undefined)

/** One menu for all rows: a menu in each row would take longer to render than the row itself. */
export function RowMenu({ children }: { children: ReactNode }) {
  // Kept after closing, so the panel stays mounted with `open` false.
  const [opened, setOpened] = useState<Opened | null>(null)
  const [open, setOpen] = useState(false)

  const changeOpen = (next: boolean) => {
    setOpen(next)
    if (!next) opened?.row.removeAttribute('data-active')
  }
  const show: OpenRowMenu = (menu, row, at) => {
    // An empty menu opens nothing and leaves one that is already open as it is.
    if (entriesOf(menu).length === 0) return
    // Another row may still be marked if its menu was not closed first.
    opened?.row.removeAttribute('data-active')
    row.setAttribute('data-active', '')
    const button = at instanceof HTMLElement ? at : null
    const place = at instanceof HTMLElement ? at.getBoundingClientRect() : at
    // `count` is the key of the panel, so every opening mounts a new one, even for the same row.
    setOpened((last) => ({ count: (last?.count ?? 0) + 1, menu, row, button, place }))
    setOpen(true)
  }

  return (
    <RowMenuContext value={show}>
      {children}
      {opened && (
        <MenuPanel
          key={opened.count}
          open={open}
          onOpenChange={changeOpen}
          opening={opened}
          items={opened.menu}
          side={opened.button ? 'bottom' : 'right'}
          align={opened.button ? 'end' : 'start'}
          sideOffset={opened.button ? 4 : 2}
        />
      )}
    </RowMenuContext>
  )
}
