import type { Transaction } from '@/features/budget/model'
import type { BudgetCategory } from '@/features/budget/settings'
import { titleOf, type Trip, type TripExpense } from '../model'

/** The category that trip expenses have on a Budget page. */
export const TRAVEL_CATEGORY: BudgetCategory = { id: 'travel', label: 'Travel', color: 'sky', limit: null }

const TRIP_PART = 'Trip: '
const LETTER = '[\\p{L}\\p{M}\\p{N}]'

/** The notes of an expense without the name of a trip at their end. */
function ownNotes(notes: string): string {
  const at = notes.indexOf(TRIP_PART, notes.lastIndexOf('\n') + 1)
  return (at < 0 ? notes : notes.slice(0, at).trimEnd().replace(/·$/, '')).trim()
}

export const nameOf = ({ name }: Pick<TripExpense, 'name'>) => name.trim() || 'Trip expense'

/** The name of a trip in the notes of transactions. */
export const tripNameOf = ({ title, destination }: Pick<Trip, 'title' | 'destination'>) =>
  titleOf({ title: title.trim() || destination })

/** Replaces older names of a trip in the notes of a transaction. */
export function withTripName(notes: string, name: string, before: ReadonlySet<string>): string {
  // Longer names come first, since one name may be the beginning of another.
  const names = [name, ...before]
    .sort((one, other) => other.length - one.length)
    .map((each) => each.replace(/[$()*+.?[\\\]^{|}]/g, '\\$&'))
  const part = new RegExp(`(?<!${LETTER})${TRIP_PART}(?:${names.join('|')})(?!${LETTER})`, 'gu')
  return notes.replace(part, () => TRIP_PART + name)
}

/** The fields of a transaction that come from its expense and trip. */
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
