import { copyCover } from '@/features/bookshelf/covers'
import type { Records } from '@/workspace/records/records'
import type { RecordProvider, RecordRow } from '@/workspace/records/types'

interface Providers {
  /** The rows of this machine. */
  mock: RecordProvider<RecordRow>
  /** The rows on the server. */
  apiProvider: RecordProvider<RecordRow>
}

/** Rows are only handed from one provider to the other of the same type, so their fields need not be known here. */
const providers = <Row extends RecordRow>({ mock, apiProvider }: Records<Row>) =>
  ({ mock, apiProvider }) as unknown as Providers

/** Both providers of every page type with rows, loaded when a page of the type is copied. */
const PROVIDERS: Readonly<Record<string, (() => Promise<Providers>) | undefined>> = {
  tasks: async () => providers((await import('@/features/tasks/data')).tasks),
  goals: async () => providers((await import('@/features/goals/data')).goals),
  calendar: async () => providers((await import('@/features/calendar/data')).events),
  notes: async () => providers((await import('@/features/notes/data')).notes),
  habits: async () => providers((await import('@/features/habits/data')).habits),
  budget: async () => providers((await import('@/features/budget/data')).transactions),
  bookshelf: async () => providers((await import('@/features/bookshelf/data')).books),
  focus: async () => providers((await import('@/features/focus/data')).sessions),
}

/** Page types of this version that keep no rows on the server. */
const WITHOUT_ROWS = ['dashboard', 'trips']

interface RowsToCopy {
  typeId: string
  localId: string
  serverId: string
  /** Made a moment ago, so nobody can have written anything there. */
  fresh: boolean
}

/** Fills a copied page with the rows of the local one and answers how many there are. */
export async function copyRows({ typeId, localId, serverId, fresh }: RowsToCopy): Promise<number> {
  const load = PROVIDERS[typeId]
  if (!load) return 0
  const { mock, apiProvider } = await load()
  const rows = await mock.list(localId)
  if (rows.length === 0) return 0

  const there = fresh ? [] : (await apiProvider.list(serverId)).filter(({ isSample }) => !isSample)
  // The user's own rows stay: those of an attempt whose answer got lost, or what was written elsewhere since.
  const stored =
    there.length > 0
      ? there
      : await apiProvider.replace(
          serverId,
          rows.map((row) => ({ ...row, isSample: false })),
        )
  if (typeId === 'bookshelf') remapBookCovers(rows, stored)
  return stored.length
}

/** Cover pictures lie here under their books' ids. The server keeps the order of the books. */
function remapBookCovers(local: readonly RecordRow[], stored: readonly RecordRow[]) {
  if (local.length !== stored.length) return
  local.forEach((book, place) => {
    const id = stored[place]?.id
    if ((book as { cover?: boolean }).cover && id && id !== book.id) copyCover(book.id, id)
  })
}

/** Whether the server's page holds example rows at most. False also when that cannot be found out. */
export async function holdsOnlyExamples(typeId: string, pageId: string): Promise<boolean> {
  const load = PROVIDERS[typeId]
  if (!load) return WITHOUT_ROWS.includes(typeId)
  try {
    const { apiProvider } = await load()
    return (await apiProvider.list(pageId)).every(({ isSample }) => isSample)
  } catch {
    return false
  }
}
