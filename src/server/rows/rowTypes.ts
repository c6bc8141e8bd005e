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

export const rowTypes: readonly RowType[] = [
  tasks,
  goals,
  notes,
  events,
  sessions,
  habits,
  transactions,
  books,
  trips,
]
