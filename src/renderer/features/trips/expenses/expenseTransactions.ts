import { transactions } from '@/features/budget/data'
import { emptyTransaction } from '@/features/budget/model'
import { ensureBudgetCategory } from '@/features/budget/settings'
import { ApiError } from '@/lib/server/api'
import type { Trip, TripExpense } from '../model'
import { nameOf, TRAVEL_CATEGORY, transactionOf, withTripName } from './transactionOf'

export type ExpenseLink = Pick<TripExpense, 'transactionId' | 'budgetPageId'>

const isStatus = (error: unknown, status: number) => error instanceof ApiError && error.status === status

/** Gives the transaction of an expense the name of the expense. Returns false if the transaction does not exist. */
export async function renameTransaction(expense: TripExpense): Promise<boolean> {
  const { transactionId, budgetPageId } = expense
  if (!transactionId || !budgetPageId) return false
  const { update } = transactions.page(budgetPageId)
  try {
    // Only the name changes: the user may have corrected the other fields of the transaction.
    return (await update.mutateAsync({ id: transactionId, patch: { name: nameOf(expense) } })) !== null
  } catch (error) {
    if (isStatus(error, 404)) return false
    throw error
  }
}

/** Replaces older names of a trip in the transactions of its expenses. */
export async function renameTripIn(
  expenses: readonly ExpenseLink[],
  name: string,
  before: ReadonlySet<string>,
): Promise<void> {
  const own = new Set(expenses.map(({ transactionId }) => transactionId))
  const pages = new Set(expenses.flatMap(({ budgetPageId }) => budgetPageId ?? []))
  const updatePage = (pageId: string) =>
    transactions
      .page(pageId)
      .updateAll(({ id, notes }) => (own.has(id) ? { notes: withTripName(notes, name, before) } : {}))
  await Promise.all([...pages].map(updatePage))
}

/**
 * Creates the transaction of an expense on a Budget page. If the expense had one that was deleted, that one is restored
 * instead, so that there are never two.
 */
export async function createTransaction(
  expense: TripExpense,
  trip: Pick<Trip, 'id' | 'title' | 'destination'>,
  budgetPageId: string,
): Promise<ExpenseLink> {
  ensureBudgetCategory(budgetPageId, TRAVEL_CATEGORY)
  const row = emptyTransaction(transactionOf(expense, trip))
  const from = expense.transactionId ?? undefined
  const create = (key?: string) =>
    transactions.page(budgetPageId).createUnseen.mutateAsync({ row, key, from })
  // The idempotency key: two windows, or a retry after a lost response, create the same transaction only once.
  const key = [trip.id, budgetPageId, expense.transactionId, expense.id].join(' ').slice(0, 200)
  const created = await create(key).catch((error: unknown) => {
    if (isStatus(error, 410)) return create()
    throw error
  })
  const link = { transactionId: created.id, budgetPageId }
  // The transaction may have existed already, with an older name of the expense.
  if (created.name !== row.name) await renameTransaction({ ...expense, ...link })
  return link
}

export async function deleteTransaction({ transactionId, budgetPageId }: ExpenseLink): Promise<void> {
  if (transactionId && budgetPageId) await transactions.page(budgetPageId).delete.mutateAsync(transactionId)
}
