/*
 * Describes trip rows, which hold their itinerary, packing list, expenses and places as lists
 * inside the row itself. A copied page keeps the expenses but clears their two budget ids, in new
 * objects, so that the original's expenses stay unchanged.
 */
import { sampleTrips } from '../../../../samples/trips.ts'
import { longText, numberOrNull, records, text, textOrNull } from '../fields.ts'
import type { RowType } from '../type.ts'

export const trips: RowType = {
  name: 'trips',
  path: '/api/trips/',
  list: 'trips',
  samples: sampleTrips,
  fields: {
    title: text(),
    destination: text(),
    start_date: textOrNull(),
    end_date: textOrNull(),
    status: text('planning'),
    budget_minor: numberOrNull(),
    color: textOrNull(),
    notes: longText(),
    itinerary: records(),
    packing: records(),
    expenses: records(),
    places: records(),
  },
  // The transactions on a budget page belong to the expenses of the original trip.
  copied: ({ expenses }) => ({
    expenses: (expenses as object[]).map((expense) => ({
      ...expense,
      transaction_id: null,
      budget_page_id: null,
    })),
  }),
}
