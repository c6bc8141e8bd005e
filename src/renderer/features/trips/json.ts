/*
 * Turns trips into JSON text and reads such text back into trips that can be appended to a page.
 * Reading checks the text as a whole first and throws if it is no JSON list. After that nothing is
 * refused: each entry passes through small converters that swap an unusable value for a default.
 * Trips get fresh ids, while the items inside them keep theirs where possible.
 */
import type { FileRows } from '@/components/page/rows/rowFile'
import { isRecord } from '@/lib/asRecord'
import { asDateOnly } from '@/lib/dates'
import { withStartDate, emptyTrip, newId, type IdPrefix, type Trip } from './model'

type Fields = Readonly<Record<string, unknown>>

const text = (value: unknown) => (typeof value === 'string' ? value : '')
const day = (value: unknown) => asDateOnly(text(value)) ?? ''
const time = (value: unknown) => (/^([01]\d|2[0-3]):[0-5]\d$/.test(text(value)) ? text(value) : '')
/**
 * Gives a whole number from zero up: 1.5 becomes 2, while -5, the string '12' and anything beyond
 * the safe integers become 0.
 */
const minor = (value: unknown) => {
  const amount = typeof value === 'number' ? Math.round(value) : 0
  return Number.isSafeInteger(amount) ? Math.max(0, amount) : 0
}

/** Reads the items of a list and makes sure that their ids are unique. */
function items<Item>(value: unknown, prefix: IdPrefix, read: (item: Fields) => Item) {
  const taken = new Set<string>()
  return (Array.isArray(value) ? value : []).filter(isRecord).map((item) => {
    // The first item with an id keeps it; a later duplicate, or an item without a text id, gets a
    // new one. Entries that are not records have already been dropped.
    const own = text(item['id'])
    const id = own && !taken.has(own) ? own : newId(prefix)
    taken.add(id)
    return { id, ...read(item) }
  })
}

/** Missing and invalid fields get their default values, since the file may come from anywhere. */
function readTrip(given: unknown): Trip {
  // The id comes from here and never from the file, so importing a trip next to its original does
  // not make two with one id. An entry that is no record still yields this blank trip.
  const trip = emptyTrip({ isSample: false })
  if (!isRecord(given)) return trip
  const { id, isSample } = trip
  const [startDate, endDate] = [day(given['startDate']) || null, day(given['endDate']) || null]
  // Lists every field, so that the compiler reports a new one that is missing here.
  return {
    id,
    isSample,
    title: text(given['title']),
    destination: text(given['destination']),
    startDate,
    endDate,
    ...(startDate && withStartDate(startDate, { startDate, endDate })),
    status: text(given['status']) || trip.status,
    budget: minor(given['budget']) || null,
    color: text(given['color']) || null,
    notes: text(given['notes']),
    itinerary: items(given['itinerary'], 'i', (item) => ({
      day: day(item['day']),
      time: time(item['time']),
      title: text(item['title']),
      notes: text(item['notes']),
      done: item['done'] === true,
    })),
    packing: items(given['packing'], 'p', (item) => ({
      title: text(item['title']),
      done: item['done'] === true,
    })),
    expenses: items(given['expenses'], 'e', (expense) => ({
      name: text(expense['name']),
      amount: minor(expense['amount']),
      date: day(expense['date']),
      category: text(expense['category']) || 'other',
      notes: text(expense['notes']),
      // The transactions belong to the trip that was exported.
      transactionId: null,
      budgetPageId: null,
    })),
    places: items(given['places'], 'l', (place) => ({
      name: text(place['name']),
      visitedOn: day(place['visitedOn']),
      notes: text(place['notes']),
      rating: [1, 2, 3, 4, 5].find((stars) => stars === place['rating']) ?? null,
      media: (Array.isArray(place['media']) ? place['media'] : []).filter((id) => typeof id === 'string'),
    })),
    createdAt: Number.isNaN(Date.parse(text(given['createdAt']))) ? trip.createdAt : text(given['createdAt']),
  }
}

export const tripsToJson = (trips: readonly Trip[]): string => JSON.stringify(trips, null, 2)

export function tripsFromJson(text: string): FileRows<Trip> {
  const list = listIn(text)
  if (!Array.isArray(list)) throw new Error('Expected a list of trips.')
  // All entries are read before mergeInto is called, so calling it twice would append the same
  // trips with the same ids. It returns a new list and leaves the page's own unchanged.
  const trips = list.map(readTrip)
  return { count: trips.length, warnings: [], mergeInto: (page) => [...page, ...trips] }
}

/**
 * Only the parsing sits inside the try, so valid JSON that is no list, such as {}, gets the
 * caller's message instead of this one.
 */
function listIn(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    throw new Error('It is damaged, or not a file of trips.')
  }
}
