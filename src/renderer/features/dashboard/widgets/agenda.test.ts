/*
 * Checks which rows `agendaOf` lists, how it marks them and how many it counts as upcoming. Events
 * are written as short texts that serve as their titles too, and the `agenda` helper turns the
 * resulting rows back into texts, so that a whole list can be compared at once.
 */
import { expect, test } from 'vitest'
import { emptyEvent, type CalendarEvent, type CalendarView } from '@/features/calendar/model'
import { agendaOf, isEvent } from './agenda'

/** A Thursday. */
const today = '2026-03-12'

/** Creates an event from a text such as "9-10", "03-10 9-10" or "all day", which is also its title. */
function event(text: string, calendarId = 'work'): CalendarEvent {
  // Both groups are optional, so the pattern matches every text. “03-10 9-10” gives the day 03-10
  // and the minutes 540 to 600, while “all day” leaves `from` undefined and falls on 03-12.
  const [, day = '03-12', from, to] = /^(?:(\d\d-\d\d) )?(?:(\d+)-(\d+))?/.exec(text) ?? []
  const title = text
  const allDay = from === undefined
  // Both are NaN for an all-day event, so they are left out of the call below.
  const times = { startMin: Number(from) * 60, endMin: Number(to) * 60 }
  return { ...emptyEvent({ day: `2026-${day}`, calendarId, allDay, ...(allDay ? {} : times) }), title }
}

function agenda(
  events: readonly CalendarEvent[],
  hour = 11,
  view: CalendarView = 'day',
  showWeekends = true,
) {
  // Hides the calendar “home”; events are in “work” unless a test says otherwise.
  const settings = { hidden: { home: true }, showWeekends }
  const { rows, upcoming } = agendaOf(events, settings, { view, today, minute: hour * 60, weekStartsOn: 1 })
  const texts = rows.map((row) => {
    // A heading is written as “# 03-10”, without the year.
    if (!isEvent(row)) return `# ${row.day.slice(5)}`
    return row.event.title + (row.past ? ' past' : '') + (row.now ? ' now' : '')
  })
  return { texts, upcoming }
}
const events = (...texts: string[]) => texts.map((text) => event(text))

test('a day begins with its all-day events, and past and current events are marked', () => {
  expect(agenda(events('10-12', '9-10', 'all day', '03-13 9-10'))).toEqual({
    texts: ['all day', '9-10 past', '10-12 now'],
    upcoming: 2,
  })
  // An event does not include the minute at which it ends.
  expect(agenda(events('10-11', '11-12')).texts).toEqual(['10-11 past', '11-12 now'])
})

test('past events at the top are left out, unless fewer than five rows would remain', () => {
  const day = events('8-9', '9-10', '10-11', '11-12', '12-13', '13-14', '14-15', '16-17')
  // At 15:00 the first seven events are past, since 14-15 ends at this very minute. Starting at
  // index 7 would leave one row, so the list starts at 8 − 5 = 3.
  expect(agenda(day, 15).texts).toEqual(['11-12 past', '12-13 past', '13-14 past', '14-15 past', '16-17'])
  expect(agenda(day, 9).texts).toHaveLength(7)
  // With no upcoming event the search for one gives −1, which is raised to 0, so the whole day is
  // listed.
  expect(agenda(day, 18)).toMatchObject({ upcoming: 0, texts: { length: 8 } })
})

test('a week is grouped by day, and begins with a heading even if earlier events of that day are left out', () => {
  // With headings these are eight rows, and the cut at 8 − 5 = 3 falls between the heading of
  // 03-10 and its event. The heading is therefore added again.
  const week = events('03-09 9-10', '03-10 9-10', '03-11 9-10', '03-13 9-10')
  expect(agenda(week, 11, 'week').texts).toEqual([
    '# 03-10',
    '03-10 9-10 past',
    '# 03-11',
    '03-11 9-10 past',
    '# 03-13',
    '03-13 9-10',
  ])
})

test('a week without weekends leaves out their events, but a month shows all days of its grid', () => {
  // 03-14 is a Saturday. With weeks that begin on Monday, the grid of March runs from 02-23 to
  // 04-05, so 04-06 is just outside.
  const around = events('02-23 9-10', '03-14 9-10', '04-05 9-10', '04-06 9-10')
  expect(agenda(around, 11, 'week', false)).toEqual({ texts: [], upcoming: 0 })
  expect(agenda(around, 11, 'month', false).texts).toEqual([
    '# 02-23',
    '02-23 9-10 past',
    '# 03-14',
    '03-14 9-10',
    '# 04-05',
    '04-05 9-10',
  ])
})

test('an event across midnight is listed on both days, but one that ends at midnight only on the first', () => {
  const late = { ...event('22-23'), start: `${today}T22:00`, end: '2026-03-13T02:00' }
  const { rows } = agendaOf(
    [late],
    { hidden: {}, showWeekends: true },
    { view: 'week', today, minute: 0, weekStartsOn: 1 },
  )
  // 22:00 is minute 1320, and the slice of the first day stops at 1440. The rest starts at 0 on
  // the next day.
  expect(rows.filter(isEvent).map(({ day, slice }) => [day, slice?.from, slice?.to])).toEqual([
    [today, 1320, 1440],
    ['2026-03-13', 0, 120],
  ])
  const end = '2026-03-13T00:00'
  expect(agenda([{ ...late, end }], 0, 'week').texts).toEqual(['# 03-12', '22-23'])
})

test('events of a hidden calendar are neither listed nor counted', () => {
  expect(agenda([event('9-10', 'home')])).toEqual({ texts: [], upcoming: 0 })
})
