import { queryClient } from '@/lib/queryClient'
import { fetchTree } from '../spaces/SpacesProvider'
import { findPage } from '../spaces/tree'
import type { Page, PageTypeId } from '../types'
import type { FieldKind, FieldKinds } from './fieldKinds'
import type { AnyRecords } from './records'
import type { RecordRow } from './types'

/**
 * Loads the records of all page types, since rows of any type may link to a row that moves. The app sets it at the
 * start.
 */
let fetchAll: () => Promise<readonly AnyRecords[]> = () =>
  Promise.reject(new Error('Nobody has said which rows there are'))

export const setAllRecords = (fetch: typeof fetchAll) => void (fetchAll = fetch)

interface Move {
  /** The old id of the row. */
  from: string
  /** The new id of the row, and its new page. */
  to: string
  page: Page
}

type Fields = Readonly<Record<string, unknown>>

function updateLink(link: Fields, kinds: FieldKinds, { from, to, page }: Move): Fields {
  const now = (name: string, value: unknown) => {
    switch (kinds[name]) {
      case 'row':
        return value === from ? to : value
      case 'page':
        return page.id
      case 'pageName':
        return page.name
      case 'rowName':
        // A link to an event shows the name of its calendar page, any other link the title of its row.
        return link['kind'] === 'calendar' ? page.name : value
      default:
        return value
    }
  }
  return Object.fromEntries(Object.entries(link).map(([name, value]) => [name, now(name, value)]))
}

/** Updates all links to the row inside a value. Returns the same object when there are none. */
function updateLinksIn(value: unknown, kind: FieldKind | undefined, move: Move): unknown {
  if (typeof kind !== 'object' || typeof value !== 'object' || value === null) return value
  if (Array.isArray(value)) {
    const parts = value.map((part) => updateLinksIn(part, kind, move))
    return parts.some((part, at) => part !== value[at]) ? parts : value
  }
  const fields = value as Fields
  if (Object.keys(kind).some((name) => kind[name] === 'row' && fields[name] === move.from))
    return updateLink(fields, kind, move)
  const parts = Object.entries(fields).map(
    ([name, part]) => [name, updateLinksIn(part, kind[name], move)] as const,
  )
  return parts.some(([name, part]) => part !== fields[name]) ? Object.fromEntries(parts) : value
}

/**
 * Whether a value contains an id anywhere. It runs on thousands of long notes while the user works, so it has to be
 * fast.
 */
export function containsId(value: unknown, id: string): boolean {
  if (typeof value !== 'object' || value === null) return value === id
  for (const name in value) if (containsId((value as Fields)[name], id)) return true
  return false
}

/** The fields of a row that change because its links to the moved row are updated. */
function patchFor(row: RecordRow, written: FieldKinds, move: Move): Partial<RecordRow> {
  const before = row as unknown as Fields
  const after = Object.entries(updateLinksIn(row, written, move) as Fields)
  return Object.fromEntries(after.filter(([name, value]) => value !== before[name]))
}

/**
 * Updates every link to a row that moves to another page, where it gets a new id. Rejects when the server does not
 * respond: the row must then stay where it is, or its links would break.
 */
export async function updateLinks(
  type: PageTypeId,
  from: string,
  to: string,
  toPageId: string,
): Promise<void> {
  const linking = (await fetchAll()).filter(({ linksTo }) => linksTo.includes(type))
  // After a restart, a resumed move may run before the sidebar has loaded the pages.
  const tree = await fetchTree(queryClient)
  const page = findPage(tree, toPageId)?.page
  if (!page) return
  const move = { from, to, page }
  const pages = tree.flatMap((space) => space.pages)
  // `updateAll` does not wait for other writes: a row with such a link may be moving as well, and then each move would
  // wait for the other.
  await Promise.all(
    linking.flatMap((records) =>
      pages
        .filter(({ typeId }) => typeId === records.name)
        .map(({ id: pageId }) =>
          records
            .page(pageId)
            .updateAll((row) => (containsId(row, from) ? patchFor(row, records.written, move) : {}), from),
        ),
    ),
  )
}
