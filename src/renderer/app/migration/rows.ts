import { covers } from '@/features/bookshelf/covers'
import type { RecordRow } from '@/workspace/records/types'
import { recordsOf } from '../features'

/** Page types that keep no rows on the server. */
const WITHOUT_ROWS = ['dashboard']

/** No local workspace has ever kept any, so all that could be copied are examples. */
const NEVER_LOCAL = 'trips'

interface RowsToCopy {
  typeId: string
  localId: string
  serverId: string
  /** Made a moment ago, so nobody can have written anything there. */
  fresh: boolean
}

/** Fills a copied page with the rows of the local one and answers how many there are. */
export async function copyRows({ typeId, localId, serverId, fresh }: RowsToCopy): Promise<number> {
  const load = recordsOf(typeId)
  if (!load || typeId === NEVER_LOCAL) return 0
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
    if ((book as { cover?: boolean }).cover && id && id !== book.id) covers.copy(book.id, id)
  })
}

/** Whether the server's page holds example rows at most. False also when that cannot be found out. */
export async function holdsOnlyExamples(typeId: string, pageId: string): Promise<boolean> {
  const load = recordsOf(typeId)
  if (!load) return WITHOUT_ROWS.includes(typeId)
  try {
    const { apiProvider } = await load()
    return (await apiProvider.list(pageId)).every(({ isSample }) => isSample)
  } catch {
    return false
  }
}
