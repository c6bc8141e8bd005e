/*
 * Splits the events into all-day bars and timed columns and shows both in one scroll container,
 * with the day names and the bars in a sticky header. A press in a column goes to `useGridDrag`,
 * whose draft becomes a temporary event that only the affected columns receive. On release, a new
 * event goes to `tools.onCreate` and changed times go to `onTimes`. The drag finds its day through
 * the `data-column` of the columns, and the blocks read the header's height from `--head`.
 */
import { useLayoutEffect, useRef, type CSSProperties } from 'react'
import { useSmoothWheel } from '@/components/ui/useSmoothWheel'
import { cx } from '@/lib/cx'
import { dayOf, formatDate } from '@/lib/dates'
import { finishClick } from '@/lib/input/secondClick'
import { useZoneOffset } from '@/lib/minuteNow'
import { formatTime } from '@/lib/time'
import { useToday } from '@/lib/useToday'
import type { EventTools } from '../eventTools'
import { packBars, touchesDay } from '../layout'
import { emptyEvent, minutesOf, type CalendarEvent } from '../model'
import { hourHeight as heightOf, type CalendarSettings } from '../settings'
import { AllDayBand, bandHeight } from './AllDayBand'
import { DayColumn } from './DayColumn'
import { startAt, type Times } from './drag'
import { useGridDrag, type Draft } from './useGridDrag'
import { useGridScroll } from './useGridScroll'

/**
 * The width of the hour labels in px. `w-15` in `AllDayBand` and `scroll-ml-15` in `EventBlock`
 * repeat it, so they must change together.
 */
const GUTTER = 60
/**
 * The height of the row of day names in px, the same as `h-11.5` below. With two rows of all-day
 * events, `--head` is 46 + 52 = 98 px.
 */
const DAY_NAMES = 46
/**
 * In px. Seven days need at least 60 + 7 * 84 = 648 px; in less room, the grid scrolls sideways.
 */
const MIN_COLUMN = 84
const HOURS = Array.from({ length: 24 }, (_, hour) => hour)

/** "GMT +5:30" */
function zoneLabel(offset: number): string {
  // The sign is taken off before the division, since `Math.floor` rounds negative numbers away
  // from zero: -210 would give -4 hours, not 3 hours and 30 minutes.
  const [hours, minutes] = [Math.floor(Math.abs(offset) / 60), Math.abs(offset) % 60]
  // Full hours have no minutes: 60 gives "GMT +1", and 0 gives "GMT +0".
  return `GMT ${offset < 0 ? '−' : '+'}${hours}${minutes ? `:${String(minutes).padStart(2, '0')}` : ''}`
}

/** The id of a new event while the user drags to create it. */
const DRAFT_ID = '__draft__'

/**
 * Puts the draft's times on the event. A moved or resized event keeps its id, by which the columns
 * find and leave out the list's copy. A new one gets the default calendar, which decides its
 * color.
 */
function draggedEvent({ grip, start, end }: Draft, calendarId: string | null): CalendarEvent {
  const event = grip.kind === 'create' ? { ...emptyEvent({ calendarId }), id: DRAFT_ID } : grip.event
  return { ...event, start, end }
}

interface TimeGridProps {
  days: readonly string[]
  /** Timed and all-day events together. */
  events: readonly CalendarEvent[]
  settings: CalendarSettings
  tools: EventTools
  selectedId: string | null
  /** The key under which the tab stores the scroll position. */
  scrollKey: string
  /**
   * `times` has both ends after a move, but only the dragged edge after a resize.
   */
  onTimes: (id: string, times: Partial<Times>, label: string) => void
}

