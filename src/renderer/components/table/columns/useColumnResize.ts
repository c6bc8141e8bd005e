/*
 * Tracks a drag on the grip of a header and offers the current width as a draft. The ref holds
 * what the calculation needs, while the draft is state so that the table renders with it. On
 * release the draft is dropped and the last width is stored with the others.
 */
import { useRef, useState, type PointerEvent } from 'react'
import type { ColumnOverrides, TableColumn } from './columns'

/** Resizes a column by the right edge of its header. The width is stored when the pointer is released. */
export function useColumnResize(
  settings: Partial<ColumnOverrides>,
  onSettings: (patch: Partial<ColumnOverrides>) => void,
) {
  const [draft, setDraft] = useState<Record<string, number> | null>(null)
  // `next` stays undefined until the pointer moves sideways, which tells a resize from a click.
  const drag = useRef<{
    id: string
    press: number
    width: number
    column: TableColumn
    next?: number
  } | null>(null)

  const release = () => {
    const now = drag.current
    drag.current = null
    setDraft(null)
    // A click on the grip ends here, so the column does not get a stored width.
    if (now?.next === undefined) return
    onSettings({ columnWidths: { ...settings.columnWidths, [now.id]: now.next } })
  }

  const gripProps = (column: TableColumn) => ({
    onPointerDown: (event: PointerEvent<HTMLElement>) => {
      // The press must not also start to drag the header.
      event.stopPropagation()
      // The grip has to be a direct child of the header cell, whose rendered width is the starting
      // point.
      const width = event.currentTarget.parentElement?.getBoundingClientRect().width
      if (event.button !== 0 || width === undefined) return
      drag.current = { id: column.id, press: event.clientX, width, column }
      setDraft({ [column.id]: Math.round(width) })
      event.currentTarget.setPointerCapture(event.pointerId)
    },
    onPointerMove: (event: PointerEvent<HTMLElement>) => {
      const now = drag.current
      if (!now || (now.next === undefined && event.clientX === now.press)) return
      const [min, max] = now.column.limits ?? [now.column.min, Infinity]
      const width = now.width + event.clientX - now.press
      // Limits are in rem, widths in px. With a minimum of 8.5rem, dragging a 200px column 80px to
      // the left gives 120, which is raised to 136.
      now.next = Math.round(Math.min(Math.max(width, 16 * min), 16 * max))
      setDraft({ [now.id]: now.next })
    },
    onPointerUp: release,
    onPointerCancel: release,
  })

  // `draft` has the shape that `visibleColumns` takes as `draftWidths`, null included.
  return { draft, gripProps }
}

export type ColumnResize = ReturnType<typeof useColumnResize>
