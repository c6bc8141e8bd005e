import { events } from '@/features/calendar/data'
import type { CalendarEvent } from '@/features/calendar/model'
import { queryClient } from '@/lib/queryClient'

/**
 * Has the events that are about a row name it on the page that it has moved to, where it is another row. All calendars
 * are at hand, since their reminders are watched.
 */
export function moveEventLinks(
  kind: 'taskId' | 'goalId',
  from: string,
  id: string,
  linkPageId: string,
): void {
  const calendars = queryClient.getQueriesData<readonly CalendarEvent[]>({ queryKey: ['calendar'] })
  for (const [[, calendarId], rows = []] of calendars) {
    for (const event of rows.filter((row) => row[kind] === from)) {
      events
        .page(String(calendarId))
        .update.mutate({ id: event.id, patch: { [kind]: id, linkPageId } }, { onError: () => undefined })
    }
  }
}
