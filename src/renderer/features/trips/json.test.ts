/*
 * Checks the JSON export and import of trips by sending data through the real functions and
 * merging the result into a page's list. One test makes a full round trip, while the others feed
 * in hand-written JSON to pin down defaults, refusals and date repair. Values generated on each
 * call, such as ids, are copied across or matched by pattern, since they cannot be predicted.
 */
import { sampleTrips } from '@samples/trips'
import { expect, test } from 'vitest'
import { trips } from './data'
import { tripsFromJson, tripsToJson } from './json'
import { emptyTrip, type Trip } from './model'

test('an exported trip is imported as a new one that is no example and has no links to transactions', () => {
  const [example] = sampleTrips('2026-03-01').map(trips.fromWire) as [Trip]
  const place = { id: 'l-1', name: 'Кафе', visitedOn: '2026-03-01', notes: 'a\nb', rating: 4, media: ['m-1'] }
  const booked = { ...example, places: [place] }
  // The links are filled in first, so that the nulls expected below can only come from the import.
  for (const expense of booked.expenses) Object.assign(expense, { transactionId: 'b', budgetPageId: 'p' })
  const [read] = tripsFromJson(tripsToJson([booked])).mergeInto([])
  const expenses = booked.expenses.map((expense) => ({ ...expense, transactionId: null, budgetPageId: null }))
  expect(read).toEqual({ ...booked, id: read?.id, isSample: false, expenses })
  expect(read?.id).toMatch(/^tmp-/)
})

test('missing and invalid fields get their default values', () => {
  const bad = {
    ...{ title: 5, destination: null, startDate: 'soon', endDate: '2026-02-30', status: {}, budget: '12' },
    ...{ color: 1, notes: [], createdAt: 'then', itinerary: 'none', packing: [null, 'socks', { title: 3 }] },
    expenses: [
      { id: 'e-1', amount: -5, date: 7 },
      { id: 'e-1', amount: 1.5, category: null },
    ],
    places: [{ id: {}, rating: 9, media: ['m-1', 2] }],
  }
  const [trip, empty] = tripsFromJson(JSON.stringify([bad, 'Lisbon'])).mergeInto([]) as [Trip, Trip]
  // Two calls of emptyTrip need not agree on id and createdAt, so both sides of the comparisons
  // below get these same values.
  const { id, createdAt } = emptyTrip()
  const blank = { ...emptyTrip(), isSample: false }
  expect({ ...empty, id, createdAt }).toEqual({ ...blank, id, createdAt })
  const { packing, expenses, places, ...fields } = trip
  expect({ ...blank, ...fields, id, createdAt }).toEqual({ ...blank, id, createdAt })
  // Null and 'socks' are no records and are dropped, while the object stays and loses only its
  // numeric title.
  expect(packing).toEqual([{ id: expect.any(String) as string, title: '', done: false }])
  expect(expenses.map(({ amount, date, category }) => [amount, date, category])).toEqual([
    [0, '', 'other'],
    [2, '', 'other'],
  ])
  // Both expenses came with the id e-1, and only the first may keep it.
  expect(new Set(expenses.map((expense) => expense.id)).size).toBe(2)
  expect(places).toMatchObject([{ id: expect.any(String) as string, rating: null, media: ['m-1'] }])
})

test.each([
  ['{}', 'Expected a list of trips.'],
  ['[{', 'It is damaged, or not a file of trips.'],
])('the file %s is refused with a clear message', (text, reason) => {
  expect(() => tripsFromJson(text)).toThrow(reason)
})

test('an imported trip that ends before its first day gets that day as its last one', () => {
  const dates = { startDate: '2026-03-05', endDate: '2026-03-01' }
  const page = [emptyTrip()]
  // The trip already on the page stays first, and the imported one follows it.
  expect(tripsFromJson(JSON.stringify([dates])).mergeInto(page)).toMatchObject([
    { id: page[0]?.id },
    { startDate: '2026-03-05', endDate: '2026-03-05' },
  ])
})
