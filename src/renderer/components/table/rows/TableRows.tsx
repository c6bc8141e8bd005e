import { useLayoutEffect, useRef, useState, type ReactNode } from 'react'
import { useIdle } from '@/lib/useIdle'
import { BLOCK_ATTRIBUTE, useTableFrame, type RenderedRows } from './tableFrame'
import { placeRows, rowsToRender, sizeOf, startOf, totalHeight, type RowPlaces } from './rowPlaces'
import { useLongNames } from './useLongNames'
import { useRowsInView } from './useRowsInView'

const idOf = ({ id }: { id: string }) => id

interface TableRowsProps<Row extends { id: string }> {
  rows: readonly Row[]
  /** Returns a React key that stays the same when the id of the row changes. By default the id. */
  keyOf?: ((row: Row) => string) | undefined
  /** The height of the lines below a row, such as its subtasks, in px. */
  heightBelow?: ((row: Row) => number) | undefined
  /**
   * Renders a `Row` with `data-row-id` and the lines below it. Use a `memo` component, since this runs on every scroll.
   */
  children: (row: Row, index: number) => ReactNode
}

function renderedRows(body: HTMLElement, places: RowPlaces): RenderedRows {
  let blocks: Map<string, HTMLElement> | undefined
  return {
    body,
    places,
    // Looked up on first use, since only dragging needs the elements.
    get blocks() {
      const found = [...body.querySelectorAll<HTMLElement>(`:scope > [${BLOCK_ATTRIBUTE}]`)]
      return (blocks ??= new Map(found.map((block) => [block.getAttribute(BLOCK_ATTRIBUTE) ?? '', block])))
    },
  }
}

/** The rows of a table, for `renderBody`. Only rows in view are rendered, at positions computed from their heights. */
export function TableRows<Row extends { id: string }>({
  rows,
  keyOf = idOf,
  heightBelow,
  children,
}: TableRowsProps<Row>) {
  const { scroller, renderedRowsRef, afterRenderRef, draggingRowId } = useTableFrame()
  const body = useRef<HTMLDivElement>(null)
  const probe = useRef<HTMLDivElement>(null)
  const { rowHeight, viewHeight, scrolledRows } = useRowsInView(probe, scroller)
  const places = placeRows(rows, rowHeight, heightBelow)
  // The row with the focus stays rendered when it scrolls out of view, or text that is being typed would be lost.
  const [focusedKey, setFocusedKey] = useState<string | null>(null)
  const focusedId = focusedKey === null ? null : rows.find((row) => keyOf(row) === focusedKey)?.id
  const top = scrolledRows * rowHeight
  // The first frame has only the rows in view and one more on each side. More rows around them follow a moment later.
  const around = useIdle() ? 6 : 1
  const shown = rowsToRender(
    places,
    top,
    top + rowHeight + viewHeight,
    [focusedId ?? null, draggingRowId],
    around,
  )

  useLayoutEffect(() => {
    const element = body.current
    if (!element) return
    renderedRowsRef.current = renderedRows(element, places)
    afterRenderRef.current?.()
  })

  useLongNames(body)

  return (
    <div ref={body} role="rowgroup" className="dt-body" style={{ height: totalHeight(places) }}>
      <div ref={probe} className="dt-probe" />
      {shown.map((index) => {
        const row = rows[index]
        if (!row) return null
        return (
          <div
            key={keyOf(row)}
            {...{ [BLOCK_ATTRIBUTE]: row.id }}
            data-first={index === 0 || undefined}
            data-dragging={row.id === draggingRowId || undefined}
            className="dt-block"
            style={{ top: startOf(places, index), height: sizeOf(places, index) }}
            onFocus={() => setFocusedKey(keyOf(row))}
          >
            {children(row, index)}
          </div>
        )
      })}
    </div>
  )
}
