import { covers } from '@/features/bookshelf/covers'
import { forgetBanner } from '@/features/capture/banner'
import { forgetSessions } from '@/features/focus/runningSession'
import { coverOwner } from '@/features/notes/model'
import type { Trip } from '@/features/trips/model'
import { deleteAccountMedia } from '@/features/trips/places/photoStore'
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
 * Finds everything that this device stores for an account. This has to happen before the account is deleted: only the
 * server knows which rows belong to it, and other accounts on this device use the same storage.
 */
export async function findTraces(account: string, pages: readonly Page[]): Promise<{ remove: () => void }> {
  const rows = new Map<string, RecordRow[]>()
  const read = async ({ id, typeId }: Page) => {
    const list = await (await recordsOf(typeId)?.())?.page(id).read()
    rows.set(typeId, [...(rows.get(typeId) ?? []), ...(list ?? [])])
  }
  // A page that cannot be read must not prevent the deletion.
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
    deleteAccountMedia(account, photos).catch(console.error)
  }
  return {
    remove() {
      remove()
      // Other windows store their unsaved changes when the session ends, so everything is removed again then.
      addEventListener('storage', function onStorage({ key }) {
        if (key === null) removeEventListener('storage', onStorage)
        else remove()
      })
    },
  }
}
