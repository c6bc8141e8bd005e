import { covers } from '@/features/bookshelf/covers'
import { forgetBanner } from '@/features/capture/banner'
import { forgetSessions } from '@/features/focus/runningSession'
import { coverOwner } from '@/features/notes/model'
import type { Trip } from '@/features/trips/model'
import { forgetMedia } from '@/features/trips/places/photoStore'
import { forgetSettings } from '@/lib/settings/pageSettingsSync'
import { clearBannerImage, sessionOwner } from '@/workspace/banners'
import { forgetAccount } from '@/workspace/records/sending/outbox'
import type { RecordRow } from '@/workspace/records/types'
import { forgetTabState } from '@/workspace/tabStateStore'
import { forgetStrip } from '@/workspace/tabs/stored'
import type { Page } from '@/workspace/types'
import { recordsOf } from '../../features'
import { resetTips } from '../../tips/seenTips'

/**
 * Finds what this device keeps for an account, for as long as the server can say which rows are its own: others who sign
 * in here have theirs in the same places.
 */
export async function findTraces(account: string, pages: readonly Page[]): Promise<{ remove: () => void }> {
  const rows = new Map<string, RecordRow[]>()
  const read = async ({ id, typeId }: Page) => {
    const list = await (await recordsOf(typeId)?.())?.page(id).read()
    rows.set(typeId, [...(rows.get(typeId) ?? []), ...(list ?? [])])
  }
  // A page that cannot be read is no reason to keep an account.
  await Promise.allSettled(pages.map(read))
  const rowsOf = (typeId: string) => rows.get(typeId) ?? []
  const photos = (rowsOf('trips') as Trip[]).flatMap(({ places }) => places.flatMap(({ media }) => media))
  const drafts = [...rows].flatMap(([typeId, list]) => list.map(({ id }) => `${typeId}:draft:${id}`))

  function remove() {
    forgetAccount(account)
    forgetSessions(account)
    forgetBanner(account)
    resetTips(account)
    forgetStrip()
    forgetTabState(new Set(drafts))
    forgetSettings(new Set(pages.map(({ id }) => id)))
    for (const { id } of pages) [id, sessionOwner(id)].forEach(clearBannerImage)
    for (const { id } of rowsOf('notes')) clearBannerImage(coverOwner(id))
    for (const { id } of rowsOf('bookshelf')) covers.remove(id)
    forgetMedia(account, photos).catch(console.error)
  }
  return {
    remove() {
      remove()
      // Other windows hand over what they hold as they hear that the session is over.
      addEventListener('storage', function hear({ key }) {
        if (key === null) removeEventListener('storage', hear)
        else remove()
      })
    },
  }
}
