import { createContext, useState, type ReactNode } from 'react'
import type { MenuOpening, MenuPlace } from '@/components/ui/layers/menu'
import { MenuPanel } from '@/components/ui/layers/MenuPanel'
import type { MenuItems } from '@/lib/menu'

interface Opened extends MenuOpening {
  items: MenuItems
  row: HTMLElement
}

type OpenRowMenu = (items: MenuItems, row: HTMLElement, at: MenuPlace | HTMLElement) => void

export const RowMenuContext = createContext<OpenRowMenu>(() => undefined)

/** The one menu of all rows. A menu for each row would take longer to draw than the row itself. */
export function RowMenu({ children }: { children: ReactNode }) {
  const [opened, setOpened] = useState<Opened | null>(null)
  const [open, setOpen] = useState(false)

  const changeOpen = (next: boolean) => {
    setOpen(next)
    if (!next) opened?.row.removeAttribute('data-active')
  }
  const show: OpenRowMenu = (items, row, at) => {
    if (!items.some(Boolean)) return
    opened?.row.removeAttribute('data-active')
    row.setAttribute('data-active', '')
    const button = at instanceof HTMLElement ? at : null
    const place = at instanceof HTMLElement ? at.getBoundingClientRect() : at
    setOpened((last) => ({ count: (last?.count ?? 0) + 1, items, row, button, place }))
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
          items={opened.items}
          side={opened.button ? 'bottom' : 'right'}
          align={opened.button ? 'end' : 'start'}
          sideOffset={opened.button ? 4 : 2}
        />
      )}
    </RowMenuContext>
  )
}
