import { trips } from '../data'
import type { Trip, TripExpense } from '../model'
import type { TripsSettings } from '../settings'
import { mirrorExpense, unmirrorExpense } from './mirror'

/** Ids of expenses are unique within their trip only. */
export interface ExpensePlace {
  pageId: string
  tripId: string
  expenseId: string
}

/** An expense as it is now; nothing when it has gone. */
type Find = () => { trip: Trip; expense: TripExpense } | undefined

/** The end of the last operation on each expense, and the expense with the transaction that this window gave it. */
const last = new Map<string, Promise<unknown>>()
const booked = new Map<string, TripExpense>()

/** Operations on one expense run one after the other, each from the expense as it is by then. */
function inTurn(
  { pageId, tripId, expenseId }: ExpensePlace,
  run: (key: string, find: Find) => Promise<void>,
): Promise<void> {
  const { ids, rows } = trips.page(pageId)
  const key = [pageId, ids.key(tripId), expenseId].join(' ')
  const find: Find = () => {
    const trip = rows().find(({ id }) => id === ids.current(tripId))
    const expense = trip?.expenses.find(({ id }) => id === expenseId)
    return trip && expense && { trip, expense }
  }
  const running = (last.get(key) ?? Promise.resolve()).then(() => run(key, find))
  last.set(
    key,
    running.catch(() => undefined),
  )
  return running
}

/** Brings an expense to the budget page once the server has it, or has its new name. */
export const bookExpense = (place: ExpensePlace, settings: TripsSettings): Promise<void> =>
  inTurn(place, async (key, find) => {
    const found = find()
    if (!found) return
    const { trip, expense } = found
    const mirrored = await mirrorExpense(expense, trip, settings)
    if (mirrored === expense) return
    booked.set(key, mirrored)
    const { transactionId, budgetPageId } = mirrored
    // Past the history: no undo cuts the link.
    await trips.page(place.pageId).update.mutateAsync({
      id: trip.id,
      patch: ({ expenses }) => ({
        expenses: expenses.map((each) =>
          each.id === expense.id ? { ...each, transactionId, budgetPageId } : each,
        ),
      }),
    })
  })

/** Takes an expense off its budget page once the server has deleted it. `removed`: as it last was. */
export const unbookExpense = (place: ExpensePlace, removed: TripExpense): Promise<void> =>
  inTurn(place, async (key, find) => {
    // The removal has been undone.
    if (find()) return
    await unmirrorExpense(removed)
    // It went before its link was there.
    const made = booked.get(key)
    if (made && made.transactionId !== removed.transactionId) await unmirrorExpense(made)
    booked.delete(key)
  })
