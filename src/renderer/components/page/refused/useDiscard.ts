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
    for (const { kept } of refused) {
      if (!kept) continue
      const queryKey = JSON.parse(kept.list) as string[]
      const rows = resolvePage(queryKey[1] ?? '') ? queryClient.getQueryData<RecordRow[]>(queryKey) : []
      const change = JSON.stringify(kept.describe())
      if (rows) dropDrafts((id) => change.includes(JSON.stringify(id)) && !rows.some((row) => row.id === id))
    }
  }
}
