import { useQuery, type UseQueryOptions } from '@tanstack/react-query'
import { useSyncExternalStore } from 'react'
import { queryClient } from '@/lib/queryClient'
import type { RowIds } from './ids'
import type { Records } from './records'
import type { RecordRow } from './types'

export type RowsOptions<Row> = Partial<
  Omit<UseQueryOptions<Row[], Error, Row[], string[]>, 'queryKey' | 'queryFn'>
>

/** A page's rows; without a page nothing is asked. */
export function useRows<Row extends RecordRow>(
  records: Records<Row>,
  pageId: string | null | undefined,
  options: RowsOptions<Row> = {},
) {
  const query = { ...records.listQuery(pageId ?? ''), ...options }
  return useQuery({ ...query, enabled: pageId ? (options.enabled ?? true) : false }, queryClient)
}

/** Follows the page's rows through changes of their ids. */
export function useRowIds<Row extends RecordRow>(records: Records<Row>, pageId: string): RowIds {
  const { subscribe, snapshot } = records.page(pageId).ids
  return useSyncExternalStore(subscribe, snapshot)
}
