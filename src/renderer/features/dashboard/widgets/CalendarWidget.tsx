/*
 * Shows the agenda of a calendar page for the day or the longer span that the view stands for.
 * `agendaOf` turns the events and settings into one flat list that mixes day headings with event
 * rows, and also counts what is still to come. `isEvent` then tells the two kinds apart, both for
 * the height and for the rendering of a row. The list is read-only, so nothing here changes an
 * event.
 */
import { Bell } from 'lucide-react'
import { accentColor } from '@/components/ui/fields/ColorSwatches'
import { events } from '@/features/calendar/data'
import { rangeTitle, titleOf, type CalendarView } from '@/features/calendar/model'
import { calendarMeta, useCalendarSettings, type CalendarEntry } from '@/features/calendar/settings'
import { iconColorOf } from '@/lib/colors'
import { counted } from '@/lib/counted'
import { cx } from '@/lib/cx'
import { formatWeekday } from '@/lib/dates'
import { useMinuteNow } from '@/lib/minuteNow'
import { useHour12, useWeekStartsOn } from '@/lib/settings/AppSettingsProvider'
import { formatTime } from '@/lib/time'
import { useToday } from '@/lib/useToday'
import { useRows } from '@/workspace/records/hooks'
import { WidgetCard } from '../card/WidgetCard'
import { rowHeight, WidgetList } from '../card/WidgetList'
import { WidgetNote } from '../card/WidgetNote'
import type { WidgetProps } from '../card/widgetProps'
import { WidgetRow } from '../card/WidgetRow'
import { agendaOf, isEvent, type AgendaEvent } from './agenda'

/**
 * Height of a day heading. Event rows get theirs from `rowHeight`, which also depends on whether
 * the card is narrow.
 */
const HEADING_HEIGHT = 32

export function CalendarWidget(props: WidgetProps) {
  const { page } = props
  // The cast is not checked at run time, so the view ids offered for this widget have to be valid
  // `CalendarView` values. The id also ends up in the empty note, as in “this week”.
  const view = props.view.id as CalendarView
  const query = useRows(events, page.id)
  const { settings } = useCalendarSettings(page.id)
  const today = useToday()
  const minute = useMinuteNow()
  const weekStartsOn = useWeekStartsOn()
  // `today` and `minute` come from hooks, so the agenda is worked out again when either changes
  // and the component renders. An empty agenda gets no summary because the note already says so.
  // With rows but an `upcoming` of 0, the summary reads “nothing left”.
  const { rows, upcoming } = agendaOf(query.data ?? [], settings, { view, today, minute, weekStartsOn })
  // The day view names just the weekday. The other views show their span, which depends on the day
  // the week starts on.
  const range = view === 'day' ? formatWeekday(today) : rangeTitle(view, today, { weekStartsOn })

  return (
    <WidgetCard
      {...props}
      rows={query}
      summary={rows.length === 0 ? null : upcoming > 0 ? `${upcoming} to come` : 'nothing left'}
      toolbar={() => (
        <p title={range} className="truncate text-muted-foreground">
          {range}
        </p>
      )}
    >
      {rows.length === 0 ? (
        <WidgetNote>{`Nothing scheduled ${view === 'day' ? 'today' : `this ${view}`}.`}</WidgetNote>
      ) : (
        <WidgetList
          readOnly
          items={rows}
          heightOf={(row, narrow) => (isEvent(row) ? rowHeight(row, narrow) : HEADING_HEIGHT)}
        >
          {(row) =>
            isEvent(row) ? (
              <EventRow {...row} calendar={calendarMeta(settings.calendars, row.event.calendarId)} />
            ) : (
              <h3
                className={cx(
                  'flex h-full items-center border-t border-border bg-fill-1 px-3 text-label font-medium',
                  row.day !== today && 'text-muted-foreground',
                )}
              >
                {row.day === today ? 'Today' : formatWeekday(row.day)}
              </h3>
            )
          }
        </WidgetList>
      )}
    </WidgetCard>
  )
}

/**
 * The times come from `slice` and not from the event itself. A row without a slice is labelled
 * “All day”. `past` fades the time and the title, while `now` opens the row's highlight, makes the
 * title bolder and adds the badge.
 */
function EventRow({ event, slice, past, now, calendar }: AgendaEvent & { calendar: CalendarEntry }) {
  const hour12 = useHour12()
  const title = titleOf(event)
  // False if there are no reminders, which leaves out the bell. Otherwise the text serves as both
  // its label and its tooltip, as the icon alone does not give the number.
  const reminders = event.reminders.length > 0 && counted(event.reminders.length, 'reminder')
  const faded = past && 'text-muted-foreground'
  return (
    <WidgetRow open={now}>
      <span
        aria-hidden
        className="size-2 shrink-0 rounded-pill"
        style={{ background: accentColor(iconColorOf(calendar.color)) }}
      />
      <div className="flex min-w-0 flex-1 items-center gap-3 group-data-narrow/card:flex-col-reverse group-data-narrow/card:items-start group-data-narrow/card:gap-0">
        <span
          className={cx(
            'shrink-0 font-display text-row whitespace-nowrap tabular-nums',
            hour12 ? 'w-32' : 'w-22',
            faded,
          )}
        >
          {slice ? `${formatTime(slice.from, hour12)}–${formatTime(slice.to, hour12)}` : 'All day'}
        </span>
        <span
          title={`${title} — ${calendar.label}`}
          className={cx('line-clamp-2 max-w-full min-w-0 flex-1 leading-4', now && 'font-medium', faded)}
        >
          {title}
        </span>
      </div>
      {reminders && (
        <span role="img" aria-label={reminders} title={reminders}>
          <Bell className="size-3.5 text-muted-foreground" />
        </span>
      )}
      {now && (
        <span className="shrink-0 rounded-pill bg-soft-primary px-2 py-0.5 text-label font-medium text-primary-strong">
          Now
        </span>
      )}
    </WidgetRow>
  )
}
