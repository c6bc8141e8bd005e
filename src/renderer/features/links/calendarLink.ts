import { events } from '@/features/calendar/data'
import type { CalendarEvent } from '@/features/calendar/model'
import { readCalendarSettings } from '@/features/calendar/settings'
import type { CalendarLink } from '@/workspace/records/types'
import { stageReveal } from '@/workspace/revealBus'
import { pageRoute } from '@/workspace/routes'
import { useTabs } from '@/workspace/tabs/TabsProvider'
import { useLinkedRow } from './linkedRow'

/** The event that a link points to, and whether it still exists. */
export const useCalendarLink = (link: CalendarLink | null | undefined) =>
  useLinkedRow(events, link?.pageId, link?.eventId)

/** Creates an event in the default calendar of a calendar page, and resolves to its id. */
export async function createCalendarEvent(pageId: string, event: CalendarEvent): Promise<string> {
  const { calendarId } = readCalendarSettings(pageId).defaults
  const newEvent = { ...event, calendarId: calendarId ?? event.calendarId }
  const created = await events.page(pageId).create.mutateAsync(newEvent)
  return created.id || event.id
}

/** Returns a function that shows a linked event on its calendar, in a new tab. */
export function useOpenCalendar(): (link: CalendarLink) => void {
  const { openPath } = useTabs()
  return ({ pageId, eventId }) => {
    if (eventId) stageReveal(pageId, eventId)
    openPath(pageRoute(pageId), { newTab: true })
  }
}
