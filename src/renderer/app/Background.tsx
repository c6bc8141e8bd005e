import { NoticeBoundary } from '@/components/ui/NoticeBoundary'
import { FinishedSessionSender } from '@/features/focus/FinishedSessionSender'
import { PhotoCleanup } from '@/features/trips/places/PhotoCleanup'
import { HabitReminderHost } from './reminders/HabitReminderHost'
import { ReminderHost } from './reminders/ReminderHost'
import { PendingChanges } from './PendingChanges'

/** Everything that runs while a workspace is open, but renders nothing. */
export function Background() {
  return (
    <>
      <NoticeBoundary title="Earlier changes can’t be sent">
        <PendingChanges />
        <FinishedSessionSender />
        <PhotoCleanup />
      </NoticeBoundary>
      <NoticeBoundary title="Reminders don’t work">
        <HabitReminderHost />
        <ReminderHost />
      </NoticeBoundary>
    </>
  )
}
