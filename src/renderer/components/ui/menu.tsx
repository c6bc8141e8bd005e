import { ChevronRight, Ellipsis } from 'lucide-react'
import { ContextMenu, DropdownMenu } from 'radix-ui'
import { useEffect, useRef, useState, type ReactElement, type SyntheticEvent } from 'react'
import { cx } from '@/lib/cx'
import type { Icon, MenuItem, MenuItems } from '@/lib/menu'
import { panelLook } from './popover'

let lockCount = 0

/** Every menu and popover stands in such a wrapper, which the positioning layer marks. */
const FLOATING = '[data-radix-popper-content-wrapper]'

function blockWheel(event: Event) {
  if (event.target instanceof Element && event.target.closest(FLOATING)) return
  event.preventDefault()
}

/** Keeps everything behind an open panel from scrolling while `active`; holders are counted. */
export function useScrollLock(active: boolean): void {
  useEffect(() => {
    if (!active) return
    if (lockCount === 0) {
      document.addEventListener('wheel', blockWheel, { capture: true, passive: false })
      document.addEventListener('touchmove', blockWheel, { capture: true, passive: false })
    }
    lockCount += 1
    return () => {
      lockCount -= 1
      if (lockCount > 0) return
      document.removeEventListener('wheel', blockWheel, { capture: true })
      document.removeEventListener('touchmove', blockWheel, { capture: true })
    }
  }, [active])
}

const entries = (items: MenuItems) => items.filter((item): item is MenuItem => Boolean(item))

type Kind = typeof ContextMenu | typeof DropdownMenu

/** The looks of every menu's panel and rows; `data-highlighted` and `data-disabled` on a row choose its state. */
export const menuPanel = cx(panelLook, 'max-w-80 min-w-44 overflow-y-auto p-[5px]')
export const menuRow =
  'group/row relative flex h-[30px] items-center gap-2.5 rounded-menu px-[9px] text-small outline-none select-none data-disabled:opacity-50 data-highlighted:bg-fill-2'
export const menuDanger = 'data-highlighted:bg-danger/13 data-highlighted:text-danger-text'
export const menuLine = '-mx-[5px] my-[5px] h-px bg-border'

const lit = 'group-data-highlighted/row:text-current'

/**
 * Draws a list of entries with the building blocks of one kind of menu. `leave` gives the focus back before an entry
 * acts: a dialog returns it, once closed, to where it found it, and by then the menu is gone.
 */
