import type { ReminderItem } from '@platform'

/** A page whose rows can carry reminders. */
export interface WatchedPage {
  id: string
  typeId: string
  name: string
  /** The name of its space. */
  space: string
}

export type ReminderSetting = 'taskReminders' | 'eventReminders'

export interface Reminder extends ReminderItem {
  /** Identifies the reminder until its time changes. It stays the same when a new row gets its id. */
  stableKey: string
  /**
   * Whether the row has its final id. The key of a reminder contains the id, so the same reminder would otherwise
   * appear twice.
   */
  stored: boolean
  /** The user gets no reminders of example rows. */
  isSample: boolean
  /** The app setting that turns it on and off. */
  source: ReminderSetting
}

/** The line under a reminder's title. */
export const reminderBody = (...parts: (string | null | undefined)[]) => parts.filter(Boolean).join(' · ')

export const placeOf = (page: WatchedPage) => `${page.space} / ${page.name}`
