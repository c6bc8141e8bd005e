/*
 * Supplies the small parts from which the sidebar's lists and cards are built. None of them keeps
 * state: what is active or open arrives through arguments and props, and clicks go back through
 * callbacks. A row's background is passed on as a CSS variable, so that buttons laid over the row
 * can take the same colour. The drag handle adds its own event handling on top of the props it is
 * given, to keep its clicks away from the elements around it.
 */
import type { MouseEvent, ReactNode } from 'react'
import { GripDots } from '@/components/ui/icons/dots'
import { cx } from '@/lib/cx'
import type { HandleProps } from '@/lib/input/useReorderDrag'
import type { Icon } from '@/lib/menu'

/**
 * The styles of every row in the sidebar. The background colour is also the variable `--row`, for buttons that cover
 * the end of a long name.
 */
export function rowClass(active: boolean, menuOpen = false): string {
  // The three conditions exclude each other, so exactly one of them sets `--row`. Active wins over
  // an open menu: with both true, the row gets `--fill-3`. Hovering changes the colour only in the
  // third case.
  return cx(
    'flex min-h-8 w-full items-center gap-2.25 rounded-control bg-(--row) py-1 pr-2 pl-2.5 text-left text-row/4 transition-colors select-none in-data-space-card:min-h-7.5 in-data-space-card:pl-2.25 in-data-space-card:text-small/4 pointer-coarse:min-h-10',
    active && 'font-medium text-foreground [--row:var(--fill-3)]',
    !active && menuOpen && 'text-foreground [--row:var(--fill-2)]',
    !active && !menuOpen && 'text-soft-foreground [--row:transparent] hover:[--row:var(--fill-2)]',
  )
}

interface NavLinkProps {
  icon?: Icon | undefined
  label: string
  active: boolean
  onClick: () => void
}

/**
 * `data-tour` is the label in lower case, so "Home" gives "home", and rewording a label changes
 * the attribute too. The title gives the full label where the visible text is cut off.
 */
export function NavLink({ icon: Glyph, label, active, onClick }: NavLinkProps) {
  return (
    <li>
      <button
        type="button"
        title={label}
        data-tour={label.toLowerCase()}
        aria-current={active ? 'page' : undefined}
        onClick={onClick}
        className={cx(rowClass(active), 'focus-ring -outline-offset-2')}
      >
        {Glyph && <Glyph className="size-4 shrink-0 text-muted-foreground" />}
        <span className="truncate">{label}</span>
      </button>
    </li>
  )
}

export function SectionLabel({ icon: Glyph, children }: { icon?: Icon | undefined; children: ReactNode }) {
  return (
    <h2 className="mt-3.25 flex h-7.5 items-center gap-1.5 px-2.25 text-label font-medium text-muted-foreground">
      {Glyph && <Glyph className="size-3.25 shrink-0" />}
      {children}
    </h2>
  )
}

interface IconActionProps {
  icon: Icon
  label: string
  onClick: () => void
  /**
   * Undefined and false differ here. React leaves `aria-pressed` out for undefined, so a plain
   * button is not announced as a toggle, while false announces a toggle that is off.
   */
  active?: boolean | undefined
}

export function IconAction({ icon: Glyph, label, onClick, active }: IconActionProps) {
  return (
    <button
      type="button"
      aria-label={label}
      title={label}
      aria-pressed={active}
      onClick={onClick}
      className={cx(
        'fingertip grid size-6 shrink-0 place-items-center rounded-menu focus-ring -outline-offset-2 transition-colors hover:bg-fill-2',
        active ? 'text-primary-strong' : 'text-muted-foreground hover:text-foreground',
      )}
    >
      <Glyph className={cx('size-4', active && 'fill-current')} />
    </button>
  )
}

interface DragHandleProps {
  name: string
  handleProps: HandleProps
  /** Sets the height of the handle, and its position if that differs. */
  className: string
}

/** The handle by which a card or row is dragged. It is to the left of the icon. */
export function DragHandle({ name, handleProps, className }: DragHandleProps) {
  // Keeps a double click on the handle from triggering a double-click action of an element around
  // it.
  const stop = (event: MouseEvent) => event.stopPropagation()
  return (
    <button
      type="button"
      // Dragging does not work by keyboard.
      tabIndex={-1}
      aria-label={`Reorder ${name}`}
      title="Drag to reorder"
      {...handleProps}
      onClick={(event) => {
        // The `onClick` here comes after the spread and so replaces the one in `handleProps`,
        // which would be lost without this call. It runs first, and then the click is kept from
        // the surrounding elements.
        handleProps.onClick(event)
        event.stopPropagation()
      }}
      onDoubleClick={stop}
      className={cx(
        'absolute top-0 -left-px grid w-2.5 cursor-grab place-items-center rounded-check text-muted-foreground opacity-0 focus-ring transition-opacity active:cursor-grabbing pointer-coarse:opacity-60 [:has(:focus-visible)>&]:opacity-60 [:hover>&]:opacity-60 [:hover>&]:hover:opacity-100',
        className,
      )}
    >
      <GripDots className="-mx-px size-3" />
    </button>
  )
}
