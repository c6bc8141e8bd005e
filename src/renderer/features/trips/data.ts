import { createRecords } from '@/workspace/records/records'
import {
  asId,
  idOrNull,
  or,
  orList,
  orNull,
  orText,
  orWords,
  wireForm,
  type Wire,
} from '@/workspace/records/wire/wireForm'
import { followTrip } from './followTrip'
import type { Trip, TripExpense, TripPlace } from './model'

const expenseToWire = (expense: TripExpense): Wire => ({
  id: expense.id,
  name: orText(expense.name),
  amount_minor: Math.max(0, Math.round(expense.amount || 0)),
  date: orText(expense.date),
  category: or(expense.category, 'other'),
  notes: orText(expense.notes),
  transaction_id: orNull(expense.transactionId),
  budget_page_id: orNull(expense.budgetPageId),
})

const expenseFromWire = (wire: Wire): TripExpense => ({
  id: asId(wire.id),
  name: or(wire.name, ''),
  amount: Number(wire.amount_minor) || 0,
  date: or(wire.date, ''),
  category: or(wire.category, 'other'),
  notes: or(wire.notes, ''),
  transactionId: idOrNull(wire.transaction_id),
  budgetPageId: idOrNull(wire.budget_page_id),
})

const placeToWire = (place: TripPlace): Wire => ({
  id: place.id,
  name: orText(place.name),
  visited_on: orText(place.visitedOn),
  notes: orText(place.notes),
  rating: orNull(place.rating),
  media: orList(place.media),
})

const placeFromWire = (wire: Wire): TripPlace => ({
  id: asId(wire.id),
  name: or(wire.name, ''),
  visitedOn: or(wire.visited_on, ''),
  notes: or(wire.notes, ''),
  rating: or(wire.rating, null),
  media: or(wire.media, []),
})

const form = wireForm<Trip>(
  (set) => {
    set('title', 'title')
    set('destination', 'destination')
    set('start_date', 'startDate', (day) => day || null)
    set('end_date', 'endDate', (day) => day || null)
    set('status', 'status')
    set('budget_minor', 'budget', orNull)
    set('color', 'color', orNull)
    set('notes', 'notes', orWords)
    set('itinerary', 'itinerary', orList)
    set('packing', 'packing', orList)
    set('expenses', 'expenses', (expenses) => (expenses ?? []).map(expenseToWire))
    set('places', 'places', (places) => (places ?? []).map(placeToWire))
  },
  (wire) => ({
    id: asId(wire.id),
    title: or(wire.title, ''),
    destination: or(wire.destination, ''),
    startDate: or(wire.start_date, null),
    endDate: or(wire.end_date, null),
    status: wire.status as string,
    budget: or(wire.budget_minor, null),
    color: or(wire.color, null),
    notes: or(wire.notes, ''),
    itinerary: or(wire.itinerary, []),
    packing: or(wire.packing, []),
    expenses: or<Wire[]>(wire.expenses, []).map(expenseFromWire),
    places: or<Wire[]>(wire.places, []).map(placeFromWire),
    createdAt: wire.created_at as string,
    isSample: or(wire.is_sample, false),
  }),
)

/** Without the transactions that stand for its expenses: they belong to the trip that has booked them. */
const withoutBudgetLinks = (trip: Trip): Trip => ({
  ...trip,
  expenses: trip.expenses.map((expense) => ({ ...expense, transactionId: null, budgetPageId: null })),
})

export const trips = createRecords<Trip>({
  ...form,
  name: 'trips',
  linksTo: ['budget'],
  key: 'trips',
  path: '/api/trips/',
  bulkKey: 'trips',
  noun: 'trip',
  copied: withoutBudgetLinks,
  taken: followTrip,
})
