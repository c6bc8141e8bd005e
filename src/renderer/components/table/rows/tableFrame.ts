import { createContext, use, type RefObject } from 'react'
import type { RowPlaces } from './rowPlaces'

/** The attribute of the element around a row and the lines below it. */
export const BLOCK_ATTRIBUTE = 'data-block-id'

/** The rows as they were last rendered. */
export interface RenderedRows {
  body: HTMLElement
  places: RowPlaces
  /** The elements of the rendered rows, by row id. */
  blocks: ReadonlyMap<string, HTMLElement>
}

/** What a table shares with its rows. */
export interface TableFrame {
  /**
   * The element that scrolls the rows vertically: the table's own box or, if the table is the whole page, one around
   * it.
   */
  scroller: HTMLElement | null
  renderedRowsRef: RefObject<RenderedRows | null>
  /** Called after every render of the rows, before the browser paints. */
  afterRenderRef: RefObject<(() => void) | null>
  draggingRowId: string | null
}

export const TableFrameContext = createContext<TableFrame | null>(null)

export function useTableFrame(): TableFrame {
  const frame = use(TableFrameContext)
  if (!frame) throw new Error('TableRows must be used inside <DataTable>')
  return frame
}
