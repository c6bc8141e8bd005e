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
import { TableFrameContext, type DrawnRows } from './rows/frame'
import { revealRow } from './rows/revealRow'
import { RowHandle } from './rows/RowHandle'
import { RowMenu } from './rows/RowMenu'
import { ScrollMemory } from './ScrollMemory'
import { TableHeader } from './columns/TableHeader'
import type { SortRule } from './types'
import { useColumnResize } from './columns/useColumnResize'
import { useEndInView } from './useEndInView'
import { useHeldNames } from './useHeldNames'
import { useSideEdges } from './useSideEdges'

const HEADER_H = 44
const TABLE_MAX_HEIGHT = 'clamp(28rem, calc(100vh - 13rem), 64rem)'
/** The grid's template as rows know it: it stays the same text while columns are resized, so no row is drawn anew. */
const TEMPLATE = 'var(--dt-columns)'

interface TableBody<Column extends TableColumn> {
  columns: VisibleColumn<Column>[]
  /** What every `Row` lays itself out by. */
  template: string
}

export interface DataTableProps<Column extends TableColumn = TableColumn> {
  /** Every column in declared order, those of custom properties included. */
  columns: readonly Column[]
  settings: Partial<ColumnOverrides>
  onSettings: (patch: Partial<ColumnOverrides>) => void
  onSort?: ((rules: SortRule[]) => void) | undefined
  locked?: boolean | undefined
  /** The table is the whole page: no card, and the page itself scrolls. */
  bare?: boolean | undefined
  toolbar?: ((width: number) => ReactNode) | undefined
  /** The rows, as a `TableRows`. */
  renderBody: (body: TableBody<Column>) => ReactNode
  addLabel?: string | undefined
  onAdd?: (() => void) | undefined
  /** Without it rows cannot be dragged. `after` is true when the row went down. */
  onReorder?: ((draggedId: string, targetId: string, after: boolean) => void) | undefined
  /** A sort is in force, which dragging a row clears. */
  sortActive?: boolean | undefined
  rowNoun?: string | undefined
  rowCount: number
  /** In place of the rows when there are none. */
  empty?: ReactNode
  /** What the rows were looked for by. Whenever it changes, the first of them show. */
  search?: string | undefined
  /** Columns stay side by side on phones too, where other tables restack their rows. */
  keepsColumns?: boolean | undefined
  /** Names the last column where that is the one to see: the table goes to its end whenever this changes. */
  end?: string | undefined
  /** Where the tab keeps the table's scroll position; without it none is remembered. */
  scrollKey?: string | undefined
  /** Scrolls this row into view, once for every new object. A row far away is not in the page to be found there. */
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
  const drawnRef = useRef<DrawnRows>(null)
  const afterDrawingRef = useRef<() => void>(null)
  const [draggingRowId, setDraggingRowId] = useState<string | null>(null)
  const resize = useColumnResize(settings, onSettings)
  useSmoothWheel(box)
  useSideEdges(box)
  useHeldNames(box)
  useEndInView(box, end)

  const [scroller, setScroller] = useState<HTMLElement | null>(null)
  useLayoutEffect(() => {
    const page = bare && box.current && scrollersAround(box.current, 'y')[0]
    setScroller(page || box.current)
  }, [bare])
  const frame = { scroller, drawnRef, afterDrawingRef, draggingRowId }

  // By hand, since the compiler would make them anew with every width that is drawn, and all rows with them.
  const { visible } = useMemo(() => visibleColumns(settings, columns), [settings, columns])
  const { template, minWidth } = visibleColumns(settings, columns, resize.draft)
  const name = visible.find(isNameColumn)
  const nameWidth = name ? (settings.columnWidths?.[name.id] ?? minColumnPx(name)) : width

  const shownSearch = useRef(search)
  useEffect(() => {
    if (shownSearch.current === search) return
    shownSearch.current = search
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
              // A name as wide as the table would hide all that is to pass under it.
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

/** The last line of the table. */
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
