import { transactions } from '@/features/budget/data'
import { emptyTransaction } from '@/features/budget/model'
import { ensureBudgetCategory } from '@/features/budget/settings'
import { ApiError } from '@/lib/server/api'
import type { Trip, TripExpense } from '../model'
import { nameOf, TRAVEL_CATEGORY, transactionOf, withTripName } from './transactionOf'

export type ExpenseLink = Pick<TripExpense, 'transactionId' | 'budgetPageId'>

const isStatus = (error: unknown, status: number) => error instanceof ApiError && error.status === status

/** Gives an expense's transaction the expense's name, wherever it stands. Answers whether it is still there. */
export async function renameTransaction(expense: TripExpense): Promise<boolean> {
  const { transactionId, budgetPageId } = expense
  if (!transactionId || !budgetPageId) return false
  const { update } = transactions.page(budgetPageId)
  try {
    // Whatever else was corrected there stays.
    return (await update.mutateAsync({ id: transactionId, patch: { name: nameOf(expense) } })) !== null
  } catch (error) {
    if (isStatus(error, 404)) return false
    throw error
  }
}

/** Has the transactions of expenses call their trip by its name, wherever they have one that it had before. */
export async function renameTripIn(
  expenses: readonly ExpenseLink[],
  name: string,
  before: ReadonlySet<string>,
): Promise<void> {
  const own = new Set(expenses.map(({ transactionId }) => transactionId))
  const pages = new Set(expenses.flatMap(({ budgetPageId }) => budgetPageId ?? []))
  const amend = (pageId: string) =>
    transactions
      .page(pageId)
      .updateAll(({ id, notes }) => (own.has(id) ? { notes: withTripName(notes, name, before) } : {}))
  await Promise.all([...pages].map(amend))
}

/** Writes an expense to a budget page. A transaction that was deleted there comes back, so that none is there twice. */
export async function makeTransaction(
  expense: TripExpense,
  trip: Pick<Trip, 'id' | 'title' | 'destination'>,
  budgetPageId: string,
): Promise<ExpenseLink> {
  ensureBudgetCategory(budgetPageId, TRAVEL_CATEGORY)
  const row = emptyTransaction(transactionOf(expense, trip))
  const from = expense.transactionId ?? undefined
  const make = (key?: string) => transactions.page(budgetPageId).createUnseen.mutateAsync({ row, key, from })
  // Two windows, or one whose link was lost, make the same transaction.
  const key = [trip.id, budgetPageId, expense.transactionId, expense.id].join(' ').slice(0, 200)
  const made = await make(key).catch((error: unknown) => {
    if (isStatus(error, 410)) return make()
    throw error
  })
  const link = { transactionId: made.id, budgetPageId }
  // It may have been there, under the name that the expense had then.
  if (made.name !== row.name) await renameTransaction({ ...expense, ...link })
  return link
}

/** Deletes the transaction that stands for an expense. */
export async function deleteTransaction({ transactionId, budgetPageId }: ExpenseLink): Promise<void> {
  if (transactionId && budgetPageId) await transactions.page(budgetPageId).delete.mutateAsync(transactionId)
}
