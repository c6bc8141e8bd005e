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

/** In this order new accounts are filled: examples come after those that they name. */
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
