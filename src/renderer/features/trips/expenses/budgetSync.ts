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
  createTransaction,
  renameTransaction,
  renameTripIn,
  type ExpenseLink,
} from './expenseTransactions'
import { tripNameOf } from './transactionOf'

/** Identifies a trip. */
interface TripAddress {
  page: RowCollection<Trip>
  pageId: string
  tripId: string
}

/** Finds an expense in these trips, by default in the cached ones. Returns undefined if it was deleted. */
type Find = (trips?: readonly Trip[]) => { trip: Trip; expense: TripExpense } | undefined

/** For each expense, its last operation and the transaction that this window has created for it. */
const lastOperations = new Map<string, Promise<void>>()
const createdLinks = new Map<string, ExpenseLink>()

const listeners = new Set<(message: string) => void>()

/** Subscribes to messages about changes that could not be sent to a Budget page. */
export function onBudgetSyncFailed(listener: (message: string) => void): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

function notify(failure: string) {
  for (const listener of [...listeners]) listener(failure)
}

const UNSENT = 'Saved here, but could not send it to the Budget page. Edit it to try again.'

/** The ids of expenses are unique only within their trip. */
const keyOf = ({ page, pageId, tripId }: TripAddress, expenseId = '') =>
  [pageId, page.ids.key(tripId), expenseId].join(' ')

/** Returns the id of a Budget page if the page still exists, otherwise null. */
async function existingPage(pageId: string | null): Promise<string | null> {
  if (!pageId) return null
  const tree = queryClient.getQueryData<Tree>(spacesKey) ?? (await fetchTree(queryClient))
  return findPage(tree, pageId) ? pageId : null
}

/** Returns the id of the Budget page for new expenses of a Trips page, or null if they are not sent anywhere. */
function targetOf(pageId: string): Promise<string | null> {
  const { budgetLink, budgetPageId } = readStoredSettings(SETTINGS_KEY(pageId), load)
  return existingPage(budgetLink ? budgetPageId : null)
}

/**
 * Runs an operation on an expense after all earlier ones on the same expense. `find` returns the current state of the
 * expense.
 */
function enqueue(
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
    if (failure) notify(failure)
  }
  const done = (lastOperations.get(key) ?? Promise.resolve()).then(() => run(key, find)).catch(fail)
  lastOperations.set(key, done)
  return done
}

/**
 * Renames the transaction of an expense. If it does not exist, creates it: on the page where it was before, or else on
 * the one for new expenses.
 *
 * `isUserEdit` means that the user has just added or renamed the expense. If undo, redo or an import has brought it
 * back, a transaction is created only if the expense had one before.
 */
export function syncExpense(address: TripAddress, expenseId: string, isUserEdit: boolean): Promise<void> {
  const { page, pageId } = address
  const createOrRename = async (key: string, find: Find) => {
    const found = find()
    if (!found) return
    const { trip, expense } = found
    if (await renameTransaction(expense)) return
    // Another computer may have moved the transaction. Then only the server knows its new id.
    const latest = (expense.transactionId && find(await page.read())?.expense) || expense
    if (latest.transactionId !== expense.transactionId && (await renameTransaction(latest))) return
    const previousPage = await existingPage(latest.transactionId && latest.budgetPageId)
    const target = isUserEdit ? await targetOf(pageId) : previousPage
    if (!target || !expense.date) return
    const link = await createTransaction(latest, trip, previousPage ?? target)
    createdLinks.set(key, link)
    // This change is not part of the undo history, so that undo cannot remove the link.
    const stored = await page.update.mutateAsync({
      id: trip.id,
      patch: ({ expenses }) => ({
        expenses: withChanged(expenses, expense.id, link),
      }),
    })
    // Another window has deleted the expense in the meantime, without knowing about this transaction.
    if (!stored?.expenses.some(({ id }) => id === expense.id)) await deleteTransaction(link)
  }
  return enqueue(address, expenseId, createOrRename, UNSENT)
}

/** All names that each trip has had since this window was opened. A transaction may still have any of them. */
const oldNames = new Map<string, Set<string>>()

/**
 * Updates the name of a trip in the transactions of its expenses. `before` holds the previous values of the
 * changed fields.
 */
export async function syncTripName(address: TripAddress, before: Partial<Trip>): Promise<void> {
  const { page, tripId } = address
  const find = () => page.rows().find(({ id }) => id === page.ids.current(tripId))
  // Another new name may be on its way to the server, which may refuse it.
  await page.whenStored(tripId).catch(() => undefined)
  // A transaction that is being created still gets the old name.
  for (const { id } of find()?.expenses ?? []) await lastOperations.get(keyOf(address, id))
  const trip = find()
  if (!trip) return
  const name = tripNameOf(trip)
  const old = tripNameOf({ ...trip, ...before })
  if (old === name) return
  const key = keyOf(address)
  const names = oldNames.get(key) ?? new Set([tripNameOf(emptyTrip())])
  oldNames.set(key, names.add(old))
  await renameTripIn(trip.expenses, name, names).catch(() => notify(UNSENT))
}

interface Removal {
  /** Whether a message is shown if the deletion fails. */
  reportsFailure: boolean
  /** Whether an earlier attempt may have created a transaction whose id was lost with the response. */
  isRetry: boolean
}

/** Deletes the transaction of a deleted expense. `removed` is the last known state of the expense. */
export function syncDeletedExpense(
  address: TripAddress,
  removed: TripExpense,
  { reportsFailure, isRetry }: Removal,
): Promise<void> {
  const { page, pageId, tripId } = address
  const deleteLinked = async (key: string, find: Find) => {
    // The deletion has been undone.
    if (find()) return
    await deleteTransaction(removed)
    // The expense may have been deleted before the link to its transaction was stored. Creating the transaction again,
    // with the same idempotency key, returns the existing one.
    const trip = { id: page.ids.current(tripId), title: '', destination: '' }
    const target = isRetry && !removed.transactionId && removed.date ? await targetOf(pageId) : null
    const created = createdLinks.get(key) ?? (target && (await createTransaction(removed, trip, target)))
    if (created && created.transactionId !== removed.transactionId) await deleteTransaction(created)
    createdLinks.delete(key)
  }
  return enqueue(
    address,
    removed.id,
    deleteLinked,
    reportsFailure ? 'Could not remove it from the Budget page.' : null,
  )
}
