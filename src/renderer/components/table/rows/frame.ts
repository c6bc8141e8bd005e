import { createContext, use, type RefObject } from 'react'
import type { RowPlaces } from './rowPlaces'

/** Marks the element of a row together with the lines under it. */
export const BLOCK = 'data-block-id'

/** The rows as they were last drawn. */
export interface DrawnRows {
  body: HTMLElement
  places: RowPlaces
  /** Only the rows in view have an element. */
  blocks: ReadonlyMap<string, HTMLElement>
}

/** What the table and its rows tell each other. */
export interface TableFrame {
  /** Scrolls the rows up and down: the table's own box, or the page where the table is the whole page. */
  scroller: HTMLElement | null
  drawnRef: RefObject<DrawnRows | null>
  /** Called after every drawing of the rows, before it is painted. */
  afterDrawingRef: RefObject<(() => void) | null>
  draggingRowId: string | null
}

export const TableFrameContext = createContext<TableFrame | null>(null)

export function useTableFrame(): TableFrame {
  const frame = use(TableFrameContext)
  if (!frame) throw new Error('TableRows must be used inside <DataTable>')
  return frame
}
