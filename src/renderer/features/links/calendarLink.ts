import { events } from '@/features/calendar/data'
import type { CalendarLink } from '@/workspace/records/types'
import { stageReveal } from '@/workspace/revealBus'
import { pageRoute } from '@/workspace/routes'
import { useTabs } from '@/workspace/tabs/TabsProvider'
import { useLinkedRow } from './linkedRow'

/** The event that a link names, and whether the link still holds. */
export const useCalendarLink = (link: CalendarLink | null | undefined) =>
  useLinkedRow(events, link?.pageId, link?.eventId)

/** Shows a linked event on its calendar, in a new tab. */
export function useOpenCalendar(): (link: CalendarLink) => void {
  const { openPath } = useTabs()
  return ({ pageId, eventId }) => {
    if (eventId) stageReveal(pageId, eventId)
    openPath(pageRoute(pageId), { newTab: true })
  }
}
