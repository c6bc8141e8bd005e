import type { RowType } from './type.ts'
import { books } from './types/books.ts'
import { events } from './types/events.ts'
import { goals } from './types/goals.ts'
import { habits } from './types/habits.ts'
import { notes } from './types/notes.ts'
import { sessions } from './types/sessions.ts'
import { tasks } from './types/tasks.ts'
import { transactions } from './types/transactions.ts'
import { trips } from './types/trips.ts'

/** New accounts get their example rows in this order, since rows can only link to rows that exist already. */
export const rowTypes: readonly RowType[] = [
  goals,
  tasks,
  events,
  notes,
  sessions,
  habits,
  transactions,
  books,
  trips,
]
