import { ascending, byName } from '@/components/table/toolbar/sorting'
import { daysBetween, daysFrom, daysUntil, formatDate, formatDayDate, todayISO } from '@/lib/dates'
import { randomId } from '@/lib/randomId'
import type { Minor } from '@/lib/money'
import type { Patch } from '@/workspace/records/types'

export interface TripPlanItem {
  id: string
  /** Empty if the item has no day. */
  day: string
  /** "HH:mm", or empty for any time. */
  time: string
  title: string
  notes: string
  done: boolean
}

export interface PackingItem {
  id: string
  title: string
  done: boolean
}

export interface TripExpense {
  id: string
  name: string
  amount: Minor
  /** A day, or empty. */
  date: string
  category: string
  notes: string
  /** The transaction that was created for this expense on a Budget page. */
  transactionId: string | null
  budgetPageId: string | null
}

export interface TripPlace {
  id: string
  name: string
  /** A day, or empty. */
  visitedOn: string
  notes: string
  /** 1 to 5. */
  rating: number | null
  /** The ids of photos and videos, which are stored on this device only. */
  media: string[]
}

export interface Trip {
  id: string
  title: string
  destination: string
  startDate: string | null
  /** The last day, not the day after it. */
  endDate: string | null
  status: string
  budget: Minor | null
  color: string | null
  notes: string
  itinerary: TripPlanItem[]
  packing: PackingItem[]
  expenses: TripExpense[]
  places: TripPlace[]
  createdAt: string
  isSample?: boolean | undefined
}

export const STATUSES = [
  { id: 'idea', label: 'Someday', color: 'grey' },
  { id: 'planning', label: 'Planning', color: 'sky' },
  { id: 'booked', label: 'Booked', color: 'mint' },
  { id: 'done', label: 'Been there', color: 'green' },
] as const

/** Each colour must exist both for pills and for icons. */
export const EXPENSE_CATEGORIES = [
  { id: 'transport', label: 'Transport', color: 'blue' },
  { id: 'stay', label: 'Stay', color: 'violet' },
  { id: 'food', label: 'Food & drink', color: 'orange' },
  { id: 'activities', label: 'Activities', color: 'green' },
  { id: 'shopping', label: 'Shopping', color: 'pink' },
  { id: 'other', label: 'Other', color: 'grey' },
] as const

export const statusMeta = (id: string) => STATUSES.find((status) => status.id === id) ?? STATUSES[1]

export const expenseCategory = (id: string) =>
  EXPENSE_CATEGORIES.find((category) => category.id === id) ?? EXPENSE_CATEGORIES[5]

/** In this order: trips, plan items, packing items, expenses and places. */
export type IdPrefix = 'tmp' | 'i' | 'p' | 'e' | 'l'

export const newId = (prefix: IdPrefix) => randomId(`${prefix}-`)

export function emptyTrip(overrides: Partial<Trip> = {}): Trip {
  return {
    id: newId('tmp'),
    title: '',
    destination: '',
    startDate: null,
    endDate: null,
    status: 'planning',
    budget: null,
    color: null,
    notes: '',
    itinerary: [],
    packing: [],
    expenses: [],
    places: [],
    createdAt: new Date().toISOString(),
    ...overrides,
  }
}

/** Returns the list with changed fields in one of its items. */
export const withChanged = <Item extends { id: string }>(
  items: readonly Item[],
  id: string,
  fields: Patch<Item>,
): Item[] =>
  items.map((item) =>
    item.id === id ? { ...item, ...(typeof fields === 'function' ? fields(item) : fields) } : item,
  )

export const without = <Item extends { id: string }>(items: readonly Item[], id: string): Item[] =>
  items.filter((item) => item.id !== id)

export const titleOf = ({ title }: Pick<Trip, 'title'>) => title.trim() || 'Untitled trip'

export const spentOf = ({ expenses }: Pick<Trip, 'expenses'>): Minor =>
  expenses.reduce((sum, { amount }) => sum + amount, 0)

type Dates = Pick<Trip, 'startDate' | 'endDate'>

/** The number of days, including the last one; null unless both dates are set. */
export function tripLength({ startDate, endDate }: Dates): number | null {
  const days = daysBetween(startDate, endDate)
  return Number.isNaN(days) ? null : days + 1
}

/** Sets the first day, and moves the last day if it would be before it. */
export const withStartDate = (startDate: string, { endDate }: Dates): Partial<Dates> =>
  endDate && endDate < startDate ? { startDate, endDate: startDate } : { startDate }

/** Sets the last day, and moves the first day if it would be after it. */
export const withEndDate = (endDate: string, { startDate }: Dates): Partial<Dates> =>
  startDate && startDate > endDate ? { startDate: endDate, endDate } : { endDate }

const LONGEST_PLAN = 366

/** The days of a trip. Empty if the trip is too long to be planned day by day. */
export function tripDays(trip: Dates): string[] {
  const length = tripLength(trip)
  return trip.startDate && length && length <= LONGEST_PLAN ? daysFrom(trip.startDate, length) : []
}

interface PlanGroup {
  /** Empty for items that are on none of the trip's days. */
  day: string
  items: TripPlanItem[]
}

/** The plan day by day, sorted by time, followed by the items that are on none of the days. */
export function planOf(trip: Trip): PlanGroup[] {
  const groups = new Map(tripDays(trip).map((day): [string, TripPlanItem[]] => [day, []]))
  const rest: TripPlanItem[] = []
  for (const item of trip.itinerary) (groups.get(item.day) ?? rest).push(item)
  if (rest.length > 0) groups.set('', rest)
  const time = (item: TripPlanItem) => item.time || '99'
  return [...groups].map(([day, items]) => ({ day, items: items.sort(ascending(time)) }))
}

/** Says how far away a trip is, or how long ago it was; null without a date. */
export function whenText(trip: Dates, today = todayISO()): string | null {
  const toStart = daysUntil(trip.startDate, today)
  if (Number.isNaN(toStart)) return null
  if (toStart > 1) return `In ${toStart} days`
  if (toStart === 1) return 'Tomorrow'
  const sinceEnd = -daysUntil(trip.endDate ?? trip.startDate, today)
  if (sinceEnd <= 0) return `Day ${1 - toStart} of ${tripLength(trip) ?? 1}`
  if (sinceEnd < 14) return sinceEnd === 1 ? '1 day ago' : `${sinceEnd} days ago`
  if (sinceEnd < 60) return `${Math.round(sinceEnd / 7)} weeks ago`
  return formatDate(trip.startDate, 'MMM yyyy')
}

export function dateRangeText({ startDate, endDate }: Dates): string {
  const start = formatDayDate(startDate)
  return !startDate || !endDate || endDate === startDate ? start : `${start} – ${formatDayDate(endDate)}`
}

export function matchesQuery({ title, destination, notes, places }: Trip, query: string): boolean {
  const text = [title, destination, notes, ...places.map(({ name }) => name)].join(' ')
  return text.toLowerCase().includes(query.trim().toLowerCase())
}

/** Sorts current and upcoming trips first, then those without a date, then past ones from new to old. */
export function sortTrips(trips: readonly Trip[], today = todayISO()): Trip[] {
  const rank = ({ status, startDate, endDate }: Trip) => {
    const end = endDate ?? startDate
    if (status === 'done' || (end && end < today)) return 2
    return startDate ? 0 : 1
  }
  const byStart = ascending<Trip>(({ startDate }) => startDate ?? '')
  return trips.toSorted(
    (a, b) =>
      rank(a) - rank(b) || (rank(a) === 2 ? byStart(b, a) : byStart(a, b) || byName(a.title, b.title)),
  )
}
