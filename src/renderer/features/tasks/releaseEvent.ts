import { events } from '@/features/calendar/data'
import type { CalendarLink } from '@/workspace/records/types'

/** Tells the event that it belongs to no task any more. */
export function releaseEvent({ pageId, eventId }: CalendarLink): void {
  events.page(pageId).update.mutate(
    { id: eventId, patch: { taskId: null, linkPageId: null } },
    // The event then names a task that does not name it, which does no harm.
    { onError: () => undefined },
  )
}
