/*
 * Draws one event as a button on a single line, either filled with the colour of its calendar or
 * with a dot in that colour and the start time. Behaviour such as selecting and opening comes from
 * the shared tools, so the chip keeps no state. The caller decides about the fill and says whether
 * the event goes on beyond the piece being drawn.
 */
import type { CSSProperties } from 'react'
import { pillFill } from '@/components/ui/Pill'
import { cx } from '@/lib/cx'
import { formatTime } from '@/lib/time'
import { useEventButton, type EventTools } from './eventTools'
import { minutesOf, titleOf, type CalendarEvent } from './model'
import { calendarMeta } from './settings'

interface EventChipProps {
  event: CalendarEvent
  tools: EventTools
  selected: boolean
  /**
   * Fills the chip with the colour of the calendar, for all-day events and those of several days. Others have a
   * coloured dot and the time.
   */
  filled?: boolean | undefined
  /**
   * The two flags square off the corners on their side and extend the tooltip. The arrows need a
   * filled chip as well.
   */
  continuesBefore?: boolean | undefined
  continuesAfter?: boolean | undefined
  className?: string | undefined
  style?: CSSProperties | undefined
}

/**
 * A plain title if the whole event is shown. With both flags set, Trip gives "Trip — continues on
 * either side".
 */
function tipOf(title: string, before: boolean, after: boolean): string {
  if (!before && !after) return title
  const where = before && after ? 'continues on either side' : before ? 'started earlier' : 'continues after'
  return `${title} — ${where}`
}

/** An event on one line. */
export function EventChip({
  event,
  tools,
  selected,
  filled = false,
  continuesBefore = false,
  continuesAfter = false,
  className,
  style,
}: EventChipProps) {
  // Serves as the background of a filled chip and as the colour of the dot otherwise.
  const fill = pillFill(calendarMeta(tools.calendars, event.calendarId).color)
  // The button props are spread first, so title, class and style set here take precedence. In the
  // style, background comes after the caller's values and replaces theirs even when it is
  // undefined.
  return (
    <button
      {...useEventButton(event, tools)}
      title={tipOf(titleOf(event), continuesBefore, continuesAfter)}
      className={cx(
        'flex h-4.5 w-full min-w-0 items-center gap-1.5 overflow-hidden rounded-check px-1.5 text-left text-tiny focus-ring -outline-offset-1 select-none',
        // On a phone, a day of the month has room for only a few letters.
        'in-data-month:max-md:gap-1 in-data-month:max-md:px-0.5',
        filled
          ? 'font-medium text-(--pill-foreground) inset-ring inset-ring-(--pill-edge)'
          : 'hover:bg-fill-2',
        selected && (filled ? 'font-semibold brightness-95' : 'bg-fill-2 font-semibold'),
        continuesBefore && 'rounded-l-none',
        continuesAfter && 'rounded-r-none',
        className,
      )}
      style={{ ...style, background: filled ? fill : undefined }}
    >
      {!filled && (
        <span
          className="size-2 shrink-0 rounded-pill inset-ring inset-ring-(--pill-edge)"
          style={{ background: fill }}
        />
      )}
      {filled && continuesBefore && <span aria-hidden>‹</span>}
      {!filled && !event.allDay && (
        <span className="shrink-0 text-muted-foreground tabular-nums in-data-month:max-md:hidden">
          {formatTime(minutesOf(event.start), tools.hour12)}
        </span>
      )}
      <span
        className={cx(
          'min-w-0 truncate in-data-month:max-md:text-clip',
          !event.title.trim() && 'italic opacity-70',
        )}
      >
        {titleOf(event)}
      </span>
      {filled && continuesAfter && (
        <span aria-hidden className="ml-auto">
          ›
        </span>
      )}
    </button>
  )
}
