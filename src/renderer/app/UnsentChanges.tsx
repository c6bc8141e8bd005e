import { useEffect, useEffectEvent } from 'react'
import { queryClient } from '@/lib/queryClient'
import { unsentLists } from '@/workspace/records/sending/unsent'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import { recordsOf } from './features'
import { resumeNames } from './settings/accountNames'

const readCaptures = async () => queryClient.query((await import('@/features/capture/data')).capturesQuery)

/** Brings to the server what was written when the window closed last and had no time to arrive. */
export function UnsentChanges() {
  const { resolvePage, failed } = useSpaces()
  const send = useEffectEvent(async () => {
    await resumeNames()
    for (const [, pageId] of unsentLists()) {
      // Every list sends its changes before it is read. Those of other accounts wait for their own.
      if (pageId === undefined) {
        await readCaptures()
      } else {
        const records = await recordsOf(resolvePage(pageId)?.page.typeId ?? '')?.()
        if (records) await queryClient.query(records.listQuery(pageId))
      }
    }
  })
  useEffect(() => {
    if (!failed) send().catch(() => undefined)
  }, [failed])
  return null
}
