import { useState } from 'react'
import type { Note } from '@/features/notes/model'
import { asDateOnly, formatDayDate } from '@/lib/dates'
import type { CalendarLink } from '@/workspace/records/types'
import { EventCreator } from './EventCreator'
import { eventOfNote } from './eventOfNote'
import { CALENDAR_KINDS } from './kinds'
import { TargetPicker } from './TargetPicker'

interface CalendarForNoteProps {
  note: Note
  onLinked: (link: CalendarLink) => void
}

/** Lets the user choose a calendar page, and then adds the note to it. */
export function CalendarForNote({ note, onLinked }: CalendarForNoteProps) {
  const [pageId, setPageId] = useState<string | null>(null)
  if (pageId)
    return (
      <EventCreator
        ownerId={note.id}
        buildEvent={() => eventOfNote(note)}
        pageId={pageId}
        onDone={(eventId) => onLinked({ pageId, eventId })}
      />
    )
  // An imported note may have any text as its date.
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
