import { useLayoutEffect, useRef, useState, type ReactNode, type RefObject } from 'react'
import { BLOCK, useTableFrame } from './frame'
import { placeRows, sizeOf, startOf, totalHeight } from './rowPlaces'
import { useShownRows } from './useShownRows'

const ROW_HEIGHT = 52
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

interface Measures {
  rowHeight: number
  /** Null until it is known; before that no row is worth drawing. */
  margin: number | null
}

/** How high a row is (density and phone widths decide) and how far below the scroller's top the rows begin. */
function useRowMeasures(probe: RefObject<HTMLElement | null>, scroller: HTMLElement | null) {
  const [measures, setMeasures] = useState<Measures>({ rowHeight: ROW_HEIGHT, margin: null })
  useLayoutEffect(() => {
    const element = probe.current
    if (!element || !scroller) return
    const measure = () => {
      const place = element.getBoundingClientRect()
      const rowHeight = place.height || ROW_HEIGHT
      const margin = Math.round(place.top - scroller.getBoundingClientRect().top + scroller.scrollTop)
      setMeasures((now) =>
        now.rowHeight === rowHeight && now.margin === margin ? now : { rowHeight, margin },
      )
    }
    measure()
    const observer = new ResizeObserver(measure)
    observer.observe(element)
    // What stands above the rows may grow.
    if (scroller.firstElementChild) observer.observe(scroller.firstElementChild)
    return () => observer.disconnect()
  }, [probe, scroller])
  return measures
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
  const { rowHeight, margin } = useRowMeasures(probe, scroller)
  const places = placeRows(rows, rowHeight, heightBelow)
  // The row that has the focus stays, wherever the table scrolls, or a text half typed would go with it.
  const [focusedKey, setFocusedKey] = useState<string | null>(null)
  const focusedId = focusedKey === null ? null : rows.find((row) => keyOf(row) === focusedKey)?.id
  const shown = useShownRows(places, margin, scroller, [focusedId ?? null, draggingRowId])

  useLayoutEffect(() => {
    const element = body.current
    if (!element) return
    const blocks = [...element.querySelectorAll<HTMLElement>(`:scope > [${BLOCK}]`)]
    drawnRef.current = {
      body: element,
      places,
      blocks: new Map(blocks.map((block) => [block.getAttribute(BLOCK) ?? '', block])),
    }
    afterDrawingRef.current?.()
  })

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
