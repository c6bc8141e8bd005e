import { useEffect, useState } from 'react'
import { events, useEvents } from '@/features/calendar/data'
import type { CalendarEvent } from '@/features/calendar/model'
import { queryClient } from '@/lib/queryClient'
import { useRowIds } from '@/workspace/records/hooks'
import type { CalendarLink } from '@/workspace/records/types'
import { stageReveal } from '@/workspace/revealBus'
import { pageRoute } from '@/workspace/routes'
import { useTabs } from '@/workspace/tabs/TabsProvider'

type CalendarLinkState = 'unknown' | 'live' | 'gone'

type Link = CalendarLink | null | undefined

const starting = new Map<string, Promise<boolean>>()

/** Reads a calendar's events anew; many links that ask at once share one read. Answers whether it succeeded. */
function readAnew(pageId: string): Promise<boolean> {
  const shared = starting.get(pageId)
  if (shared) return shared
  const { queryKey } = events.listQuery(pageId)
  const reading = Promise.resolve()
    .then(() => {
      starting.delete(pageId)
      return queryClient.refetchQueries({ queryKey, exact: true }, { throwOnError: true })
    })
    .then(
      () => true,
      () => false,
    )
  starting.set(pageId, reading)
  return reading
}

/** The event that a link names, and whether the link still holds. */
export function useLinkedEvent(link: Link): { state: CalendarLinkState; event: CalendarEvent | undefined } {
  const pageId = link?.pageId ?? ''
  const eventId = link?.eventId ?? ''
  const { data } = useEvents(link?.pageId)
  const ids = useRowIds(events, pageId)
  const event = link ? data?.find(({ id }) => id === ids.current(eventId)) : undefined
  const missing = Boolean(link && data && !event)

  // The list may be older than the link. Only one that was asked for afterwards can say that the event is gone.
  const [checked, setChecked] = useState<string | null>(null)
  useEffect(() => {
    if (!missing) return
    let current = true
    void readAnew(pageId).then((succeeded) => {
      if (current && succeeded) setChecked(eventId)
    })
    return () => {
      current = false
    }
  }, [missing, pageId, eventId])

  if (event) return { state: 'live', event }
  return { state: missing && checked === eventId ? 'gone' : 'unknown', event: undefined }
}

export const useCalendarLink = (link: Link): CalendarLinkState => useLinkedEvent(link).state

/** Shows a linked event on its calendar, in a new tab. */
export function useOpenCalendar(): (link: CalendarLink) => void {
  const { openPath } = useTabs()
  return ({ pageId, eventId }) => {
    if (eventId) stageReveal(pageId, eventId)
    openPath(pageRoute(pageId), { newTab: true })
  }
}
