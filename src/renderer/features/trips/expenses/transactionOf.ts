import type { Transaction } from '@/features/budget/model'
import type { BudgetCategory } from '@/features/budget/settings'
import { titleOf, type Trip, type TripExpense } from '../model'

/** Under which a budget page files the expenses of trips. */
export const TRAVEL_CATEGORY: BudgetCategory = { id: 'travel', label: 'Travel', color: 'sky', limit: null }

const TRIP_PART = 'Trip: '
const LETTER = '[\\p{L}\\p{M}\\p{N}]'

/** An expense's own notes, without the trip that ended them before. */
function ownNotes(notes: string): string {
  const at = notes.indexOf(TRIP_PART, notes.lastIndexOf('\n') + 1)
  return (at < 0 ? notes : notes.slice(0, at).trimEnd().replace(/·$/, '')).trim()
}

export const nameOf = ({ name }: Pick<TripExpense, 'name'>) => name.trim() || 'Trip expense'

/** What transactions call a trip. */
export const tripNameOf = ({ title, destination }: Pick<Trip, 'title' | 'destination'>) =>
  titleOf({ title: title.trim() || destination })

/** A transaction's notes with the trip's name in place of any that it had before. */
export function withTripName(notes: string, name: string, before: ReadonlySet<string>): string {
  // One name may begin another.
  const names = [name, ...before]
    .sort((one, other) => other.length - one.length)
    .map((each) => each.replace(/[$()*+.?[\\\]^{|}]/g, '\\$&'))
  const part = new RegExp(`(?<!${LETTER})${TRIP_PART}(?:${names.join('|')})(?!${LETTER})`, 'gu')
  return notes.replace(part, () => TRIP_PART + name)
}

/** What a transaction says that stands for an expense. */
export function transactionOf(expense: TripExpense, trip: Pick<Trip, 'title' | 'destination'>) {
  const from = TRIP_PART + tripNameOf(trip)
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
