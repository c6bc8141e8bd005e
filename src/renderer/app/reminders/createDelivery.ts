import { scheduleReminders } from '@platform'
import { notifyUser } from '@/lib/notices/notify'
import type { Reminder } from '@/workspace/reminders'
import { CATCH_UP_MS, type DeliveredStore } from './deliveredStore'
import type { CheckTimes, PageCheck } from './checkTimes'

const HORIZON_MS = 48 * 3_600_000
/** How many overdue reminders are shown at once. */
const MAX_OVERDUE = 4

export interface ReadPage extends PageCheck {
  reminders: readonly Reminder[]
}

export type Deliver = (pages: readonly ReadPage[], now: number) => Promise<void>

/**
 * Shows overdue reminders that the host has not accepted, and passes the later ones to the host, which shows them on
 * time. Reminders that were already overdue when they were set, copied, moved or imported are not shown.
 */
export function createDelivery(delivered: DeliveredStore, checkTimes: CheckTimes): Deliver {
  /** Reminders that were not due yet at the last check. */
  let upcoming = new Set<string>()
  /** Reminders that the host has accepted. It shows them, even late, and reports each one that it has shown. */
  let accepted = new Set<string>()

  return async (pages, now) => {
    delivered.refresh()
    const undelivered = pages.flatMap((page) => {
      const checkedUntil = checkTimes.checkedUntil(page)
      return page.reminders
        .filter(
          (reminder) =>
            !reminder.isSample &&
            reminder.at >= now - CATCH_UP_MS &&
            reminder.at <= now + HORIZON_MS &&
            !delivered.has(reminder),
        )
        .map((reminder) => ({
          ...reminder,
          wasSetInTime: reminder.at > checkedUntil || upcoming.has(reminder.stableKey),
        }))
    })
    const stored = undelivered.filter((reminder) => reminder.stored)
    const overdue = stored.filter(({ stableKey, at }) => at <= now && !accepted.has(stableKey))
    if (overdue.length > 0) delivered.add(overdue.map(({ key }) => key))
    const shown = overdue.filter(({ wasSetInTime }) => wasSetInTime).slice(0, MAX_OVERDUE)
    for (const { key, title, body, source } of shown) {
      notifyUser({ title, body, tag: key, source })
    }
    // The reminder of a new row is shown only when the row has its id. If it is due before that, it stays in this set.
    upcoming = new Set(
      undelivered
        .filter(({ at, wasSetInTime, stored }) => at > now || (wasSetInTime && !stored))
        .map(({ stableKey }) => stableKey),
    )
    checkTimes.save(pages, now)

    const schedule = stored.filter((reminder) => !delivered.has(reminder))
    const acceptedCount = await scheduleReminders(
      schedule.map(({ key, at, title, body }) => ({ key, at, title, body })),
    )
    accepted = new Set(acceptedCount > 0 ? schedule.map(({ stableKey }) => stableKey) : [])
  }
}
