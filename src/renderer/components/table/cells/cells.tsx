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

/** What `RowName` needs from its row. */
interface RowControls {
  /** What a row is called, such as "task". */
  noun: string
  openDetails: () => void
  /**
   * The lines below the row, such as subtasks. In a table with lines every row has this, so that all names leave room
   * for the arrow.
   */
  lines?: { noun: string; count: number; unfolded: boolean; onToggle: () => void } | undefined
}

interface RowContextValue extends RowControls {
  /** The id of the element that shows the name. */
  nameId: string
  /** Whether the row has been hovered or focused. Until then its buttons are rendered without icons. */
  near: boolean
  openMenu: (button: HTMLElement) => void
}

export const RowContext = createContext<RowContextValue | null>(null)

interface RowProps extends ComponentProps<'div'> {
  /** The `template` that `DataTable` passes to `renderBody`. */
  template: string
  /** The index among all rows, including those that are not rendered. */
  index: number
  controls: RowControls
  /** Returns the actions of the row. Called when its menu opens, by right click or with the button in `RowName`. */
  menu: () => MenuItems
}

/** One row of a table. Callers have to set `data-row-id`. */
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
      // The header is row 1.
      aria-rowindex={index + 2}
      data-near={near || undefined}
      className="dt-row"
      style={{ '--dt-template': template } as CSSProperties}
      onContextMenu={rightClick}
      // A row that scrolls under a resting pointer gets no event until the pointer moves.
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
  editing?: boolean | undefined
  clickable?: boolean | undefined
  onClick?: ((event: MouseEvent<HTMLDivElement>) => void) | undefined
  /** Opens the next or previous editor of the row. Returns false if there is none. */
  onMove?: ((delta: 1 | -1) => boolean) | undefined
  /** Hides the cell on phones, where its value is not worth the space. */
  hideOnPhone?: boolean | undefined
  children?: ReactNode
}

export function Cell({ col, editing, clickable, onClick, onMove, hideOnPhone, children }: CellProps) {
  const name = isNameColumn(col)
  const { nameId } = use(RowContext) ?? {}
  // Phones have no table header, so a plain number or text is shown with its label.
  const needsLabel = col.align === 'tabular' || (col.propId !== undefined && col.type !== 'tags')
  const opens = clickable && !editing
  const press = (event: KeyboardEvent<HTMLDivElement>) => {
    if (event.target !== event.currentTarget) return
    if (event.key === 'Enter') event.currentTarget.click()
    // These cells get the focus only when their editor closes. From there, Tab opens the next editor.
    else if (event.key !== 'Tab' || name || !onMove?.(event.shiftKey ? -1 : 1)) return
    event.preventDefault()
  }
  return (
    <div
      role="cell"
      // Otherwise screen readers would read the names of the buttons as well.
      aria-labelledby={name && nameId ? `${nameId} ${nameId}-count` : undefined}
      data-label={col.id === 'check' ? '' : col.label}
      data-align={col.align}
      data-lit={col.highlighted || undefined}
      data-editing={editing || undefined}
      data-clickable={opens || undefined}
      data-named={(needsLabel && !name) || undefined}
      data-quiet={hideOnPhone || col.phone === false || undefined}
      // Tab reaches only the name cell of each row. From the name's editor, Tab moves through the other editors.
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

/** Shown in a cell without a value. */
export function Empty() {
  return (
    <span data-empty className="text-faint">
      —
    </span>
  )
}

/** The place of the arrow before a name. It may be empty, so that all names line up. */
export function DisclosureSlot({ children }: { children?: ReactNode }) {
  return <span className="dt-slot">{children}</span>
}
