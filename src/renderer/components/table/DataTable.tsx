import { Plus } from 'lucide-react'
import {
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
  type CSSProperties,
  type ReactNode,
} from 'react'
import { useSmoothWheel } from '@/components/ui/useSmoothWheel'
import { cx } from '@/lib/cx'
import { scrollersAround } from '@/lib/input/drag'
import { useMeasuredWidth } from '@/lib/useMeasured'
import { usePhone } from '@/lib/useMediaQuery'
import { useCanCreate, useCanDrag } from '@/workspace/focusMode'
import {
  isNameColumn,
  minColumnPx,
  visibleColumns,
  type ColumnOverrides,
  type TableColumn,
  type VisibleColumn,
} from './columns/columns'
import { TableFrameContext, type RenderedRows } from './rows/tableFrame'
import { revealRow } from './rows/revealRow'
import { RowHandle } from './rows/RowHandle'
import { RowMenu } from './rows/RowMenu'
import { ScrollMemory } from './ScrollMemory'
import { TableHeader } from './columns/TableHeader'
import type { SortRule } from './types'
import { useColumnResize } from './columns/useColumnResize'
import { useScrollToEnd } from './useScrollToEnd'
import { useNameOffset } from './useNameOffset'
import { useSideEdges } from './useSideEdges'

const HEADER_H = 44
const TABLE_MAX_HEIGHT = 'clamp(28rem, calc(100vh - 13rem), 64rem)'
/** Rows get the column widths through this variable, so resizing a column does not render them again. */
const TEMPLATE = 'var(--dt-columns)'

interface TableBody<Column extends TableColumn> {
  columns: VisibleColumn<Column>[]
  /** The `grid-template-columns` of every `Row`. */
  template: string
}

export interface DataTableProps<Column extends TableColumn = TableColumn> {
  /** All columns in their declared order, including those of custom properties. */
  columns: readonly Column[]
  settings: Partial<ColumnOverrides>
  onSettings: (patch: Partial<ColumnOverrides>) => void
  onSort?: ((rules: SortRule[]) => void) | undefined
  locked?: boolean | undefined
  /** The table fills the whole page: it has no card, and the page scrolls instead of the table. */
  bare?: boolean | undefined
  toolbar?: ((width: number) => ReactNode) | undefined
  /** Renders the rows, in a `TableRows`. */
  renderBody: (body: TableBody<Column>) => ReactNode
  addLabel?: string | undefined
  onAdd?: (() => void) | undefined
  /** Without it, rows cannot be dragged. `after` is true when the row was moved down. */
  onReorder?: ((draggedId: string, targetId: string, after: boolean) => void) | undefined
  /** Whether the rows are sorted. The tooltip of the drag handle then says that dragging clears the sort. */
  sortActive?: boolean | undefined
  rowNoun?: string | undefined
  rowCount: number
  /** Shown when there are no rows. */
  empty?: ReactNode
  /** The current search and filters as one text. When it changes, the table scrolls to its top. */
  search?: string | undefined
  /** Keeps the columns side by side on phones, where other tables stack the cells of a row. */
  keepsColumns?: boolean | undefined
  /** For tables whose last column matters most: whenever this text changes, the table scrolls to its right end. */
  end?: string | undefined
  /** The key under which the tab stores the scroll position. Without it, the position is not restored. */
  scrollKey?: string | undefined
  /** Scrolls this row into view, once for every new object. The row need not be rendered yet. */
  reveal?: { id: string } | null | undefined
}

