import { FinishedSessions } from '@/features/focus/FinishedSessions'
import { RemovedPhotos } from '@/features/trips/places/RemovedPhotos'
import { HabitReminderHost } from './reminders/HabitReminderHost'
import { ReminderHost } from './reminders/ReminderHost'
import { UnsentChanges } from './UnsentChanges'

/** Everything that runs while a workspace is open, but shows nothing on the page. */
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
