import type { RecordPage } from '@/workspace/records/page'
import { readStoredSettings } from '@/lib/settings/pageSettings'
import type { Trip, TripExpense } from '../model'
import { load, SETTINGS_KEY } from '../settings'
import { mirrorExpense, unmirrorExpense } from './mirror'

/** Where a trip is kept. */
interface TripAddress {
  page: RecordPage<Trip>
  pageId: string
  tripId: string
}

/** An expense as it is now; nothing when it has gone. */
type Find = () => { trip: Trip; expense: TripExpense } | undefined

/** The end of the last operation on each expense, and the expense with the transaction that this window gave it. */
const last = new Map<string, Promise<void>>()
const booked = new Map<string, TripExpense>()

const listeners = new Set<(message: string) => void>()

/** Hears what could not be written to a budget page. */
export function onBookingFailed(listener: (message: string) => void): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

const settingsOf = (pageId: string) => readStoredSettings(SETTINGS_KEY(pageId), load)

/** Operations on one expense run one after the other, each from the expense as it is by then. */
function inTurn(
  { page, pageId, tripId }: TripAddress,
  expenseId: string,
  run: (key: string, find: Find) => Promise<void>,
  failure: string | null,
): Promise<void> {
  // Ids of expenses are unique within their trip only.
  const key = [pageId, page.ids.key(tripId), expenseId].join(' ')
  const find: Find = () => {
    const trip = page.rows().find(({ id }) => id === page.ids.current(tripId))
    const expense = trip?.expenses.find(({ id }) => id === expenseId)
    return trip && expense && { trip, expense }
  }
  const fail = () => {
    if (failure) for (const listener of [...listeners]) listener(failure)
  }
  const done = (last.get(key) ?? Promise.resolve()).then(() => run(key, find)).catch(fail)
  last.set(key, done)
  return done
}

/** Brings an expense to the budget page, as far as its own page is linked to one. */
export function bookExpense(address: TripAddress, expenseId: string): Promise<void> {
  const { page, pageId } = address
  const book = async (key: string, find: Find) => {
    const found = find()
    if (!found) return
    const { trip, expense } = found
    const mirrored = await mirrorExpense(expense, trip, settingsOf(pageId))
    if (mirrored === expense) return
    booked.set(key, mirrored)
    const { transactionId, budgetPageId } = mirrored
    // Past the history: no undo cuts the link.
    const stored = await page.update.mutateAsync({
      id: trip.id,
      patch: ({ expenses }) => ({
        expenses: expenses.map((each) =>
          each.id === expense.id ? { ...each, transactionId, budgetPageId } : each,
        ),
      }),
    })
    // Another window has removed it meanwhile, and could not know of its transaction.
    if (!stored?.expenses.some(({ id }) => id === expense.id)) await unmirrorExpense(mirrored)
  }
  return inTurn(
    address,
    expenseId,
    book,
    'Saved here, but could not send it to the Budget page. Edit it to try again.',
  )
}

interface Removal {
  /** A failure is worth a message. */
  tells: boolean
  /** The page before may have sent the expense without hearing of its transaction. */
  again: boolean
}

/** Takes a deleted expense off its budget page. `removed`: as it last was. */
export function unbookExpense(
  address: TripAddress,
  removed: TripExpense,
  { tells, again }: Removal,
): Promise<void> {
  const { page, pageId, tripId } = address
  const unbook = async (key: string, find: Find) => {
    // The removal has been undone.
    if (find()) return
    await unmirrorExpense(removed)
    // It went before its link was there. Sent once more, it is answered with the transaction that it has.
    const trip = { id: page.ids.current(tripId), title: '', destination: '' }
    const isUnheard = again && !removed.transactionId
    const made = booked.get(key) ?? (isUnheard && (await mirrorExpense(removed, trip, settingsOf(pageId))))
    if (made && made.transactionId !== removed.transactionId) await unmirrorExpense(made)
    booked.delete(key)
  }
  return inTurn(address, removed.id, unbook, tells ? 'Could not remove it from the Budget page.' : null)
}
