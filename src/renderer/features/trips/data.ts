import { createRecords } from '@/workspace/records/records'
import {
  asId,
  entries,
  field,
  idOrNull,
  wireForm,
  words,
  type Field,
} from '@/workspace/records/wire/wireForm'
import { followTrip } from './followTrip'
import type { Trip, TripExpense, TripPlace } from './model'

/** An empty text is sent as no day. */
const day = (key: string): Field<string | null> => ({
  ...field<string | null>(key, null),
  sent: { [key]: (day) => day || null },
})

const form = wireForm<Trip>({
  title: field('title', ''),
  destination: field('destination', ''),
  startDate: day('start_date'),
  endDate: day('end_date'),
  status: field('status', 'planning'),
  budget: field('budget_minor', null),
  color: field('color', null),
  notes: words('notes'),
  itinerary: field('itinerary', []),
  packing: field('packing', []),
  expenses: entries<TripExpense>('expenses', {
    id: field('id', '', asId),
    name: field('name', ''),
    amount: {
      read: ({ amount_minor }) => Number(amount_minor) || 0,
      sent: { amount_minor: (amount) => Math.max(0, Math.round(amount || 0)) },
    },
    date: field('date', ''),
    category: field('category', 'other'),
    notes: field('notes', ''),
    transactionId: idOrNull('transaction_id'),
    budgetPageId: idOrNull('budget_page_id'),
  }),
  places: entries<TripPlace>('places', {
    id: field('id', '', asId),
    name: field('name', ''),
    visitedOn: field('visited_on', ''),
    notes: field('notes', ''),
    rating: field('rating', null),
    media: field('media', []),
  }),
})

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
