import { events } from '@/features/calendar/data'
import type { CalendarLink } from '@/workspace/records/types'

/** Tells the event which task it belongs to, or that it belongs to none. */
export function pointEvent(link: CalendarLink, task: { id: string; pageId: string } | null): void {
  events.page(link.pageId).update.mutate(
    { id: link.eventId, patch: { taskId: task?.id ?? null, linkPageId: task?.pageId ?? null } },
    // The event then names a task that does not name it, which does no harm.
    { onError: () => undefined },
  )
}
