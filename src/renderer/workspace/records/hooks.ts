import { useQuery } from '@tanstack/react-query'
import { useSyncExternalStore } from 'react'
import { queryClient } from '@/lib/queryClient'
import type { RowIds } from './ids'
import type { Records } from './records'
import type { RecordRow } from './types'

/*
 * How a page uses its rows, with tasks as the example:
 *
 *   const { data: rows } = useRows(tasks, pageId)
 *   const { create, update, delete: remove, replace, reorder, move } = tasks.page(pageId)
 *   const ids = useRowIds(tasks, pageId)
 *
 * Changes show at once. They may be made at any time, even to a row that the server has not stored yet. If a patch
 * changes a list or map inside a row, pass a function of the row, or pass as `seen` the row that the patch was computed
 * from. Otherwise quick clicks would undo each other.
 *
 * The id of a row may change when the server responds. State that refers to a row (what is selected, open or being
 * typed) may keep any id that the row has ever had: `ids.current(id)` returns the present one. In lists, use
 * `ids.key(row.id)` as the React key, or an open editor would lose its state.
 */

/** The rows of a page. Without a page id nothing is requested. */
export function useRows<Row extends RecordRow>(records: Records<Row>, pageId: string | null | undefined) {
  return useQuery({ ...records.listQuery(pageId ?? ''), enabled: Boolean(pageId) }, queryClient)
}

/** The row ids of a page. The component renders again when one of them changes. */
export function useRowIds<Row extends RecordRow>(records: Records<Row>, pageId: string): RowIds {
  const { subscribe, snapshot } = records.page(pageId).ids
  return useSyncExternalStore(subscribe, snapshot)
}
