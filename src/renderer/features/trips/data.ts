/*
 * Describes how a trip is read from the server and sent back, and creates the `trips` records from
 * that form. The form pairs each field with its wire key and, for most, a fallback for values that
 * are missing. Expenses and places are nested entries with forms of their own.
 */
import { flagOr, numberOr, textOr } from '@/lib/readers'
import { createRecords } from '@/workspace/records/records'
import {
  asId,
  entries,
  field,
  idOrNull,
  list,
  picked,
  text,
  wireForm,
  words,
} from '@/workspace/records/wire/wireForm'
import { onTripConfirmed } from './onTripConfirmed'
import type { Trip, TripExpense, TripPlace } from './model'

/** Sends an empty text as null. */
const day = (key: string) => ({
  ...picked<string | null>(key, null),
  sent: { [key]: (day: string | null) => day || null },
})

const form = wireForm<Trip>({
  title: text('title'),
  destination: text('destination'),
  startDate: day('start_date'),
  endDate: day('end_date'),
  status: picked('status', 'planning'),
  budget: field('budget_minor', null, numberOr(null)),
  color: picked('color', null),
  notes: words('notes'),
  itinerary: list(
    'itinerary',
    { title: 'text', notes: 'words', day: 'value', time: 'value' },
    { title: textOr(''), notes: textOr(''), day: textOr(''), time: textOr(''), done: flagOr(false) },
  ),
  packing: list('packing', { title: 'text' }, { title: textOr(''), done: flagOr(false) }),
  expenses: entries<TripExpense>('expenses', {
    id: field('id', '', asId),
    name: text('name'),
    amount: {
      // Anything that is not a number is read as 0. Sending rounds to whole minor units and allows
      // nothing below 0, so 12.5 is sent as 13 and -300 as 0.
      read: ({ amount_minor }) => Number(amount_minor) || 0,
      sent: { amount_minor: (amount) => Math.max(0, Math.round(amount || 0)) },
    },
    date: picked('date', ''),
    category: picked('category', 'other'),
    notes: words('notes'),
    transactionId: idOrNull('transaction_id'),
    budgetPageId: idOrNull('budget_page_id', 'page'),
  }),
  places: entries<TripPlace>('places', {
    id: field('id', '', asId),
    name: text('name'),
    visitedOn: picked('visited_on', ''),
    notes: words('notes'),
    rating: field('rating', null, numberOr(null)),
    media: picked('media', []),
  }),
})

/** Removes the links from expenses to transactions, which belong to the original trip only. */
const withoutBudgetLinks = (trip: Trip): Trip => ({
  ...trip,
  expenses: trip.expenses.map((expense) => ({ ...expense, transactionId: null, budgetPageId: null })),
})

/**
 * `copied` clears both link fields, so a copied expense keeps its name and amount but never points
 * to the same transaction as the original. Otherwise two expenses would claim one entry in the
 * budget.
 */
export const trips = createRecords<Trip>({
  ...form,
  name: 'trips',
  linksTo: ['budget'],
  key: 'trips',
  path: '/api/trips/',
  bulkKey: 'trips',
  noun: 'trip',
  copied: withoutBudgetLinks,
  onConfirmed: onTripConfirmed,
})
