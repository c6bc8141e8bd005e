/*
 * Draws one day as layers in a box: hour lines, shading for the off hours, event blocks and, on
 * request, the current time. The list's copy of a dragged event gives way to the live one, then
 * `daySlice` cuts each event to this day and `packDay` places the results next to each other. A
 * press on free space starts a `create` grip. A press on a block stops there, so it reaches
 * `onPress` only with the block's own grip.
 */
import type { PointerEvent } from 'react'
import { cx } from '@/lib/cx'
import { DAY_MINUTES } from '@/lib/time'
import type { EventTools } from '../eventTools'
import { packDay, touchesDay } from '../layout'
import { daySlice, type CalendarEvent } from '../model'
import type { CalendarSettings } from '../settings'
import type { Grip } from './drag'
import { EventBlock } from './EventBlock'
import { NowLine } from './NowLine'

interface DayColumnProps {
  day: string
  /** The timed events that touch the day. */
  events: readonly CalendarEvent[]
  /** The event that is being dragged, if it is or was on this day. */
  dragged: CalendarEvent | null
  /**
   * Whether the pointer still holds the dragged event. After the drop, the event stays in `dragged` until the list has
   * its new times.
   */
  ghost: boolean
  hourHeight: number
  working: Pick<CalendarSettings, 'dayStart' | 'dayEnd'>
  tools: EventTools
  selectedId: string | null
  hasNowLine: boolean
  onPress: (press: PointerEvent, grip: Grip, day: string) => void
}

/** One day of the time grid, from midnight to midnight. */
export function DayColumn(props: DayColumnProps) {
  const { day, events, dragged, ghost, hourHeight, working, tools, selectedId, hasNowLine, onPress } = props
  // The list still has the old times of the dragged event, and both copies share one id, which is
  // also the source of the key.
  const others = dragged ? events.filter(({ id }) => id !== dragged.id) : events
  // A column that the event has left gets `dragged` too, but does not add it back. The object goes
  // in as it is, since `ghost` below compares by identity.
  const visible = dragged && touchesDay(dragged, day) ? [...others, dragged] : others
  // Paints 1 px at the top of a tile that repeats every hour. At 48 px an hour, the offsets put
  // the hour lines at 47 to 48 px and the fainter half-hour lines at 23 to 24 px.
  const line = (color: string) => `linear-gradient(${color} 1px, transparent 1px)`
  // In minutes from midnight. An empty range, such as the first one when `dayStart` is 0, draws
  // nothing.
  const offHours = [
    [0, working.dayStart],
    [working.dayEnd, DAY_MINUTES],
  ] as const
  return (
    <div
      data-column={day}
      onPointerDown={(press) => tools.canCreate && onPress(press, { kind: 'create' }, day)}
      onDoubleClick={({ target, currentTarget }) => {
        // Where events can be created, a press already has that meaning. The comparison ignores
        // double clicks on an event.
        if (!tools.canCreate && target === currentTarget) tools.onOpenDay(day)
      }}
      className={cx('relative border-l border-border', tools.canCreate && 'cursor-cell')}
      style={{
        backgroundImage: `${line('var(--border)')}, ${line('color-mix(in srgb, var(--border) 45%, transparent)')}`,
        backgroundSize: `100% ${hourHeight}px`,
        backgroundPosition: `0 -1px, 0 ${hourHeight / 2 - 1}px`,
      }}
    >
      {offHours.map(
        ([from, to]) =>
          to > from && (
            <div
              key={from}
              className="pointer-events-none absolute inset-x-0 bg-background/45"
              style={{ top: (from / 60) * hourHeight, height: ((to - from) / 60) * hourHeight }}
            />
          ),
      )}
      {packDay(visible.map((event) => ({ event, ...daySlice(event, day) }))).map(({ event, ...place }) => (
        <EventBlock
          key={tools.keyOf(event.id)}
          event={event}
          place={place}
          hourHeight={hourHeight}
          tools={tools}
          selected={event.id === selectedId}
          cut={place.from < working.dayStart && place.to > working.dayStart}
          ghost={ghost && event === dragged}
          onPress={(press, grip) => onPress(press, grip, day)}
        />
      ))}
      {hasNowLine && <NowLine hourHeight={hourHeight} />}
    </div>
  )
}
