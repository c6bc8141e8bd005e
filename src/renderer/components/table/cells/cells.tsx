import {
  createContext,
  use,
  useId,
  useState,
  type ComponentProps,
  type CSSProperties,
  type KeyboardEvent,
  type MouseEvent,
  type ReactNode,
} from 'react'
import { cx } from '@/lib/cx'
import type { MenuItems } from '@/lib/menu'
import { isNameColumn, type TableColumn } from '@/components/table/columns/columns'
import { RowMenuContext } from '@/components/table/rows/RowMenu'
import '@/components/table/table.css'

/** What a row tells its name cell. */
interface RowControls {
  /** What a row is called: "task". */
  noun: string
  openDetails: () => void
  /** The lines that can be shown under the row; where a table has any, all names leave room for the arrow. */
  lines?: { noun: string; count: number; unfolded: boolean; onToggle: () => void } | undefined
}

interface RowContextValue extends RowControls {
  /** Of the element that shows the name. */
  nameId: string
  /** Pointer or keyboard have been near: only now do the buttons need their signs. */
  near: boolean
  openMenu: (button: HTMLElement) => void
}

export const RowContext = createContext<RowContextValue | null>(null)

interface RowProps extends ComponentProps<'div'> {
  /** The `template` that the table hands its body. */
  template: string
  /** The place among all rows, drawn or not. */
  index: number
  controls: RowControls
  /** The row's actions, asked for when its menu opens: by a right click or by the button of its `RowName`. */
  menu: () => MenuItems
}

/** One row of the table; carries `data-row-id`. */
export function Row({ template, index, controls, menu, children, ...rest }: RowProps) {
  const openMenu = use(RowMenuContext)
  const nameId = useId()
  const [near, setNear] = useState(false)
  const approach = near ? undefined : () => setNear(true)

  const rightClick = (event: MouseEvent<HTMLDivElement>) => {
    if (event.defaultPrevented) return
    event.preventDefault()
    openMenu(menu, event.currentTarget, { x: event.clientX, y: event.clientY, width: 0, height: 0 })
  }
  const openAt = (button: HTMLElement) => {
    const row = button.closest<HTMLElement>('[role=row]')
    if (row) openMenu(menu, row, button)
  }

  return (
    <div
      role="row"
      // The header is the first.
      aria-rowindex={index + 2}
      data-near={near || undefined}
      className="dt-row"
      style={{ '--dt-template': template } as CSSProperties}
      onContextMenu={rightClick}
      // A row that scrolls under a resting pointer hears of it only when the pointer moves.
      onPointerEnter={approach}
      onPointerMove={approach}
      onFocus={approach}
      {...rest}
    >
      <RowContext value={{ ...controls, nameId, near, openMenu: openAt }}>{children}</RowContext>
    </div>
  )
}

interface CellProps {
  col: TableColumn
  /** Lets an editor reach over the edges of the cell. */
  editing?: boolean | undefined
  clickable?: boolean | undefined
  onClick?: ((event: MouseEvent<HTMLDivElement>) => void) | undefined
  /** Opens the next or the previous editor of the row; answers false where there is none. */
  onMove?: ((delta: 1 | -1) => boolean) | undefined
  /** The value says nothing that is worth a place where rows restack on a phone. */
  quiet?: boolean | undefined
  children?: ReactNode
}

export function Cell({ col, editing, clickable, onClick, onMove, quiet, children }: CellProps) {
  const name = isNameColumn(col)
  const { nameId } = use(RowContext) ?? {}
  // On a phone there is no header to say what a plain figure or text is.
  const named = col.align === 'tabular' || (col.propId !== undefined && col.type !== 'tags')
  const opens = clickable && !editing
  const press = (event: KeyboardEvent<HTMLDivElement>) => {
    if (event.target !== event.currentTarget) return
    if (event.key === 'Enter') event.currentTarget.click()
    // Only an editor that was left leads to these cells, and Tab goes on from there.
    else if (event.key !== 'Tab' || name || !onMove?.(event.shiftKey ? -1 : 1)) return
    event.preventDefault()
  }
  return (
    <div
      role="cell"
      // Or the names of its buttons would be read as well.
      aria-labelledby={name && nameId ? `${nameId} ${nameId}-count` : undefined}
      data-label={col.id === 'check' ? '' : col.label}
      data-align={col.align}
      data-lit={col.lit || undefined}
      data-editing={editing || undefined}
      data-clickable={opens || undefined}
      data-named={(named && !name) || undefined}
      data-quiet={quiet || col.phone === false || undefined}
      // From the name Tab leads through the editors, so one stop in a row reaches every cell.
      tabIndex={clickable ? (name ? 0 : -1) : undefined}
      className={cx('dt-cell', name && 'dt-name')}
      style={typeof col.phone === 'number' ? ({ '--dt-phone': col.phone } as CSSProperties) : undefined}
      onClick={onClick}
      onKeyDown={opens ? press : undefined}
    >
      {children}
    </div>
  )
}

/** The mark of an empty cell. */
export function Empty() {
  return (
    <span data-empty className="text-faint">
      —
    </span>
  )
}

/** Holds the expand arrow before a name, or its place, so that names line up. */
export function DisclosureSlot({ children }: { children?: ReactNode }) {
  return <span className="dt-slot">{children}</span>
}
