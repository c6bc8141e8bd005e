/*
 * Builds one example trip that starts in 24 days, complete with itinerary, packing list and one
 * expense. Its dates are counted from today, so it stays an upcoming trip whenever it is made.
 */
import { addDays } from '../src/shared/days.ts'
import { daysAgo, type SampleRow } from './links.ts'

export function sampleTrips(today: string): SampleRow[] {
  // The itinerary uses these two days, and both must stay within the trip, which ends on day 27.
  // It covers four days, counting the first and last.
  const [first, second] = [addDays(today, 24), addDays(today, 25)]
  const plan = (id: string, day: string, time: string, title: string) => ({
    id,
    day,
    time,
    title,
    notes: '',
    done: false,
  })
  // The flights take 18,400 of the 60,000 budget, both in minor units. Null ids mean that the
  // expense has no linked budget transaction.
  return [
    {
      id: 'tr-1',
      title: 'A long weekend in Porto',
      destination: 'Porto, Portugal',
      start_date: first,
      end_date: addDays(today, 27),
      status: 'booked',
      budget_minor: 60_000,
      color: 'orange',
      notes: 'Jonas has been before: the flat is at the top of the hill, so pack light.',
      itinerary: [
        plan('i1', first, '10:30', 'Train from the airport, then coffee by the river'),
        plan('i2', second, '09:00', 'Tile walk, before the streets fill up'),
      ],
      packing: [
        { id: 'p1', title: 'Passport', done: true },
        { id: 'p2', title: 'Rain jacket', done: false },
      ],
      expenses: [
        {
          id: 'e1',
          name: 'Flights',
          amount_minor: 18_400,
          date: addDays(today, -10),
          category: 'transport',
          notes: '',
          transaction_id: null,
          budget_page_id: null,
        },
      ],
      created_at: daysAgo(today, 0),
      is_sample: true,
    },
  ]
}
