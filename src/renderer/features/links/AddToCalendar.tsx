/*
 * Offers one of two buttons, depending on whether the note is linked to a calendar event. Without
 * a link, the button opens a popover that creates the event and hands the new link to the parent
 * through `onLinked`. Once the parent passes the note back with that link, the button leads to the
 * event instead.
 */
import { Calendar, CalendarPlus } from 'lucide-react'
import { useState } from 'react'
import { Popover, PopoverContent, PopoverTrigger } from '@/components/ui/layers/Popover'
import type { CalendarEvent } from '@/features/calendar/model'
import { isBlankNote, type Note } from '@/features/notes/model'
import { cx } from '@/lib/cx'
import { asDateOnly, formatDate, todayISO } from '@/lib/dates'
import type { CalendarLink } from '@/workspace/records/types'
import { CalendarForNote } from './CalendarForNote'
import { useCalendarLink } from './calendarLink'

interface AddToCalendarProps {
  note: Note
  locked?: boolean | undefined
  onLinked: (link: CalendarLink) => void
  onOpen: () => void
}

const buttonStyles =
  'grid size-8 shrink-0 place-items-center rounded-control text-muted-foreground focus-ring transition-colors hover:bg-fill-2 hover:text-foreground data-[state=open]:bg-fill-3 aria-disabled:opacity-50 [&_svg]:size-4'

function tooltipOf(event: CalendarEvent | undefined) {
  // There is no usable day while the event is undefined or if its start isn't a date, and the
  // tooltip then names none.
  const day = asDateOnly(event?.start)
  if (!day) return 'This note is on a calendar — open it there'
  // The year appears only if it isn't the current one: during 2026, 2026-03-11 gives “11 March”
  // and 2025-12-29 gives “29 December 2025”.
  return `On the calendar on ${formatDate(day, day.slice(0, 4) === todayISO().slice(0, 4) ? 'd MMMM' : 'd MMMM yyyy')}`
}

/**
 * The button in the note editor that adds the note to a calendar. Once the note is on one, it opens the event there.
 */
export function AddToCalendar({ note, locked = false, onLinked, onOpen }: AddToCalendarProps) {
  const { state, row: event } = useCalendarLink(note.calendar)
  const [open, setOpen] = useState(false)

  const isBlank = isBlankNote(note)
  // Passed on as aria-disabled, which leaves the buttons focusable but doesn't block clicks. That
  // is why the click handler is removed below and the popover also checks this value.
  const isDisabled = locked || isBlank
  // A link to a deleted event counts as none, so the note can be added again. Any other state
  // keeps the link button.
  if (note.calendar && state !== 'deleted') {
    return (
      <button
        type="button"
        aria-label="Open in calendar"
        title={tooltipOf(event)}
        aria-disabled={isDisabled || undefined}
        onClick={isDisabled ? undefined : onOpen}
        className={cx(buttonStyles, 'text-primary-strong hover:text-primary-strong')}
      >
        <Calendar />
      </button>
    )
  }
  return (
    <Popover open={open && !isDisabled} onOpenChange={setOpen}>
      <PopoverTrigger
        aria-label="Add to calendar"
        title={
          isBlank
            ? 'Write something in this note before adding it to a calendar'
            : 'Put this note on a calendar as an all-day event'
        }
        aria-disabled={isDisabled || undefined}
        className={buttonStyles}
      >
        <CalendarPlus />
      </PopoverTrigger>
      <PopoverContent align="end" className="w-72 p-3">
        <CalendarForNote
          note={note}
          onLinked={(link) => {
            onLinked(link)
            // The open state outlives the switch to the other button. Left true, it would make the
            // popover reappear if the event were deleted later.
            setOpen(false)
          }}
        />
      </PopoverContent>
    </Popover>
  )
}