export function DataTable<Column extends TableColumn>(props: DataTableProps<Column>) {
  const { columns, settings, onSettings, locked = false, bare = false, onReorder, rowNoun = 'row' } = props
  const { toolbar, renderBody, addLabel, onAdd, rowCount, search, end, scrollKey, reveal } = props
  const canCreate = useCanCreate()
  const canDrag = useCanDrag()
  const phone = usePhone()
  const area = useRef<HTMLDivElement>(null)
  const box = useRef<HTMLDivElement>(null)
  const [card, width] = useMeasuredWidth()
  const renderedRowsRef = useRef<RenderedRows>(null)
  const afterRenderRef = useRef<() => void>(null)
  const [draggingRowId, setDraggingRowId] = useState<string | null>(null)
  const resize = useColumnResize(settings, onSettings)
  useSmoothWheel(box)
  useSideEdges(box)
  useNameOffset(box)
  useScrollToEnd(box, end)

  const [scroller, setScroller] = useState<HTMLElement | null>(null)
  useLayoutEffect(() => {
    const page = bare && box.current && scrollersAround(box.current, 'y')[0]
    setScroller(page || box.current)
  }, [bare])
  const frame = { scroller, renderedRowsRef, afterRenderRef, draggingRowId }

  // Memoised by hand: the React Compiler would create new columns, and so render all rows, at every step of a resize.
  const { visible } = useMemo(() => visibleColumns(settings, columns), [settings, columns])
  const { template, minWidth } = visibleColumns(settings, columns, resize.draft)
  const name = visible.find(isNameColumn)
  const nameWidth = name ? (settings.columnWidths?.[name.id] ?? minColumnPx(name)) : width

  const lastSearch = useRef(search)
  useEffect(() => {
    if (lastSearch.current === search) return
    lastSearch.current = search
    if (box.current) box.current.scrollTop = 0
  }, [search])

  const show = useEffectEvent((id: string) => revealRow(frame, id, bare ? 0 : HEADER_H))
  useEffect(() => {
    if (reveal) show(reveal.id)
  }, [reveal])

  const style = {
    '--dt-columns': template,
    '--dt-template': TEMPLATE,
    '--dt-min-width': minWidth,
  } as CSSProperties

  return (
    <div ref={area} className="relative -ml-4 pl-4 md:-ml-6 md:pl-6">
      {onReorder && !locked && canDrag && (
        <RowHandle
          area={area}
          card={card}
          box={box}
          headerHeight={phone && !props.keepsColumns ? 0 : HEADER_H}
          frame={frame}
          label={`Drag to reorder this ${rowNoun}`}
          title={props.sortActive ? 'Drag to reorder by hand — this clears the sort' : 'Drag to reorder'}
          onDragging={setDraggingRowId}
          onReorder={onReorder}
        />
      )}
      <div
        ref={card}
        className={bare ? 'dt-bare' : 'dt-card'}
        style={bare ? undefined : { maxHeight: TABLE_MAX_HEIGHT }}
      >
        {toolbar && (
          <div className="flex h-13 flex-none items-center pr-[9px] pl-2.5 *:w-full md:h-14 md:pr-[11px] md:pl-3">
            {toolbar(width)}
          </div>
        )}
        <div className="dt-view">
          <div ref={box} className="dt-scroller" data-lenis-prevent={bare ? undefined : true}>
            <div
              className={props.keepsColumns ? 'dt-grid' : 'dt-grid dt-stacks'}
              // A sticky name column must not cover most of the table.
              data-sticky={width === 0 || nameWidth < width / 2 || undefined}
              style={style}
            >
              <div role="table" aria-label={`Table of ${rowNoun}s`} aria-rowcount={rowCount + 1}>
                <TableHeader
                  columns={columns}
                  visible={visible}
                  settings={settings}
                  onSettings={onSettings}
                  onSort={props.onSort}
                  resize={resize}
                  box={box}
                />
                <TableFrameContext value={frame}>
                  <RowMenu>{renderBody({ columns: visible, template: TEMPLATE })}</RowMenu>
                </TableFrameContext>
              </div>
              {rowCount === 0 && (
                <div className="dt-empty" style={{ width }}>
                  {props.empty}
                </div>
              )}
              {addLabel && onAdd && canCreate && <AddRow label={addLabel} locked={locked} onAdd={onAdd} />}
            </div>
          </div>
          <div className="dt-fade" />
        </div>
      </div>
      {scrollKey && !bare && <ScrollMemory key={scrollKey} name={scrollKey} box={box} />}
    </div>
  )
}

function AddRow({ label, locked, onAdd }: { label: string; locked: boolean; onAdd: () => void }) {
  return (
    <button
      type="button"
      aria-disabled={locked || undefined}
      title={locked ? 'This page is locked' : undefined}
      className={cx('dt-footer', locked && 'opacity-50')}
      onClick={locked ? undefined : onAdd}
    >
      <span className="sticky left-1.5 ml-1.5 flex h-8 items-center gap-2 rounded-control px-2">
        <Plus className="size-4" />
        {label}
      </span>
    </button>
  )
}
