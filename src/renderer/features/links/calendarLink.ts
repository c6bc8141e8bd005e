import { events } from '@/features/calendar/data'
import type { CalendarEvent } from '@/features/calendar/model'
import { readCalendarSettings } from '@/features/calendar/settings'
import type { CalendarLink } from '@/workspace/records/types'
import { stageReveal } from '@/workspace/revealBus'
import { pageRoute } from '@/workspace/routes'
import { useTabs } from '@/workspace/tabs/TabsProvider'
import { useLinkedRow } from './linkedRow'

/** The event that a link names, and whether the link still holds. */
export const useCalendarLink = (link: CalendarLink | null | undefined) =>
  useLinkedRow(events, link?.pageId, link?.eventId)

/** Puts the event that stands for a row on a calendar page, filed where new events go there. Answers its id. */
export async function putOnCalendar(pageId: string, event: CalendarEvent): Promise<string> {
  const { calendarId } = readCalendarSettings(pageId).defaults
  const filed = { ...event, calendarId: calendarId ?? event.calendarId }
  const stored = await events.page(pageId).create.mutateAsync(filed)
  return stored.id || event.id
}

/** Shows a linked event on its calendar, in a new tab. */
export function useOpenCalendar(): (link: CalendarLink) => void {
  const { openPath } = useTabs()
  return ({ pageId, eventId }) => {
    if (eventId) stageReveal(pageId, eventId)
    openPath(pageRoute(pageId), { newTab: true })
  }
}
