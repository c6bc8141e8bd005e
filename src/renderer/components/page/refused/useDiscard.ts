import { asRecord } from '@/lib/asRecord'
import { queryClient } from '@/lib/queryClient'
import { dropRefused, useRefused } from '@/workspace/records/sending/refused'
import type { RecordRow } from '@/workspace/records/types'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import { useDropDrafts } from '@/workspace/tabState'

/** Gives up what was refused. As a window closes, the same words stay as drafts, which nobody sees of a row that is gone. */
export function useDiscard(): () => void {
  const refused = useRefused()
  const { resolvePage } = useSpaces()
  const dropDrafts = useDropDrafts()
  return () => {
    dropRefused()
    for (const { entry } of refused) {
      if (!entry) continue
      // It may name other rows as well, which have words of their own.
      const change = asRecord(entry.serialize())
      const id = change['id'] ?? asRecord(change['row'])['id']
      const queryKey = JSON.parse(entry.list) as string[]
      const rows = resolvePage(queryKey[1] ?? '') ? queryClient.getQueryData<RecordRow[]>(queryKey) : []
      if (rows && !rows.some((each) => each.id === id)) dropDrafts((rowId) => rowId === id)
    }
  }
}
