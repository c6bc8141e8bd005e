import type { Transaction } from '@/features/budget/model'
import type { BudgetCategory } from '@/features/budget/settings'
import type { Trip, TripExpense } from '../model'

/** Under which a budget page files the expenses of trips. */
export const TRAVEL_CATEGORY: BudgetCategory = { id: 'travel', label: 'Travel', color: 'sky', limit: null }

const TRIP_PART = 'Trip: '

/** An expense's own notes, without the trip that ended them before. */
function ownNotes(notes: string): string {
  const at = notes.indexOf(TRIP_PART, notes.lastIndexOf('\n') + 1)
  return (at < 0 ? notes : notes.slice(0, at).trimEnd().replace(/·$/, '')).trim()
}

export const nameOf = ({ name }: Pick<TripExpense, 'name'>) => name || 'Trip expense'

type Named = Pick<Trip, 'title' | 'destination'>

/** What a transaction says that stands for an expense. */
export function transactionOf(expense: TripExpense, { title, destination }: Named) {
  const trip = TRIP_PART + (title || destination || 'Untitled trip')
  const notes = ownNotes(expense.notes)
  return {
    kind: 'expense',
    name: nameOf(expense),
    amount: expense.amount,
    date: expense.date,
    categoryId: TRAVEL_CATEGORY.id,
    notes: notes ? `${notes} · ${trip}` : trip,
  } satisfies Partial<Transaction>
}
