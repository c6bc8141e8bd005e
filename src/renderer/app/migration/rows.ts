import { noLinks, type Links, type SampleRow } from '@samples/links'
import { todayISO } from '@/lib/dates'
import { recordsOf } from '../features'

/** Page types that keep no rows on the server. */
const WITHOUT_ROWS = ['dashboard']

type Examples = (today: string, links: Links) => SampleRow[]

/** Older versions kept no rows: a page of one of these types showed its examples at every start. */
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
  /** Made a moment ago, so nobody can have written anything there. */
  fresh: boolean
}

/** Fills a copied page with the rows of the local one and answers how many there are. */
export async function copyRows({ typeId, serverId, fresh }: RowsToCopy): Promise<number> {
  const load = recordsOf(typeId)
  const loadExamples = LOCAL_ROWS[typeId]
  if (!load || !loadExamples) return 0
  const { provider, fromWire } = await load()

  const there = fresh ? [] : (await provider.list(serverId)).filter(({ isSample }) => !isSample)
  // The user's own rows stay: those of an attempt whose answer got lost, or what was written elsewhere since.
  if (there.length > 0) return there.length
  const examples = await loadExamples()
  // The pages that they could name have other ids here.
  const rows = examples(todayISO(), noLinks).map((row) => ({ ...fromWire(row), isSample: false }))
  return (await provider.replace(serverId, rows)).length
}

/** Whether the server's page holds example rows at most. False also when that cannot be found out. */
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
