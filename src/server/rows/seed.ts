import { sampleBooks } from '../../../samples/books.ts'
import { sampleEvents } from '../../../samples/events.ts'
import { sampleGoals } from '../../../samples/goals.ts'
import { sampleHabits } from '../../../samples/habits.ts'
import { noLinks, type Links, type SampleLink, type SampleRow } from '../../../samples/links.ts'
import { sampleNotes } from '../../../samples/notes.ts'
import { sampleSessions } from '../../../samples/sessions.ts'
import { sampleTasks } from '../../../samples/tasks.ts'
import { sampleTransactions } from '../../../samples/transactions.ts'
import { sampleTrips } from '../../../samples/trips.ts'
import type { Database } from '../store/database.ts'
import { newRow, ownFields } from './rows.ts'
import { createRowStore } from './store.ts'
import type { Row, RowType } from './type.ts'
import { books } from './types/books.ts'
import { events } from './types/events.ts'
import { goals } from './types/goals.ts'
import { habits } from './types/habits.ts'
import { notes } from './types/notes.ts'
import { sessions } from './types/sessions.ts'
import { tasks } from './types/tasks.ts'
import { transactions } from './types/transactions.ts'
import { trips } from './types/trips.ts'

/** Rows come after those that they name. */
const EXAMPLES: readonly [RowType, (today: string, links: Links) => SampleRow[]][] = [
  [goals, sampleGoals],
  [tasks, sampleTasks],
  [events, sampleEvents],
  [notes, sampleNotes],
  [sessions, sampleSessions],
  [habits, sampleHabits],
  [transactions, sampleTransactions],
  [books, sampleBooks],
  [trips, sampleTrips],
]

const complete = (type: RowType, sample: SampleRow) => ({
  ...newRow(type, sample, sample.created_at),
  ...ownFields(type, sample),
})

/** The example rows of one type. They belong to no page, so they name no other rows. */
export function examples(type: RowType, today: string): Row[] {
  const samples = EXAMPLES.find(([other]) => other === type)?.[1](today, noLinks) ?? []
  return samples.map((sample) => ({ ...complete(type, sample), id: sample.id }))
}

interface SeededPage {
  id: string
  typeId: string
}

/** Fills new pages with the example rows of their type; rows that name others find them on these pages. */
export function seedRows(db: Database, accountId: string, pages: readonly SeededPage[], today: string) {
  const rows = createRowStore(db)
  const nameOf = db
    .prepare(
      `SELECT s.name || ' / ' || p.name FROM pages p JOIN spaces s ON s.id = p.space_id WHERE p.id = ?`,
    )
    .pluck()
  const made = new Map<string, SampleLink>()
  for (const { id, typeId } of pages) {
    made.set(typeId, { pageId: id, rowId: null, label: nameOf.get(id) as string })
  }
  const links: Links = (type, id) => made.get(id ? `${type} ${id}` : type) ?? null

  for (const [type, samples] of EXAMPLES) {
    for (const page of pages.filter(({ typeId }) => typeId === type.name)) {
      for (const sample of samples(today, links)) {
        const rowId = rows.add(type, accountId, page.id, complete(type, sample))
        made.set(`${type.name} ${sample.id}`, { pageId: page.id, rowId, label: '' })
      }
    }
  }
}
