import { ChevronRight } from 'lucide-react'
import { DropdownMenu as Menu } from 'radix-ui'
import { useState, type FocusEvent, type SyntheticEvent } from 'react'
import { createPortal } from 'react-dom'
import { cx } from '@/lib/cx'
import { focusedByKey } from '@/lib/input/focusedByKey'
import { entriesOf, type Menu as AnyMenu, type MenuItem } from '@/lib/menu'
import { useFocusReturn } from './useFocusReturn'
import { useScrollLock, type MenuOpening } from './menu'
import { panelStyles } from './Popover'

/** Styles for the panel and the rows of every menu. `data-highlighted` and `data-disabled` set the state of a row. */
export const menuPanelStyles = cx(panelStyles, 'max-w-80 min-w-44 p-[5px]')
export const menuRowStyles =
  'group/row relative flex h-menu-row items-center gap-2.5 rounded-menu px-[9px] text-small outline-none select-none data-disabled:opacity-50 data-highlighted:bg-fill-2 forced-colors:data-highlighted:[outline:2px_solid_Highlight]'
export const menuDangerStyles = 'data-highlighted:bg-danger/13 data-highlighted:text-danger-text'
export const menuSeparatorStyles = '-mx-[5px] my-[5px] h-px bg-border'

const highlightedIconStyles = 'group-data-highlighted/row:text-current'

interface MenuPanelProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  opening: MenuOpening
  items: AnyMenu
  side?: 'top' | 'right' | 'bottom' | 'left' | undefined
  align?: 'start' | 'center' | 'end' | undefined
  sideOffset: number
}

const stop = (event: SyntheticEvent) => event.stopPropagation()
/** Keeps a right click on an entry from opening another context menu: the browser's, or that of the row behind. */
const block = (event: SyntheticEvent) => {
  event.preventDefault()
  event.stopPropagation()
}

/**
 * The open menu. Its events are stopped, because React would also pass them to the clickable row or card that it is
 * rendered in.
 */
export function MenuPanel({
  open,
  onOpenChange,
  opening: { place, button },
  items,
  side = 'bottom',
  align = 'start',
  sideOffset,
}: MenuPanelProps) {
  useScrollLock(open)
  const { returnFocus, handlers } = useFocusReturn(() => button)
  const [initialEntries] = useState(() => entriesOf(items))
  /** Looks the entry up again: it may have changed or disappeared since the menu opened. */
  const choose = (path: readonly string[]) => {
    // Comes before `onSelect`: a dialog that opens there will return the focus to the element that has it now.
    returnFocus()
    let entry: MenuItem | undefined
    for (const id of path) entry = entriesOf(entry?.items ?? items).find((each) => each.id === id)
    if (!entry?.disabled) entry?.onSelect?.()
  }
  // A menu that was opened by keyboard starts at its first entry, one that was opened by pointer starts with none.
  const [byKey, setByKey] = useState(() => focusedByKey(document.activeElement))
  const enter = (event: FocusEvent<HTMLElement>) => {
    if (!byKey || event.target !== event.currentTarget) return
    setByKey(false)
    event.preventDefault()
    event.currentTarget.querySelector<HTMLElement>('[role=menuitem]:not([data-disabled])')?.focus()
  }
  return (
    <Menu.Root open={open} onOpenChange={onOpenChange} modal={false}>
      {createPortal(
        <Menu.Trigger asChild>
          <span
            aria-hidden
            className="pointer-events-none fixed"
            style={{ left: place.x, top: place.y, width: place.width, height: place.height }}
          />
        </Menu.Trigger>,
        document.body,
      )}
      <Menu.Portal>
        <Menu.Content
          {...handlers}
          aria-labelledby={button?.id}
          side={side}
          align={align}
          sideOffset={sideOffset}
          collisionPadding={8}
          onPointerDown={stop}
          onClick={stop}
          onContextMenu={block}
          onFocus={enter}
          className={cx(menuPanelStyles, 'origin-(--radix-dropdown-menu-content-transform-origin)')}
        >
          <Entries
            items={typeof items === 'function' ? initialEntries : entriesOf(items)}
            onChoose={choose}
          />
        </Menu.Content>
      </Menu.Portal>
    </Menu.Root>
  )
}

interface EntriesProps {
  items: readonly MenuItem[]
  /** `path`: the ids of the submenus that lead to the entry, and its own. */
  onChoose: (path: readonly string[]) => void
}

function Entries({ items, onChoose }: EntriesProps) {
  return items.map((item) => {
    const subItems = entriesOf(item.items ?? [])
    const body = (
      <>
        {item.icon && (
          <item.icon
            className={cx('size-4 shrink-0 text-muted-foreground', item.danger && highlightedIconStyles)}
          />
        )}
        <span className="min-w-0 flex-1 truncate">{item.label}</span>
      </>
    )
    const separator = item.separatorBefore && (
      <Menu.Separator key={`${item.id}:line`} className={menuSeparatorStyles} />
    )
    if (subItems.length > 0) {
      return [
        separator,
        <Menu.Sub key={item.id}>
          <Menu.SubTrigger
            disabled={item.disabled ?? false}
            className={cx(menuRowStyles, 'data-[state=open]:bg-fill-2')}
          >
            {body}
            <ChevronRight className="size-3.5 shrink-0 text-muted-foreground" />
          </Menu.SubTrigger>
          <Menu.Portal>
            <Menu.SubContent sideOffset={6} alignOffset={-4} collisionPadding={8} className={menuPanelStyles}>
              <Entries items={subItems} onChoose={(path) => onChoose([item.id, ...path])} />
            </Menu.SubContent>
          </Menu.Portal>
        </Menu.Sub>,
      ]
    }
    return [
      separator,
      <Menu.Item
        key={item.id}
        disabled={item.disabled ?? false}
        onSelect={() => onChoose([item.id])}
        aria-current={item.current}
        className={cx(
          menuRowStyles,
          item.danger && menuDangerStyles,
          item.current && 'font-medium text-primary-strong',
        )}
      >
        {body}
        {item.shortcut && (
          <span className="ml-3 text-tiny font-medium tracking-[0.06em] text-muted-foreground">
            {item.shortcut}
          </span>
        )}
      </Menu.Item>,
    ]
  })
}
