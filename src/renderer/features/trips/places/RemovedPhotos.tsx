import { useEffect } from 'react'
import { findAccountId } from '@/lib/server/account'
import { UNDO_TIME } from '../../../../shared/undoTime.ts'
import { trips } from '../data'
import { dropMedia } from './dropMedia'
import { noteRemoval, removedBefore } from './photoStore'

async function dropRemoved(): Promise<void> {
  const old = await removedBefore(Date.now() - UNDO_TIME, await findAccountId())
  if (old.length > 0) await noteRemoval(await dropMedia(old, trips.page), null)
}

/** At start, deletes photos that were removed so long ago that undo cannot restore them any more. */
export function RemovedPhotos() {
  useEffect(() => {
    dropRemoved().catch(() => undefined)
  }, [])
  return null
}
