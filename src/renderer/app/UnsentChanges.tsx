import { useEffect, useEffectEvent } from 'react'
import { queryClient } from '@/lib/queryClient'
import { pendingLists } from '@/workspace/records/sending/outbox'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import { allRecords } from './features'
import { resumeNames } from './settings/accountNames'

const readCaptures = async () => queryClient.query((await import('@/features/capture/data')).capturesQuery)

/** Brings to the server what was written when the window closed last and had no time to arrive. */
export function UnsentChanges() {
  const { resolvePage, failed } = useSpaces()
  /** Every list sends its changes before it is read. Those of other accounts wait for their own. */
  const sendList = async ([key, pageId]: string[]) => {
    if (pageId === undefined) return readCaptures()
    const records = (await allRecords()).find(({ listQuery }) => listQuery(pageId).queryKey[0] === key)
    return resolvePage(pageId)
      ? records && queryClient.query(records.listQuery(pageId))
      : records?.resumeGone(pageId)
  }
  const send = useEffectEvent(async () => {
    await resumeNames()
    // One that cannot be read keeps its changes, and holds up no other.
    for (const list of pendingLists()) await sendList(list).catch(() => undefined)
  })
  useEffect(() => {
    if (!failed) send().catch(() => undefined)
  }, [failed])
  return null
}
