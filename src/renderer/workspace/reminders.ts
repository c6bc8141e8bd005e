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
  /** Stays while a new row gets its id, and changes with the moment. */
  track: string
  /** Keys name rows by their ids: one that is still to change would bring the same reminder twice. */
  stored: boolean
  /** Of an example row: nobody is told of it. */
  isSample: boolean
  /** The app setting that governs it. */
  source: ReminderSetting
}

/** The line under a reminder's title. */
export const reminderBody = (...parts: (string | null | undefined)[]) => parts.filter(Boolean).join(' · ')

export const placeOf = (page: WatchedPage) => `${page.space} / ${page.name}`
