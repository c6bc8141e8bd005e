import { scheduleReminders } from '@platform'
import { notifyUser } from '@/lib/notices/notify'
import type { Reminder } from '@/workspace/reminders'
import { CATCH_UP_MS, type DeliveredStore } from './delivered'
import type { Looks, PageLook } from './looks'

const HORIZON_MS = 48 * 3_600_000
/** How many overdue reminders are shown at once. */
const OVERDUE = 4

export interface ReadPage extends PageLook {
  reminders: readonly Reminder[]
}

export type Deliver = (pages: readonly ReadPage[], now: number) => Promise<void>

/**
 * Shows overdue reminders that the host has not accepted, and passes the later ones to the host, which shows them on
 * time. Reminders that were already overdue when they were set, copied, moved or imported are not shown.
 */
export function createDelivery(delivered: DeliveredStore, looks: Looks): Deliver {
  /** Reminders that were not due yet at the last check. */
  let ahead = new Set<string>()
  /** Reminders that the host has accepted. It shows them, even late, and reports each one that it has shown. */
  let held = new Set<string>()

  return async (pages, now) => {
    delivered.refresh()
    const open = pages.flatMap((page) => {
      const since = looks.since(page)
      return page.reminders
        .filter(
          (reminder) =>
            !reminder.isSample &&
            reminder.at >= now - CATCH_UP_MS &&
            reminder.at <= now + HORIZON_MS &&
            !delivered.has(reminder),
        )
        .map((reminder) => ({ ...reminder, isDue: reminder.at > since || ahead.has(reminder.track) }))
    })
    const stored = open.filter((reminder) => reminder.stored)
    const past = stored.filter(({ track, at }) => at <= now && !held.has(track))
    if (past.length > 0) delivered.add(past.map(({ key }) => key))
    for (const { key, title, body, source } of past.filter(({ isDue }) => isDue).slice(0, OVERDUE)) {
      notifyUser({ title, body, tag: key, source })
    }
    // The reminder of a new row is shown only when the row has its id. If it is due before that, it stays in this set.
    ahead = new Set(
      open.filter(({ at, isDue, stored }) => at > now || (isDue && !stored)).map(({ track }) => track),
    )
    looks.note(pages, now)

    const schedule = stored.filter((reminder) => !delivered.has(reminder))
    const taken = await scheduleReminders(
      schedule.map(({ key, at, title, body }) => ({ key, at, title, body })),
    )
    held = new Set(taken > 0 ? schedule.map(({ track }) => track) : [])
  }
}