/** One day or a week, hour by hour. */
export function TimeGrid(props: TimeGridProps) {
  const { days, events, settings, tools, selectedId, scrollKey, onTimes } = props
  const { dayStart, dayEnd, defaults, showNowLine } = settings
  const hourHeight = heightOf(settings.density)
  const today = useToday()
  const offset = useZoneOffset()
  const scroller = useRef<HTMLDivElement>(null)
  const head = useRef<HTMLDivElement>(null)
  useSmoothWheel(scroller)
  useGridScroll(scroller, { head, name: scrollKey, hourHeight, dayStart })
  const first = days[0]
  // The share of the days that lie before today: 3/7 if today is the fourth day of a week. If
  // today is not among the days, `indexOf` gives -1 and the grid starts at the first day.
  const start = Math.max(0, days.indexOf(today)) / days.length
  // A narrow window cannot show a whole week, so the grid scrolls to today.
  useLayoutEffect(() => {
    const box = scroller.current
    // The gutter is sticky and stays in view, so only the width of the days counts. At 648 px, 3/7
    // of 588 px is 252 px, which puts today right next to the gutter.
    box?.scrollTo({ left: start * (box.scrollWidth - GUTTER) })
  }, [first, start])

  const { draft, startDrag } = useGridDrag({
    scroller,
    hourHeight,
    events,
    // `times` is null after a click. For an event, nothing is left to do then, since the press has
    // already selected it.
    onDrop({ grip, from }, times) {
      if (grip.kind === 'create') {
        // A drag sets both ends. A click sets only the start, rounded to a quarter of an hour:
        // 9:08 becomes 9:15, and 23:59 becomes 23:45.
        tools.onCreate(
          times
            ? { day: dayOf(times.start), startMin: minutesOf(times.start), endMin: minutesOf(times.end) }
            : { day: from.day, startMin: startAt(from.minute) },
        )
        if (!times) finishClick()
      } else if (times) {
        const { start, end } = times
        // A resize sends one edge, so that the end the user did not touch stays out of the change.
        if (grip.kind === 'move') onTimes(grip.event.id, { start, end }, 'move event')
        else onTimes(grip.event.id, grip.edge === 'start' ? { start } : { end }, 'resize event')
      }
    },
  })

  // Computed without the dragged event. Otherwise every column would render again at each step of the drag.
  const columns = days.map((day) => ({
    day,
    events: events.filter((event) => !event.allDay && touchesDay(event, day)),
  }))
  // `rows` also sets the height of the header, so one more row of all-day events moves the sticky
  // titles of the blocks down.
  const { bars, rows } = packBars(
    events.filter(({ allDay }) => allDay),
    days,
  )
  const dragged = draft && draggedEvent(draft, defaults.calendarId)
  // The second test covers the days where the list still has the event. Without it, an event
  // dragged from Monday to Wednesday would show on both days. Tuesday gets null.
  const isAffected = (column: (typeof columns)[number]) =>
    dragged !== null && (touchesDay(dragged, column.day) || column.events.some(({ id }) => id === dragged.id))

  // `eventsAtDrop` is set at the drop, so the cursor is normal again while the dropped event waits
  // for the list.
  const isMoving = draft?.grip.kind === 'move' && draft.eventsAtDrop === undefined
  const isSingle = days.length === 1
  // The minimum of 0 keeps the columns equally wide. With a plain `1fr`, a long title could widen
  // its column in one grid and not in the others.
  const dayColumns = `repeat(${days.length}, minmax(0, 1fr))`
  // For the day names and the hours. The all-day band has its own gutter and takes `dayColumns`
  // alone.
  const template = `${GUTTER}px ${dayColumns}`
  const working = { dayStart, dayEnd }
  return (
    <div
      ref={scroller}
      data-lenis-prevent
      className={cx(
        'isolate h-[clamp(34rem,calc(100dvh-11rem),72rem)] overflow-auto overscroll-contain rounded-card border border-border bg-card select-none',
        // Shows the cursor for dragging, whatever element is under the pointer.
        isMoving && '**:cursor-grabbing!',
      )}
    >
      <div
        style={
          {
            minWidth: GUTTER + days.length * MIN_COLUMN,
            '--head': `${DAY_NAMES + bandHeight(rows)}px`,
          } as CSSProperties
        }
      >
        <div
          ref={head}
          className="sticky top-0 z-10 bg-card shadow-[0_1px_var(--border)]"
          style={{ '--aside': '0px' } as CSSProperties}
        >
          <div className="grid shadow-[0_1px_var(--border)]" style={{ gridTemplateColumns: template }}>
            <div className="sticky left-0 z-1 grid h-11.5 place-items-center bg-card text-[10px] text-muted-foreground tabular-nums">
              {zoneLabel(offset)}
            </div>
            {days.map((day) => (
              <DayHeader
                key={day}
                day={day}
                isToday={day === today}
                isSingle={isSingle}
                onClick={() => tools.onOpenDay(day)}
              />
            ))}
          </div>
          {rows > 0 && <AllDayBand {...{ days, bars, rows, tools, selectedId }} template={dayColumns} />}
        </div>
        <div className="grid" style={{ gridTemplateColumns: template, height: 24 * hourHeight }}>
          <div className="sticky left-0 z-5 bg-card">
            {HOURS.slice(1).map((hour) => (
              <span
                key={hour}
                className="absolute right-2 -translate-y-1/2 text-tiny text-muted-foreground tabular-nums"
                style={{ top: hour * hourHeight }}
              >
                {formatTime(hour * 60, tools.hour12)}
              </span>
            ))}
          </div>
          {columns.map((column) => (
            <DayColumn
              key={column.day}
              day={column.day}
              events={column.events}
              dragged={isAffected(column) ? dragged : null}
              ghost={draft?.eventsAtDrop === undefined}
              hourHeight={hourHeight}
              working={working}
              tools={tools}
              selectedId={selectedId}
              hasNowLine={showNowLine && isSingle && column.day === today}
              onPress={startDrag}
            />
          ))}
        </div>
      </div>
    </div>
  )
}

interface DayHeaderProps {
  day: string
  isToday: boolean
  isSingle: boolean
  onClick: () => void
}

/**
 * A single day shows the number before the weekday, aligned to the left. In a week, the weekday
 * comes first and a filled circle marks today's number.
 */
function DayHeader({ day, isToday, isSingle, onClick }: DayHeaderProps) {
  const weekday = (
    <span className={cx('text-small', isToday ? 'text-primary-strong' : 'text-soft-foreground')}>
      {formatDate(day, 'EEE')}
    </span>
  )
  return (
    <button
      type="button"
      title={formatDate(day, 'EEEE, d MMMM yyyy')}
      aria-current={isToday ? 'date' : undefined}
      onClick={onClick}
      className={cx(
        'flex h-11.5 min-w-0 items-center gap-1.5 border-l border-border font-display focus-ring -outline-offset-2 transition-colors hover:bg-fill-2',
        isSingle ? 'px-3' : 'justify-center',
      )}
    >
      {isSingle ? (
        <>
          <span className={cx('text-dialog tabular-nums', isToday && 'text-primary-strong')}>
            {formatDate(day, 'd')}
          </span>
          {weekday}
        </>
      ) : (
        <>
          {weekday}
          <span
            className={cx(
              'grid size-7 place-items-center rounded-pill text-card tabular-nums',
              isToday && 'bg-primary text-primary-foreground',
            )}
          >
            {formatDate(day, 'd')}
          </span>
        </>
      )}
    </button>
  )
}
