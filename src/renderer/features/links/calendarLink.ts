import { events } from '@/features/calendar/data'
import type { RecordPage } from '@/workspace/records/page'
import type { CalendarLink, RecordRow } from '@/workspace/records/types'
import { stageReveal } from '@/workspace/revealBus'
import { pageRoute } from '@/workspace/routes'
import { useTabs } from '@/workspace/tabs/TabsProvider'
import { useLinkedRow } from './linkedRow'

/** The event that a link names, and whether the link still holds. */
export const useCalendarLink = (link: CalendarLink | null | undefined) =>
  useLinkedRow(events, link?.pageId, link?.eventId)

/** Takes the link to an event that is gone off its row, unless the row has another one by now. */
export function dropLink<Row extends RecordRow & { calendar: CalendarLink | null }>(
  { ids, amend }: RecordPage<Row>,
  { id, calendar }: Row,
): void {
  const isIt = (row: Row) => row.id === ids.current(id) && row.calendar?.eventId === calendar?.eventId
  // What gets no answer is done when the row is looked at again.
  amend((row) => (isIt(row) ? ({ calendar: null } as Partial<Row>) : {})).catch(() => undefined)
}

/** Shows a linked event on its calendar, in a new tab. */
export function useOpenCalendar(): (link: CalendarLink) => void {
  const { openPath } = useTabs()
  return ({ pageId, eventId }) => {
    if (eventId) stageReveal(pageId, eventId)
    openPath(pageRoute(pageId), { newTab: true })
  }
}
