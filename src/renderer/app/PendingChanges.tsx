import { useEffect, useEffectEvent } from 'react'
import { queryClient } from '@/lib/queryClient'
import { pendingLists } from '@/workspace/records/sending/outbox'
import { reportDamaged } from '@/workspace/records/sending/resume'
import { useSpaces } from '@/workspace/spaces/SpacesProvider'
import { allRecords } from './features'
import { resumeNames } from './settings/accountNames'

const readCaptures = async () => queryClient.query((await import('@/features/capture/data')).capturesQuery)

/** Sends the changes that could not be sent before their window was closed. */
export function PendingChanges() {
  const { resolvePage, failed } = useSpaces()
  /** Sends the pending changes to one list, except for those of other accounts. */
  const sendList = async ([key, pageId]: string[]) => {
    if (pageId === undefined) return readCaptures()
    const records = (await allRecords()).find(({ listQuery }) => listQuery(pageId).queryKey[0] === key)
    return resolvePage(pageId)
      ? records && queryClient.query(records.listQuery(pageId))
      : records?.resumeDeleted(pageId)
  }
  const send = useEffectEvent(async () => {
    await reportDamaged()
    await resumeNames()
    // A list that cannot be read keeps its changes, and does not block the other lists.
    for (const list of pendingLists()) await sendList(list).catch(() => undefined)
  })
  useEffect(() => {
    if (!failed) send().catch(() => undefined)
  }, [failed])
  return null
}
