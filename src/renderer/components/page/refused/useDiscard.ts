import { asRecord } from '@/lib/asRecord'
import { queryClient } from '@/lib/queryClient'
import { discardRefused, useRefused } from '@/workspace/records/sending/refused'
import type { RecordRow } from '@/workspace/records/types'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import { useDropDrafts } from '@/workspace/tabState'

/**
 * Returns a function that discards all refused changes. Text that was typed just before a window closed may also be
 * stored as a draft. If its row is deleted, no field would ever show that draft, so it is dropped as well.
 */
export function useDiscard(): () => void {
  const refused = useRefused()
  const { resolvePage } = useSpaces()
  const dropDrafts = useDropDrafts()
  return () => {
    discardRefused()
    for (const { entry } of refused) {
      if (!entry) continue
      // The change may link to other rows, whose drafts must stay.
      const change = asRecord(entry.serialize())
      const id = change['id'] ?? asRecord(change['row'])['id']
      const queryKey = JSON.parse(entry.list) as string[]
      const rows = resolvePage(queryKey[1] ?? '') ? queryClient.getQueryData<RecordRow[]>(queryKey) : []
      if (rows && !rows.some((each) => each.id === id)) dropDrafts((rowId) => rowId === id)
    }
  }
}
