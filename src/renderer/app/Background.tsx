import { FinishedSessions } from '@/features/focus/FinishedSessions'
import { HabitReminderHost } from './reminders/HabitReminderHost'
import { ReminderHost } from './reminders/ReminderHost'
import { UnsentChanges } from './UnsentChanges'

/** What works for an open workspace without being seen. */
export function Background() {
  return (
    <>
      <UnsentChanges />
      <FinishedSessions />
      <HabitReminderHost />
      <ReminderHost />
    </>
  )
}
