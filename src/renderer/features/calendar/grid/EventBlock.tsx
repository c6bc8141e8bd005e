import type { PointerEvent } from 'react'
import { pillFill } from '@/components/ui/Pill'
import { cx } from '@/lib/cx'
import { formatTime } from '@/lib/time'
import { useEventButton, type EventTools } from '../eventTools'
import type { Packed } from '../layout'
import { minutesOf, titleOf, type CalendarEvent, type DaySlice } from '../model'
import { calendarMeta } from '../settings'
import type { Grip } from './drag'

/** Blocks lower than this, in px, have no room for resize handles. */
const TIGHT = 20
const MIN_HEIGHT = 14
/**
 * Blocks taller than this keep their title in view while the grid scrolls. Shorter ones do not, since that makes
 * painting slower.
 */
const LONG = 100
/** The height of one line of the title. */
const LINE = 16

interface EventBlockProps {
  event: CalendarEvent
  place: Packed<DaySlice>
  /** In px. */
  hourHeight: number
  tools: EventTools
  selected: boolean
  /** Whether the upper edge of the grid cuts the block at the first scroll position. */
  cut: boolean
  /** Whether the block is being dragged. */
  ghost: boolean
  onPress: (press: PointerEvent, grip: Grip) => void
}

/** One event, or its part in one day, on the time grid. */
export function EventBlock(props: EventBlockProps) {
  const { event, place, hourHeight, tools, selected, cut, ghost, onPress } = props
  const { from, to, col, cols, span, continuesBefore, continuesAfter } = place
  const height = Math.max(((to - from) / 60) * hourHeight, MIN_HEIGHT)
  const tight = height < TIGHT
  const hasRing = selected || ghost
  const shares = span < cols
  const lines = Math.floor((height - 3) / LINE)
  const times = [event.start, event.end].map((moment) => formatTime(minutesOf(moment), tools.hour12))
  const startPress = (press: PointerEvent, grip: Grip) => {
    press.stopPropagation()
    // A touch may be the start of a scroll.
    if (press.pointerType === 'touch') return
    tools.onSelect(event)
    if (tools.canMove) onPress(press, grip)
  }
  const resize = (edge: 'start' | 'end') => (
    <span
      data-edge={edge}
      onPointerDown={(press) => startPress(press, { kind: 'resize', event, edge })}
      className={cx('absolute inset-x-0 h-1.5 cursor-ns-resize', edge === 'start' ? 'top-0' : 'bottom-0')}
    />
  )
  return (
    <button
      {...useEventButton(event, tools)}
      aria-hidden={ghost || undefined}
      tabIndex={ghost ? -1 : undefined}
      onPointerDown={(press) => startPress(press, { kind: 'move', event })}
      className={cx(
        // The header and the hours of the grid cover what scrolls below them.
        'absolute flex scroll-mt-[calc(var(--head)+4px)] scroll-mb-1 scroll-ml-15 flex-col overflow-clip rounded-menu text-left text-(--pill-foreground) inset-ring focus-ring inset-ring-(--pill-edge) select-none',
        'before:absolute before:inset-y-0.75 before:left-0.75 before:w-[2.5px] before:rounded-pill before:bg-(--pill-foreground) before:opacity-28',
        tight ? 'justify-center' : 'pt-0.5',
        continuesBefore && 'rounded-t-none',
        continuesAfter && 'rounded-b-none',
        // The smaller padding makes up for the smaller width, so that the text does not wrap differently when the event
        // is selected.
        hasRing && 'z-1 ring-2 ring-primary ring-offset-1 ring-offset-card',
        shares ? cx('pl-1.75', !hasRing && 'pr-0.5') : cx('pl-2.25', hasRing ? 'pr-1' : 'pr-1.5'),
        ghost ? 'pointer-events-none z-2 opacity-70' : 'hover:z-1',
        !ghost && tools.canMove && 'cursor-grab active:cursor-grabbing',
      )}
      style={{
        top: (from / 60) * hourHeight,
        height,
        left: `calc(${(col / cols) * 100}% + 1px)`,
        // Leaves room for the ring, which the edge of the grid would cut off on the last day.
        width: `calc(${(span / cols) * 100}% - ${hasRing ? 4 : 2}px)`,
        background: pillFill(calendarMeta(tools.calendars, event.calendarId).color),
      }}
    >
      {/*
       * The title takes as many lines as it needs. If no line is left for the times, they wrap into a second column
       * that is not visible.
       */}
      <span
        className={cx(
          '@container flex w-full flex-col flex-wrap content-start overflow-clip',
          (cut || height > LONG) && 'sticky top-[calc(var(--head)+2px)]',
        )}
        style={{ maxHeight: Math.max(height - 3, LINE) }}
      >
        <span className={cx('w-full', lines > 1 && '@min-[1rem]:@max-[3rem]:word-fade')}>
          <span
            className={cx(
              lines > 1 ? 'line-clamp-1' : 'block truncate',
              'text-label font-medium @max-[3rem]:text-tiny/4',
              // In a narrow block, long words are cut off, not broken: their beginnings are easier to read. Only a
              // block with room for a single letter breaks them.
              '@min-[1rem]:@max-[3rem]:wrap-normal',
              !event.title.trim() && 'italic opacity-70',
            )}
            style={{ WebkitLineClamp: lines }}
          >
            {titleOf(event)}
          </span>
        </span>
        <span className="w-full truncate text-tiny font-normal opacity-75 @max-[2rem]:hidden">
          {times.join(' – ')}
          {event.location && ` · ${event.location}`}
        </span>
      </span>
      {!tight && !ghost && tools.canMove && (
        <>
          {resize('start')}
          {resize('end')}
        </>
      )}
    </button>
  )
}
