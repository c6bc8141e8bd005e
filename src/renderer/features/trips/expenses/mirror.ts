import { transactions } from '@/features/budget/data'
import { emptyTransaction } from '@/features/budget/model'
import { ensureBudgetCategory } from '@/features/budget/settings'
import { ApiError } from '@/lib/server/api'
import { same } from '@/workspace/records/rows'
import type { Trip, TripExpense } from '../model'
import type { TripsSettings } from '../settings'
import { TRAVEL_CATEGORY, transactionOf } from './transactionOf'

type Link = Pick<TripExpense, 'transactionId' | 'budgetPageId'>

const isStatus = (error: unknown, status: number) => error instanceof ApiError && error.status === status

/** Writes an expense to the budget page of the settings; answers it with a new link where that has changed. */
export async function mirrorExpense(
  expense: TripExpense,
  trip: Pick<Trip, 'id' | 'title' | 'destination'>,
  { budgetLink, budgetPageId }: Pick<TripsSettings, 'budgetLink' | 'budgetPageId'>,
): Promise<TripExpense> {
  if (!budgetLink || !budgetPageId || !expense.date) return expense
  ensureBudgetCategory(budgetPageId, TRAVEL_CATEGORY)
  const { update, file } = transactions.page(budgetPageId)
  const patch = transactionOf(expense, trip)
  const { transactionId } = expense

  if (transactionId && expense.budgetPageId === budgetPageId) {
    try {
      await update.mutateAsync({ id: transactionId, patch })
      return expense
    } catch (error) {
      // Somebody has deleted it on the budget page.
      if (!isStatus(error, 404)) throw error
    }
  }

  const make = (key?: string) => file.mutateAsync({ row: emptyTransaction(patch), key })
  // Two windows, or one whose link was lost, make the same transaction.
  const key = [trip.id, budgetPageId, transactionId, expense.id].join(' ').slice(0, 200)
  const made = await make(key).catch((error: unknown) => {
    if (isStatus(error, 410)) return make()
    throw error
  })
  // It may have been there, as the expense was then.
  if (!same({ ...made, ...patch }, made)) await update.mutateAsync({ id: made.id, patch })
  return { ...expense, transactionId: made.id, budgetPageId }
}

/** Deletes the transaction that stands for an expense. */
export async function unmirrorExpense({ transactionId, budgetPageId }: Link): Promise<void> {
  if (transactionId && budgetPageId) await transactions.page(budgetPageId).delete.mutateAsync(transactionId)
}
