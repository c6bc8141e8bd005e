/*
 * Checks the date, sorting, planning and search helpers of the trips model, and the next trip in
 * the summary's totals. Dates are day offsets from one fixed `today`, which is passed to the
 * functions that compare with the current day, so the results do not depend on the clock.
 */
import { expect, test } from 'vitest'
import { addDays } from '@/lib/dates'
import {
  withStartDate,
  withEndDate,
  emptyTrip,
  matchesQuery,
  planOf,
  sortTrips,
  tripDays,
  whenText,
} from './model'
import { totalsOf } from './Summary'

const today = '2026-03-10'
/**
 * With one argument the end date stays null: `on(7)` starts on 2026-03-17 and has no last day.
 */
const on = (from: number | null, to: number | null = null) => ({
  startDate: from === null ? null : addDays(today, from),
  endDate: to === null ? null : addDays(today, to),
})

// Days are counted up to 13 and weeks from 14; 59 / 7 is about 8.4 and rounds to 8. From 60 days
// after the end, the month of the start is shown: 80 days back is in December, although that trip
// ended in January.
test.each([
  [null, null, null],
  [2, 4, 'In 2 days'],
  [1, 4, 'Tomorrow'],
  [0, 3, 'Day 1 of 4'],
  [-2, 1, 'Day 3 of 4'],
  [0, null, 'Day 1 of 1'],
  [-3, -1, '1 day ago'],
  [-13, null, '13 days ago'],
  [-15, -14, '2 weeks ago'],
  [-59, null, '8 weeks ago'],
  [-80, -60, 'Dec 2025'],
])('a trip from day %s to day %s is shown with the text "%s"', (from, to, text) => {
  expect(whenText(on(from, to), today)).toBe(text)
})

test('current and upcoming trips come first, then those without a date, then past ones from new to old', () => {
  // A trip that ends today is not past yet. "Called off" lies ahead, but its status ranks it with
  // the past trips, where the latest start comes first.
  const trips = [
    emptyTrip({ title: 'Long ago', ...on(-90, -80) }),
    emptyTrip({ title: 'Called off', status: 'done', ...on(9, 10) }),
    emptyTrip({ title: 'Someday' }),
    emptyTrip({ title: 'Last week', ...on(-9, -5) }),
    emptyTrip({ title: 'Brest', ...on(7) }),
    emptyTrip({ title: 'Århus', ...on(7) }),
    emptyTrip({ title: 'Under way', ...on(-2, 0) }),
  ]
  // Equal start dates fall back to the title, in an order that puts Å before B, unlike a
  // comparison of character codes.
  const order = ['Under way', 'Århus', 'Brest', 'Someday', 'Called off', 'Last week', 'Long ago']
  expect(sortTrips(trips, today).map(({ title }) => title)).toEqual(order)
})

// Both ends count, so offsets 0 to 365 make 366 days, the longest plan. One day more gives no days
// at all.
test.each([
  [0, 0, 1],
  [0, 365, 366],
  [0, 366, 0],
  [1, 0, 0],
  [0, null, 0],
])('a trip from day %s to day %s has %s days to plan', (from, to, count) => {
  expect(tripDays(on(from, to))).toHaveLength(count)
})

test('the items of a day are sorted by time, and items that are on no day of the trip come last', () => {
  const item = (title: string, day: string, time = '') => ({
    ...{ id: title, day, time, title },
    ...{ notes: '', done: false },
  })
  const first = addDays(today, 1)
  const itinerary = [
    item('lost', addDays(today, 9), '08:00'),
    item('any time', first),
    item('evening', first, '18:00'),
    item('morning', first, '07:30'),
  ]
  const groups = planOf(emptyTrip({ itinerary, ...on(1, 2) }))
  // A trip day without items keeps its group, but the group with the empty day exists only if an
  // item is left over.
  expect(groups.map(({ day, items }) => [day, ...items.map(({ id }) => id)])).toEqual([
    [first, 'morning', 'evening', 'any time'],
    [addDays(today, 2)],
    ['', 'lost'],
  ])
  expect(planOf(emptyTrip(on(1, 1)))).toHaveLength(1)
})

test('a date that is moved past the other one moves that one as well', () => {
  const trip = emptyTrip(on(3, 5))
  const day = (offset: number) => addDays(today, offset)
  expect(withStartDate(day(4), trip)).toEqual({ startDate: day(4) })
  expect(withStartDate(day(7), trip)).toEqual({ startDate: day(7), endDate: day(7) })
  expect(withEndDate(day(4), trip)).toEqual({ endDate: day(4) })
  expect(withEndDate(day(1), trip)).toEqual({ startDate: day(1), endDate: day(1) })
})

test('a trip is found by the names of its places, in upper or lower case', () => {
  const place = { id: 'l', name: 'Miradouro da Graça', visitedOn: '', notes: '', rating: null, media: [] }
  const trip = emptyTrip({ title: 'Lisbon', places: [place] })
  expect(['', '  ', ' GRAÇA ', 'lisbon', 'porto'].map((query) => matchesQuery(trip, query))).toEqual([
    true,
    true,
    true,
    true,
    false,
  ])
})

test('the next trip starts in two days at the earliest', () => {
  const trips = [on(0, 3), on(1), on(12), on(10)].map((dates) => emptyTrip(dates))
  // The trip on day 10 wins although day 12 comes before it in the list.
  expect(totalsOf(trips, today).next).toBe(trips[3])
  expect(totalsOf(trips.slice(0, 2), today).next).toBeUndefined()
})
