/*
 * Lets the feature of the page's type turn its rows into reminders; a type without rows or
 * reminders gives an empty list.
 */
import type { Reminder, WatchedPage } from '@/workspace/reminders'
import { featureOf } from '../features'
import { rowsOf } from './rowsOf'

export async function remindersOf(page: WatchedPage): Promise<Reminder[]> {
  const { rows, reminders } = featureOf(page.typeId) ?? {}
  if (!rows || !reminders) return []
  const [records, read] = await Promise.all([rows(), reminders.load()])
  return read(page, await rowsOf(records.listQuery(page.id)))
}
