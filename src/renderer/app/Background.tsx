import { FinishedSessions } from '@/features/focus/FinishedSessions'
import { RemovedPhotos } from '@/features/trips/places/RemovedPhotos'
import { HabitReminderHost } from './reminders/HabitReminderHost'
import { ReminderHost } from './reminders/ReminderHost'
import { UnsentChanges } from './UnsentChanges'

/** What works for an open workspace without being seen. */
export function Background() {
  return (
    <>
      <UnsentChanges />
      <FinishedSessions />
      <RemovedPhotos />
      <HabitReminderHost />
      <ReminderHost />
    </>
  )
}
