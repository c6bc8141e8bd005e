import { notifyManager, type QueryFilters } from '@tanstack/react-query'
import { useEffect, useState } from 'react'
import { queryClient } from '@/lib/queryClient'
import { containsId } from '@/workspace/records/updateLinks'
import { useRowIds, useRows } from '@/workspace/records/hooks'
import type { Records } from '@/workspace/records/records'
import type { RecordRow } from '@/workspace/records/types'

type LinkState = 'unknown' | 'live' | 'deleted'

const pendingRefetches = new Map<string, Promise<boolean>>()

/**
 * Refetches lists. Links that ask for the same lists in the same moment share one request. Resolves to false if it
 * fails.
 */
function refetchTogether(name: string, filters: () => QueryFilters): Promise<boolean> {
  const shared = pendingRefetches.get(name)
  if (shared) return shared
  const refetch = Promise.resolve()
    .then(() => {
      pendingRefetches.delete(name)
      return queryClient.refetchQueries(filters(), { throwOnError: true })
    })
    .then(
      () => true,
      () => false,
    )
  pendingRefetches.set(name, refetch)
  return refetch
}

const missingIds = new Set<string>()

/** Refetches all visible data that contains a link to the row. */
function refetchLinking(rowId: string): Promise<boolean> {
  missingIds.add(rowId)
  return refetchTogether('linking', () => {
    const ids = [...missingIds]
    missingIds.clear()
    return { type: 'active', predicate: ({ state }) => ids.some((id) => containsId(state.data, id)) }
  })
}

/** Whether the linked row has been deleted. The cached list may be older than the link, so it is read again first. */
async function isDeleted<Row extends RecordRow>(records: Records<Row>, pageId: string, rowId: string) {
  const { queryKey } = records.listQuery(pageId)
  if (!(await refetchTogether(JSON.stringify(queryKey), () => ({ queryKey, exact: true })))) return false
  const { rows, ids } = records.page(pageId)
  // The link may be out of date instead: if the row has moved, the server has the new link already.
  return !rows().some(({ id }) => id === ids.current(rowId)) && refetchLinking(rowId)
}

/** The row that a link points to. "unknown" means that the row is not loaded yet or still being checked. */
export function useLinkedRow<Row extends RecordRow>(
  records: Records<Row>,
  pageId: string | null | undefined,
  rowId: string | null | undefined,
): { state: LinkState; row: Row | undefined } {
  const { data } = useRows(records, pageId)
  const ids = useRowIds(records, pageId ?? '')
  const row = data?.find(({ id }) => id === ids.current(rowId ?? ''))
  const missing = data && !row ? (rowId ?? null) : null

  const [checked, setChecked] = useState<string | null>(null)
  useEffect(() => {
    if (missing === null) return
    let current = true
    void isDeleted(records, pageId ?? '', missing).then((deleted) => {
      // Scheduled after the notifications of the query cache: if the link has been updated, its new target is rendered
      // first.
      if (deleted) notifyManager.schedule(() => current && setChecked(missing))
    })
    return () => {
      current = false
    }
  }, [missing, records, pageId])

  if (row) return { state: 'live', row }
  return { state: missing !== null && checked === missing ? 'deleted' : 'unknown', row: undefined }
}
