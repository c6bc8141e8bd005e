import { useEffect } from 'react'
import { findAccountId } from '@/lib/server/account'
import { UNDO_TIME } from '../../../../shared/undoTime.ts'
import { trips } from '../data'
import { deleteUnusedMedia } from './deleteUnusedMedia'
import { markRemoved, removedBefore } from './photoStore'

async function deleteRemovedPhotos(): Promise<void> {
  const old = await removedBefore(Date.now() - UNDO_TIME, await findAccountId())
  if (old.length > 0) await markRemoved(await deleteUnusedMedia(old, trips.page), null)
}

/** At start, deletes photos that were removed so long ago that undo cannot restore them any more. */
export function PhotoCleanup() {
  useEffect(() => {
    deleteRemovedPhotos().catch(() => undefined)
  }, [])
  return null
}
