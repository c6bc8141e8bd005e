import { Slot } from 'radix-ui'
import { useEffect, useId, useRef, useState, type KeyboardEvent, type ReactElement } from 'react'
import type { MouseEvent, PointerEvent, SyntheticEvent } from 'react'
import { MoreDots } from '@/components/ui/icons/dots'
import { cx } from '@/lib/cx'
import { takesText } from '@/lib/input/keys'
import { entriesOf, type Menu } from '@/lib/menu'
import { lazyDialog } from './lazyDialog'

let lockCount = 0

/** Radix wraps every menu and popover in such an element. */
const FLOATING = '[data-radix-popper-content-wrapper]'

function blockWheel(event: Event) {
  if (event.target instanceof Element && event.target.closest(FLOATING)) return
  event.preventDefault()
}

/** Blocks scrolling outside menus and popovers for as long as `active` is true in at least one component. */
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

const MenuPanel = lazyDialog('The menu', async () => (await import('./MenuPanel')).MenuPanel)

/** What a menu opens next to: the box of its button, or the position of the pointer. */
export interface MenuPlace {
  x: number
  y: number
  width: number
  height: number
}

export interface MenuOpening {
  count: number
  place: MenuPlace
  /** Null for a menu that opens at the pointer. */
  button: Element | null
}

/** The state of a menu. The menu itself is not rendered before it first opens, since lists have one in every row. */
function useMenu(onOpenChange: ((open: boolean) => void) | undefined) {
  const [open, setOpen] = useState(false)
  const [opening, setOpening] = useState<MenuOpening | null>(null)
  const change = (next: boolean) => {
    setOpen(next)
    onOpenChange?.(next)
  }
  return {
    open,
    opening,
    change,
    show: (place: MenuPlace, button: Element | null) => {
      setOpening((last) => ({ count: (last?.count ?? 0) + 1, place, button }))
      change(true)
    },
  }
}

/** A menu given as a function is only read when it opens, so it never counts as empty. */
const isEmpty = (menu: Menu) => typeof menu !== 'function' && entriesOf(menu).length === 0

interface ContextActionsProps {
  items: Menu
  /** A single element, which gets the event handlers. */
  children: ReactElement
  disabled?: boolean | undefined
  onOpenChange?: ((open: boolean) => void) | undefined
}

const LONG_PRESS = 700

export function ContextActions({ items, children, disabled = false, onOpenChange }: ContextActionsProps) {
  const { open, opening, change, show } = useMenu(onOpenChange)
  const press = useRef<ReturnType<typeof setTimeout>>(undefined)
  /** Whether the touch is in the focused text field. A long press selects and pastes text there. */
  const isForText = useRef(false)
  const off = disabled || isEmpty(items)

  const showAt = ({ clientX, clientY }: MouseEvent) => {
    clearTimeout(press.current)
    show({ x: clientX, y: clientY, width: 0, height: 0 }, null)
  }
  const endPress = () => clearTimeout(press.current)
  const triggers = {
    onContextMenu(event: MouseEvent) {
      if (event.defaultPrevented || isForText.current) return
      event.preventDefault()
      showAt(event)
    },
    onPointerDown(event: PointerEvent) {
      endPress()
      const { target, pointerType } = event
      isForText.current = pointerType === 'touch' && target === document.activeElement && takesText(target)
      if (pointerType !== 'mouse' && !isForText.current)
        press.current = setTimeout(() => showAt(event), LONG_PRESS)
    },
    onPointerMove: endPress,
    onPointerUp: endPress,
    onPointerCancel: endPress,
  }
  return (
    <>
      <Slot.Root data-state={open ? 'open' : 'closed'} {...(off ? {} : triggers)}>
        {children}
      </Slot.Root>
      {opening && !off && (
        <MenuPanel
          key={opening.count}
          open={open}
          onOpenChange={change}
          opening={opening}
          items={items}
          side="right"
          sideOffset={2}
        />
      )}
    </>
  )
}

interface MenuProps {
  items: Menu
  align?: 'start' | 'center' | 'end' | undefined
  onOpenChange?: ((open: boolean) => void) | undefined
}

interface DropdownProps extends MenuProps {
  trigger: ReactElement
  side?: 'top' | 'right' | 'bottom' | 'left' | undefined
  sideOffset: number
}

function Dropdown({ items, trigger, onOpenChange, ...position }: DropdownProps) {
  const { open, opening, change, show } = useMenu(onOpenChange)
  const id = useId()
  const byTouch = useRef(false)
  if (isEmpty(items)) return null

  const toggle = ({ currentTarget: button }: SyntheticEvent) => {
    if (open) change(false)
    else show(button.getBoundingClientRect(), button)
  }
  return (
    <>
      <Slot.Root
        id={id}
        aria-haspopup="menu"
        aria-expanded={open}
        data-state={open ? 'open' : 'closed'}
        onPointerDown={(event: PointerEvent) => {
          byTouch.current = event.pointerType === 'touch'
          if (event.defaultPrevented || event.button !== 0 || event.ctrlKey || byTouch.current) return
          // The menu takes the focus. Without this, the browser would then focus the button.
          if (!open) event.preventDefault()
          toggle(event)
        }}
        // On touch the menu opens on click, since a finger that goes down may be about to scroll.
        onClick={(event: MouseEvent) => byTouch.current && !event.defaultPrevented && toggle(event)}
        onKeyDown={(event: KeyboardEvent) => {
          if (event.defaultPrevented || !['Enter', ' ', 'ArrowDown'].includes(event.key)) return
          event.preventDefault()
          toggle(event)
        }}
      >
        {trigger}
      </Slot.Root>
      {opening && (
        <MenuPanel
          {...position}
          key={opening.count}
          open={open}
          onOpenChange={change}
          opening={opening}
          items={items}
        />
      )}
    </>
  )
}

interface ActionsMenuProps extends MenuProps {
  /** A single element, which opens the menu. */
  children: ReactElement
  side?: 'top' | 'right' | 'bottom' | 'left' | undefined
}

export function ActionsMenu({ children, ...props }: ActionsMenuProps) {
  return <Dropdown {...props} trigger={children} sideOffset={6} />
}

interface ActionsButtonProps extends MenuProps {
  label?: string | undefined
  className?: string | undefined
}

const stop = (event: SyntheticEvent) => event.stopPropagation()

export function ActionsButton({ label = 'More actions', className, ...props }: ActionsButtonProps) {
  const button = (
    <button
      type="button"
      aria-label={label}
      onPointerDown={stop}
      onClick={stop}
      className={cx(
        'fingertip grid size-6 shrink-0 place-items-center rounded-menu text-muted-foreground focus-ring transition-colors hover:bg-fill-2 hover:text-foreground data-[state=open]:bg-fill-3 data-[state=open]:text-foreground',
        className,
      )}
    >
      <MoreDots className="size-4" />
    </button>
  )
  return <Dropdown {...props} trigger={button} sideOffset={4} />
}
