import { unbookExpense } from './expenses/bookings'
import type { Trip } from './model'
import { dropMedia } from './places/dropMedia'

/** What goes with a trip once the server has deleted it: its photos and what its expenses left on budget pages. */
export function forgetTrip(pageId: string, trip: Trip): void {
  void dropMedia(trip.places.flatMap(({ media }) => media))
  for (const expense of trip.expenses) {
    const place = { pageId, tripId: trip.id, expenseId: expense.id }
    unbookExpense(place, expense).catch(() => undefined)
  }
}
