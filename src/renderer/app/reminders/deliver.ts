import { scheduleReminders } from '@platform'
import { notifyUser } from '@/lib/notify'
import type { Reminder } from './collect'
import { CATCH_UP_MS, type DeliveredStore } from './delivered'

const HORIZON_MS = 48 * 3_600_000
/** The most overdue reminders shown at once. */
const OVERDUE = 4

export type Deliver = (reminders: readonly Reminder[]) => Promise<void>

/** Shows what came due with nobody there to show it, and hands the rest to the host, which keeps the clock. */
export function createDelivery(delivered: DeliveredStore): Deliver {
  /** What the host took. It reports what it shows, so until then it is the host's, also past its moment. */
  let held = new Set<string>()

  return async (reminders) => {
    const now = Date.now()
    const open = reminders.filter(
      ({ key, at }) => at >= now - CATCH_UP_MS && at <= now + HORIZON_MS && !delivered.has(key),
    )
    const overdue = open.filter(({ key, at }) => at <= now && !held.has(key))
    if (overdue.length > 0) delivered.add(overdue.map(({ key }) => key))
    for (const { key, title, body, source } of overdue.slice(0, OVERDUE)) {
      notifyUser({ title, body, tag: key, source })
    }

    const schedule = open
      .filter(({ key }) => !delivered.has(key))
      .map(({ key, at, title, body }) => ({ key, at, title, body }))
    const taken = await scheduleReminders(schedule)
    held = new Set(taken > 0 ? schedule.map(({ key }) => key) : [])
  }
}
