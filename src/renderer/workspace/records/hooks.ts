import { useQuery } from '@tanstack/react-query'
import { useSyncExternalStore } from 'react'
import { queryClient } from '@/lib/queryClient'
import type { RowIds } from './ids'
import type { Records } from './records'
import type { RecordRow } from './types'

/*
 * How a page keeps rows, with tasks as the example:
 *
 *   const { data: rows } = useRows(tasks, pageId)
 *   const { create, update, delete: remove, replace, reorder, move } = tasks.page(pageId)
 *   const ids = useRowIds(tasks, pageId)
 *
 * Writes show at once and may be made at any time, also to a row whose create is not answered. A patch to a list or map
 * inside a row is a function of the row, or names as `seen` the row that it was made from: quick clicks would undo each
 * other otherwise.
 *
 * A row's id may change when the server answers. State that names a row (what is selected, open or being typed) may
 * keep any id that the row ever had: the row is the one whose id is `ids.current(id)`. Lists take `ids.key(row.id)` as
 * their key, or an open editor would start anew.
 */

/** A page's rows; without a page nothing is asked. */
export function useRows<Row extends RecordRow>(records: Records<Row>, pageId: string | null | undefined) {
  return useQuery({ ...records.listQuery(pageId ?? ''), enabled: Boolean(pageId) }, queryClient)
}

/** Follows the page's rows through changes of their ids. */
export function useRowIds<Row extends RecordRow>(records: Records<Row>, pageId: string): RowIds {
  const { subscribe, snapshot } = records.page(pageId).ids
  return useSyncExternalStore(subscribe, snapshot)
}
