import { FinishedSessionSender } from '@/features/focus/FinishedSessionSender'
import { PhotoCleanup } from '@/features/trips/places/PhotoCleanup'
import { HabitReminderHost } from './reminders/HabitReminderHost'
import { ReminderHost } from './reminders/ReminderHost'
import { PendingChanges } from './PendingChanges'

/** Everything that runs while a workspace is open, but renders nothing. */
export function Background() {
  return (
    <>
      <PendingChanges />
      <FinishedSessionSender />
      <PhotoCleanup />
      <HabitReminderHost />
      <ReminderHost />
    </>
  )
}
