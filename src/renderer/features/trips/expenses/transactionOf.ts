import type { Transaction } from '@/features/budget/model'
import type { BudgetCategory } from '@/features/budget/settings'
import { titleOf, type Trip, type TripExpense } from '../model'

/** Under which a budget page files the expenses of trips. */
export const TRAVEL_CATEGORY: BudgetCategory = { id: 'travel', label: 'Travel', color: 'sky', limit: null }

const TRIP_PART = 'Trip: '

/** An expense's own notes, without the trip that ended them before. */
function ownNotes(notes: string): string {
  const at = notes.indexOf(TRIP_PART, notes.lastIndexOf('\n') + 1)
  return (at < 0 ? notes : notes.slice(0, at).trimEnd().replace(/·$/, '')).trim()
}

export const nameOf = ({ name }: Pick<TripExpense, 'name'>) => name.trim() || 'Trip expense'

/** What a transaction says that stands for an expense. */
export function transactionOf(expense: TripExpense, trip: Pick<Trip, 'title' | 'destination'>) {
  const from = TRIP_PART + titleOf({ title: trip.title.trim() || trip.destination })
  const notes = ownNotes(expense.notes)
  return {
    kind: 'expense',
    name: nameOf(expense),
    amount: expense.amount,
    date: expense.date,
    categoryId: TRAVEL_CATEGORY.id,
    notes: notes ? `${notes} · ${from}` : from,
  } satisfies Partial<Transaction>
}
