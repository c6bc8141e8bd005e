import { useEffect, useState } from 'react'
import { queryClient } from '@/lib/queryClient'
import { useRowIds, useRows } from '@/workspace/records/hooks'
import type { Records } from '@/workspace/records/records'
import type { RecordRow } from '@/workspace/records/types'

type LinkState = 'unknown' | 'live' | 'gone'

const starting = new Map<string, Promise<boolean>>()

/** Reads a page's rows anew; many links that ask at once share one read. Answers whether it succeeded. */
function readAnew(queryKey: readonly string[]): Promise<boolean> {
  const name = JSON.stringify(queryKey)
  const shared = starting.get(name)
  if (shared) return shared
  const reading = Promise.resolve()
    .then(() => {
      starting.delete(name)
      return queryClient.refetchQueries({ queryKey, exact: true }, { throwOnError: true })
    })
    .then(
      () => true,
      () => false,
    )
  starting.set(name, reading)
  return reading
}

/** The row that a link on another page names, and whether the link still holds. */
export function useLinkedRow<Row extends RecordRow>(
  records: Records<Row>,
  pageId: string | null | undefined,
  rowId: string | null | undefined,
): { state: LinkState; row: Row | undefined } {
  const { data } = useRows(records, pageId)
  const ids = useRowIds(records, pageId ?? '')
  const row = data?.find(({ id }) => id === ids.current(rowId ?? ''))
  const missing = data && !row ? (rowId ?? null) : null

  // The list may be older than the link. Only one that was asked for afterwards can say that the row is gone.
  const [checked, setChecked] = useState<string | null>(null)
  useEffect(() => {
    if (missing === null) return
    let current = true
    void readAnew(records.listQuery(pageId ?? '').queryKey).then((succeeded) => {
      if (current && succeeded) setChecked(missing)
    })
    return () => {
      current = false
    }
  }, [missing, records, pageId])

  if (row) return { state: 'live', row }
  return { state: missing !== null && checked === missing ? 'gone' : 'unknown', row: undefined }
}
