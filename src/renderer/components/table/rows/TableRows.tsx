import { useLayoutEffect, useRef, useState, type ReactNode } from 'react'
import { useIdle } from '@/lib/idle'
import { BLOCK, useTableFrame, type DrawnRows } from './frame'
import { placeRows, rowsToDraw, sizeOf, startOf, totalHeight, type RowPlaces } from './rowPlaces'
import { useLongNames } from './useLongNames'
import { useRowsInView } from './useRowsInView'

const idOf = ({ id }: { id: string }) => id

interface TableRowsProps<Row extends { id: string }> {
  rows: readonly Row[]
  /** Tells a row from the others for as long as it is there, also when its id changes; by default the id. */
  keyOf?: ((row: Row) => string) | undefined
  /** The height in px of the lines under a row that belong to it, such as its subtasks. */
  heightBelow?: ((row: Row) => number) | undefined
  /** A `Row` with `data-row-id`, then the lines under it. Make it a `memo` component: it is asked for on every scroll. */
  children: (row: Row, index: number) => ReactNode
}

function drawnRows(body: HTMLElement, places: RowPlaces): DrawnRows {
  let blocks: Map<string, HTMLElement> | undefined
  return {
    body,
    places,
    // Only dragging asks for them.
    get blocks() {
      const found = [...body.querySelectorAll<HTMLElement>(`:scope > [${BLOCK}]`)]
      return (blocks ??= new Map(found.map((block) => [block.getAttribute(BLOCK) ?? '', block])))
    },
  }
}

/** The rows inside `renderBody`: only those in view exist, at places worked out from their heights. */
export function TableRows<Row extends { id: string }>({
  rows,
  keyOf = idOf,
  heightBelow,
  children,
}: TableRowsProps<Row>) {
  const { scroller, drawnRef, afterDrawingRef, draggingRowId } = useTableFrame()
  const body = useRef<HTMLDivElement>(null)
  const probe = useRef<HTMLDivElement>(null)
  const { rowHeight, room, passed } = useRowsInView(probe, scroller)
  const places = placeRows(rows, rowHeight, heightBelow)
  // The row that has the focus stays, wherever the table scrolls, or a text half typed would go with it.
  const [focusedKey, setFocusedKey] = useState<string | null>(null)
  const focusedId = focusedKey === null ? null : rows.find((row) => keyOf(row) === focusedKey)?.id
  const top = passed * rowHeight
  // The first frame has what is seen in it, and a row more for whoever scrolls at once. The others come after it.
  const around = useIdle() ? 6 : 1
  const shown = rowsToDraw(places, top, top + rowHeight + room, [focusedId ?? null, draggingRowId], around)

  useLayoutEffect(() => {
    const element = body.current
    if (!element) return
    drawnRef.current = drawnRows(element, places)
    afterDrawingRef.current?.()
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
            {...{ [BLOCK]: row.id }}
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