export function renderItems(kind: Kind, items: MenuItems, leave?: () => void) {
  // Both kinds have the same blocks; only their contexts differ.
  const Menu = kind as typeof DropdownMenu
  return entries(items).map((item) => {
    const body = (
      <>
        {item.icon && (
          <item.icon className={cx('size-4 shrink-0 text-muted-foreground', item.danger && lit)} />
        )}
        <span className="min-w-0 flex-1 truncate">{item.label}</span>
      </>
    )
    const separator = item.separatorBefore && <Menu.Separator key={`${item.id}:line`} className={menuLine} />
    if (item.items && entries(item.items).length > 0) {
      return [
        separator,
        <Menu.Sub key={item.id}>
          <Menu.SubTrigger className={cx(menuRow, 'data-[state=open]:bg-fill-2')}>
            {body}
            <ChevronRight className="size-3.5 shrink-0 text-muted-foreground" />
          </Menu.SubTrigger>
          <Menu.Portal>
            <Menu.SubContent sideOffset={6} alignOffset={-4} collisionPadding={8} className={menuPanel}>
              {renderItems(kind, item.items, leave)}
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
        onSelect={() => {
          leave?.()
          item.onSelect?.()
        }}
        className={cx(menuRow, item.danger && menuDanger)}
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

const Entries = (props: { kind: Kind; items: MenuItems; leave: () => void }) =>
  renderItems(props.kind, props.items, props.leave)

/** The open state that every menu keeps for its scroll lock. */
function useOpen(onOpenChange: ((open: boolean) => void) | undefined) {
  const [open, setOpen] = useState(false)
  useScrollLock(open)
  return (next: boolean) => {
    setOpen(next)
    onOpenChange?.(next)
  }
}

interface ContextActionsProps {
  items: MenuItems
  /** The one element that reacts to a right click. */
  children: ReactElement
  disabled?: boolean | undefined
  className?: string | undefined
  onOpenChange?: ((open: boolean) => void) | undefined
}

export function ContextActions({
  items,
  children,
  disabled = false,
  className,
  onOpenChange,
}: ContextActionsProps) {
  const changeOpen = useOpen(onOpenChange)
  const origin = useRef<Element>(null)
  const open = (next: boolean) => {
    if (next) origin.current = document.activeElement
    changeOpen(next)
  }
  const leave = () => {
    if (origin.current instanceof HTMLElement) origin.current.focus()
  }
  // A menu that comes and goes must not remount the element it belongs to, so only the trigger is switched off.
  const off = disabled || entries(items).length === 0
  return (
    <ContextMenu.Root modal={false} onOpenChange={open}>
      <ContextMenu.Trigger asChild disabled={off} className={className}>
        {children}
      </ContextMenu.Trigger>
      {!off && (
        <ContextMenu.Portal>
          <ContextMenu.Content
            collisionPadding={8}
            className={cx(menuPanel, 'origin-(--radix-context-menu-content-transform-origin)')}
          >
            <Entries kind={ContextMenu} items={items} leave={leave} />
          </ContextMenu.Content>
        </ContextMenu.Portal>
      )}
    </ContextMenu.Root>
  )
}

interface MenuProps {
  items: MenuItems
  align?: 'start' | 'center' | 'end' | undefined
  onOpenChange?: ((open: boolean) => void) | undefined
}

const stop = (event: SyntheticEvent) => event.stopPropagation()

interface DropdownProps extends MenuProps {
  trigger: ReactElement
  side?: 'top' | 'right' | 'bottom' | 'left' | undefined
  sideOffset: number
}

/** A menu inside a clickable row or card never activates the row or card. */
function Dropdown({
  items,
  trigger,
  align = 'start',
  side = 'bottom',
  sideOffset,
  onOpenChange,
}: DropdownProps) {
  const changeOpen = useOpen(onOpenChange)
  const button = useRef<HTMLButtonElement>(null)
  if (entries(items).length === 0) return null
  return (
    <DropdownMenu.Root modal={false} onOpenChange={changeOpen}>
      <DropdownMenu.Trigger ref={button} asChild>
        {trigger}
      </DropdownMenu.Trigger>
      <DropdownMenu.Portal>
        <DropdownMenu.Content
          align={align}
          side={side}
          sideOffset={sideOffset}
          collisionPadding={8}
          onPointerDown={stop}
          onClick={stop}
          className={cx(menuPanel, 'origin-(--radix-dropdown-menu-content-transform-origin)')}
        >
          <Entries kind={DropdownMenu} items={items} leave={() => button.current?.focus()} />
        </DropdownMenu.Content>
      </DropdownMenu.Portal>
    </DropdownMenu.Root>
  )
}

interface ActionsMenuProps extends MenuProps {
  /** The one element that opens the menu. */
  children: ReactElement
  /** The side of the trigger on which the panel opens. */
  side?: 'top' | 'right' | 'bottom' | 'left' | undefined
}

export function ActionsMenu({ children, ...props }: ActionsMenuProps) {
  return <Dropdown {...props} trigger={children} sideOffset={6} />
}

interface ActionsButtonProps extends MenuProps {
  label?: string | undefined
  className?: string | undefined
  icon?: Icon | undefined
}

export function ActionsButton({
  label = 'More actions',
  className,
  icon: Glyph = Ellipsis,
  ...props
}: ActionsButtonProps) {
  const button = (
    <button
      type="button"
      aria-label={label}
      onPointerDown={stop}
      onClick={stop}
      className={cx(
        'grid size-6 shrink-0 place-items-center rounded-menu text-muted-foreground focus-ring transition-colors hover:bg-fill-2 hover:text-foreground data-[state=open]:bg-fill-3 data-[state=open]:text-foreground',
        className,
      )}
    >
      <Glyph className="size-4" />
    </button>
  )
  return <Dropdown {...props} trigger={button} sideOffset={4} />
}
