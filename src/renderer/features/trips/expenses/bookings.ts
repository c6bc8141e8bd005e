import { queryClient } from '@/lib/queryClient'
import { readStoredSettings } from '@/lib/settings/pageSettings'
import type { RowCollection } from '@/workspace/records/rowCollection'
import { spacesKey } from '@/workspace/spaces/operations'
import { fetchTree } from '@/workspace/spaces/SpacesProvider'
import { findPage, type Tree } from '@/workspace/spaces/tree'
import { emptyTrip, withChanged, type Trip, type TripExpense } from '../model'
import { load, SETTINGS_KEY } from '../settings'
import {
  deleteTransaction,
  makeTransaction,
  renameTransaction,
  renameTripIn,
  type ExpenseLink,
} from './mirror'
import { tripNameOf } from './transactionOf'

/** Where a trip is kept. */
interface TripAddress {
  page: RowCollection<Trip>
  pageId: string
  tripId: string
}

/** An expense as it is now, by default as far as this window knows; nothing when it has gone. */
type Find = (trips?: readonly Trip[]) => { trip: Trip; expense: TripExpense } | undefined

/** The end of the last operation on each expense, and the transaction that this window made for it. */
const last = new Map<string, Promise<void>>()
const booked = new Map<string, ExpenseLink>()

const listeners = new Set<(message: string) => void>()

/** Hears what could not be written to a budget page. */
export function onBookingFailed(listener: (message: string) => void): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

function tell(failure: string) {
  for (const listener of [...listeners]) listener(failure)
}

const UNSENT = 'Saved here, but could not send it to the Budget page. Edit it to try again.'

/** Ids of expenses are unique within their trip only. */
const keyOf = ({ page, pageId, tripId }: TripAddress, expenseId = '') =>
  [pageId, page.ids.key(tripId), expenseId].join(' ')

/** A budget page, for as long as it is there. */
async function existing(pageId: string | null): Promise<string | null> {
  if (!pageId) return null
  const tree = queryClient.getQueryData<Tree>(spacesKey) ?? (await fetchTree(queryClient))
  return findPage(tree, pageId) ? pageId : null
}

/** The budget page that takes the expenses of a trips page. */
function targetOf(pageId: string): Promise<string | null> {
  const { budgetLink, budgetPageId } = readStoredSettings(SETTINGS_KEY(pageId), load)
  return existing(budgetLink ? budgetPageId : null)
}

/** Operations on one expense run one after the other, each from the expense as it is by then. */
function inTurn(
  address: TripAddress,
  expenseId: string,
  run: (key: string, find: Find) => Promise<void>,
  failure: string | null,
): Promise<void> {
  const { page, tripId } = address
  const key = keyOf(address, expenseId)
  const find: Find = (trips = page.rows()) => {
    const trip = trips.find(({ id }) => id === page.ids.current(tripId))
    const expense = trip?.expenses.find(({ id }) => id === expenseId)
    return trip && expense && { trip, expense }
  }
  const fail = () => {
    if (failure) tell(failure)
  }
  const done = (last.get(key) ?? Promise.resolve()).then(() => run(key, find)).catch(fail)
  last.set(key, done)
  return done
}

/**
 * Creates or renames the transaction of an expense: on the budget page that has it already, or else on the one for new
 * expenses. `isNews`: it is written now. One that undo or a file brings back has its transaction back, if it had one.
 */
export function bookExpense(address: TripAddress, expenseId: string, isNews: boolean): Promise<void> {
  const { page, pageId } = address
  const book = async (key: string, find: Find) => {
    const found = find()
    if (!found) return
    const { trip, expense } = found
    if (await renameTransaction(expense)) return
    // It may have moved on another computer, which told the server only.
    const latest = (expense.transactionId && find(await page.read())?.expense) || expense
    if (latest.transactionId !== expense.transactionId && (await renameTransaction(latest))) return
    const before = await existing(latest.transactionId && latest.budgetPageId)
    const target = isNews ? await targetOf(pageId) : before
    if (!target || !expense.date) return
    const link = await makeTransaction(latest, trip, before ?? target)
    booked.set(key, link)
    // Past the history: no undo cuts the link.
    const stored = await page.update.mutateAsync({
      id: trip.id,
      patch: ({ expenses }) => ({
        expenses: withChanged(expenses, expense.id, link),
      }),
    })
    // Another window has removed it meanwhile, and could not know of its transaction.
    if (!stored?.expenses.some(({ id }) => id === expense.id)) await deleteTransaction(link)
  }
  return inTurn(address, expenseId, book, UNSENT)
}

/** What each trip was called since this window was opened. A transaction may have missed a name. */
const oldNames = new Map<string, Set<string>>()

/** Has the transactions of a trip's expenses follow its name. `before`: what has changed of the trip, as it was. */
export async function followName(address: TripAddress, before: Partial<Trip>): Promise<void> {
  const { page, tripId } = address
  const find = () => page.rows().find(({ id }) => id === page.ids.current(tripId))
  // The next name may be on its way already, and be refused.
  await page.whenStored(tripId).catch(() => undefined)
  // A transaction that is being made has the name that the trip had then.
  for (const { id } of find()?.expenses ?? []) await last.get(keyOf(address, id))
  const trip = find()
  if (!trip) return
  const name = tripNameOf(trip)
  const old = tripNameOf({ ...trip, ...before })
  if (old === name) return
  const key = keyOf(address)
  const names = oldNames.get(key) ?? new Set([tripNameOf(emptyTrip())])
  oldNames.set(key, names.add(old))
  await renameTripIn(trip.expenses, name, names).catch(() => tell(UNSENT))
}

interface Removal {
  /** A failure is worth a message. */
  tells: boolean
  /** The window before may have sent the expense and lost the answer that named its transaction. */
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
    await deleteTransaction(removed)
    // It went before its link was there. Sent once more, it is answered with the transaction that it has.
    const trip = { id: page.ids.current(tripId), title: '', destination: '' }
    const target = again && !removed.transactionId && removed.date ? await targetOf(pageId) : null
    const made = booked.get(key) ?? (target && (await makeTransaction(removed, trip, target)))
    if (made && made.transactionId !== removed.transactionId) await deleteTransaction(made)
    booked.delete(key)
  }
  return inTurn(address, removed.id, unbook, tells ? 'Could not remove it from the Budget page.' : null)
}
