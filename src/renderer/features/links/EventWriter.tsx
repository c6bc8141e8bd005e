import { CircleAlert } from 'lucide-react'
import { useEffect, useEffectEvent } from 'react'
import type { CalendarEvent } from '@/features/calendar/model'
import type { Note } from '@/features/notes/model'
import { putOnCalendar } from './calendarLink'
import { eventOfNote } from './eventOfNote'
import { beginEvent, forgetFailure, useEventWrite } from './eventWrites'

interface NewEventProps {
  /** The row that the event is for. */
  ownerId: string
  /** Makes the event that is to be written; what it has to wait for, it waits for. */
  make: () => CalendarEvent | Promise<CalendarEvent>
  /** The calendar page. */
  pageId: string
  /** Gets the id of the stored event, also when the writer is no longer on screen. */
  onDone: (eventId: string) => void
}

/** Writes one event when it is mounted, and says how it goes. */
export function NewEvent({ ownerId, make, pageId, onDone }: NewEventProps) {
  const write = useEventWrite(ownerId)
  const done = useEffectEvent(onDone)
  const begin = useEffectEvent(() => {
    forgetFailure(ownerId)
    beginEvent(ownerId, async () => done(await putOnCalendar(pageId, await make())))
  })
  useEffect(() => begin(), [])
  return <EventProgress error={write?.error} />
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

interface EventWriterProps {
  note: Pick<Note, 'id' | 'title' | 'date'>
  pageId: string
  onDone: (eventId: string) => void
}

/** Puts a note on a calendar as an all-day event. */
export const EventWriter = ({ note, ...props }: EventWriterProps) => (
  <NewEvent {...props} ownerId={note.id} make={() => eventOfNote(note)} />
)
