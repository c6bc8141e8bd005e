/*
 * Provides a function through context that opens a single shared menu for whichever row calls it.
 * The call stores items, row and place, and an invisible fixed span at that place serves as the
 * menu's trigger. The row carries `data-active` while its menu is open, set directly on the
 * element so that the rows need not render.
 */
import { DropdownMenu } from 'radix-ui'
import { createContext, useState, type ReactNode } from 'react'
import { createPortal } from 'react-dom'
import { menuPanel, renderItems, useScrollLock } from '@/components/ui/menu'
import type { MenuItems } from '@/lib/menu'

interface Place {
  x: number
  y: number
  width: number
  height: number
}

interface Opened {
  /** Counts the openings, each of which is a menu of its own. */
  count: number
  items: MenuItems
  place: Place
  row: HTMLElement
  /** Gets the focus back. */
  opener: HTMLElement | null
}

/**
 * `at` is either a bare place or the element that opened the menu; only an element gets the focus
 * back.
 */
type OpenRowMenu = (items: MenuItems, row: HTMLElement, at: Place | HTMLElement) => void

export const RowMenuContext = createContext<OpenRowMenu>(() => undefined)

/** The one menu of all rows. A menu for each row would take longer to draw than the row itself. */
export function RowMenu({ children }: { children: ReactNode }) {
  // Stays set after closing; `open` alone decides whether the menu shows.
  const [opened, setOpened] = useState<Opened | null>(null)
  const [open, setOpen] = useState(false)
  useScrollLock(open)

  const changeOpen = (next: boolean) => {
    setOpen(next)
    if (!next) opened?.row.removeAttribute('data-active')
  }
  const show: OpenRowMenu = (items, row, at) => {
    // Items may be falsy entries. If all are, nothing opens and a menu already open stays as it
    // is.
    if (!items.some(Boolean)) return
    // Removed before it is set, so opening the menu again for the same row leaves the mark in
    // place.
    opened?.row.removeAttribute('data-active')
    row.setAttribute('data-active', '')
    const opener = at instanceof HTMLElement ? at : null
    const place = at instanceof HTMLElement ? at.getBoundingClientRect() : at
    // The count is the key of the menu's root: a second opening goes from 1 to 2 and mounts a
    // fresh menu at the new place.
    setOpened((last) => ({ count: (last?.count ?? 0) + 1, items, row, opener, place }))
    setOpen(true)
  }

  return (
    <RowMenuContext value={show}>
      {children}
      {opened && (
        <DropdownMenu.Root key={opened.count} open={open} onOpenChange={changeOpen} modal={false}>
          {createPortal(
            <DropdownMenu.Trigger asChild>
              <span
                className="pointer-events-none fixed"
                style={{
                  left: opened.place.x,
                  top: opened.place.y,
                  width: opened.place.width,
                  height: opened.place.height,
                }}
              />
            </DropdownMenu.Trigger>,
            document.body,
          )}
          <DropdownMenu.Portal>
            <DropdownMenu.Content
              side={opened.opener ? 'bottom' : 'right'}
              align={opened.opener ? 'end' : 'start'}
              sideOffset={opened.opener ? 4 : 2}
              collisionPadding={8}
              className={menuPanel}
              onCloseAutoFocus={(event) => {
                // Radix would focus the trigger, which here is the invisible span.
                event.preventDefault()
                // Unless what was chosen has taken it, such as the name's editor.
                if (document.activeElement === document.body) opened.opener?.focus()
              }}
            >
              {renderItems(DropdownMenu, opened.items)}
            </DropdownMenu.Content>
          </DropdownMenu.Portal>
        </DropdownMenu.Root>
      )}
    </RowMenuContext>
  )
}
