import { useState } from 'react'
import type { Note } from '@/features/notes/model'
import { asDateOnly, formatDayDate } from '@/lib/dates'
import type { CalendarLink } from '@/workspace/records/types'
import { EventWriter } from './EventWriter'
import { CALENDAR_KINDS } from './kinds'
import { TargetPicker } from './TargetPicker'

interface CalendarForNoteProps {
  note: Note
  onLinked: (link: CalendarLink) => void
}

/** Asks for the calendar that a note is to stand on, and puts it there. */
export function CalendarForNote({ note, onLinked }: CalendarForNoteProps) {
  const [pageId, setPageId] = useState<string | null>(null)
  if (pageId)
    return <EventWriter note={note} pageId={pageId} onDone={(eventId) => onLinked({ pageId, eventId })} />
  // A file may have brought any text as the date.
  const day = asDateOnly(note.date)
  return (
    <>
      <p className="mb-2.5 px-2 text-small text-muted-foreground">
        {day
          ? `An all-day event on ${formatDayDate(day)}.`
          : 'An all-day event today — this note has no date yet.'}
      </p>
      <TargetPicker kinds={CALENDAR_KINDS} onPick={(pick) => setPageId(pick.pageId)} />
    </>
  )
}
