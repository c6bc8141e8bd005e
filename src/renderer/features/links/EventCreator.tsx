import { CircleAlert } from 'lucide-react'
import { useEffect, useEffectEvent } from 'react'
import type { CalendarEvent } from '@/features/calendar/model'
import { createCalendarEvent } from './calendarLink'
import { startEventCreation, clearEventError, useEventCreation } from './eventCreation'

interface EventCreatorProps {
  /** The row or block that the event is for. */
  ownerId: string
  /** Returns the event to create. */
  buildEvent: () => CalendarEvent | Promise<CalendarEvent>
  /** The calendar page. */
  pageId: string
  /** Called with the id of the created event, even if this component has unmounted by then. */
  onDone: (eventId: string) => void
}

/** Creates an event when it mounts, and shows whether that is still running or has failed. */
export function EventCreator({ ownerId, buildEvent, pageId, onDone }: EventCreatorProps) {
  const creation = useEventCreation(ownerId)
  const done = useEffectEvent(onDone)
  const begin = useEffectEvent(() => {
    clearEventError(ownerId)
    startEventCreation(ownerId, async () => done(await createCalendarEvent(pageId, await buildEvent())))
  })
  useEffect(() => begin(), [])
  return <EventProgress error={creation?.error} />
}

export function EventProgress({ error }: { error: string | null | undefined }) {
  if (!error) return <p className="text-small text-muted-foreground">Adding to the calendar…</p>
  return (
    <p role="alert" className="flex gap-1.5 text-small text-danger-text">
      <CircleAlert className="mt-0.5 size-3.5 shrink-0" />
      {error}
    </p>
  )
}
