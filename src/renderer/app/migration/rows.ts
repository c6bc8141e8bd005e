import { noLinks, type Links, type SampleRow } from '@samples/links'
import { todayISO } from '@/lib/dates'
import { recordsOf } from '../features'

/** Page types without rows on the server. */
const WITHOUT_ROWS = ['dashboard']

type Examples = (today: string, links: Links) => SampleRow[]

/** The examples of page types whose rows older versions did not store: they showed these examples at every start. */
const LOCAL_ROWS: Readonly<Partial<Record<string, () => Promise<Examples>>>> = {
  tasks: async () => (await import('@samples/tasks')).sampleTasks,
  habits: async () => (await import('@samples/habits')).sampleHabits,
  goals: async () => (await import('@samples/goals')).sampleGoals,
  notes: async () => (await import('@samples/notes')).sampleNotes,
  budget: async () => (await import('@samples/transactions')).sampleTransactions,
  bookshelf: async () => (await import('@samples/books')).sampleBooks,
  focus: async () => (await import('@samples/sessions')).sampleSessions,
}

interface RowsToCopy {
  typeId: string
  serverId: string
  /** The page was created a moment ago, so nobody can have written anything there. */
  isNew: boolean
}

/** Fills a copied page with the rows of the local one, and returns their number. */
export async function copyRows({ typeId, serverId, isNew }: RowsToCopy): Promise<number> {
  const load = recordsOf(typeId)
  const loadExamples = LOCAL_ROWS[typeId]
  if (!load || !loadExamples) return 0
  const { provider, fromWire } = await load()

  const ownRows = isNew ? [] : (await provider.list(serverId)).filter(({ isSample }) => !isSample)
  // The user's own rows stay. They come from an attempt whose response was lost, or were added elsewhere since.
  if (ownRows.length > 0) return ownRows.length
  const examples = await loadExamples()
  // Without links: the pages to which they would lead have other ids here.
  const rows = examples(todayISO(), noLinks).map((row) => ({ ...fromWire(row), isSample: false }))
  return (await provider.replace(serverId, rows)).length
}

/** Whether a page on the server has no rows other than examples. Also false if that cannot be found out. */
export async function holdsOnlyExamples(typeId: string, pageId: string): Promise<boolean> {
  const load = recordsOf(typeId)
  if (!load) return WITHOUT_ROWS.includes(typeId)
  try {
    const { provider } = await load()
    return (await provider.list(pageId)).every(({ isSample }) => isSample)
  } catch {
    return false
  }
}
