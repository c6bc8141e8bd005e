import { queryClient } from '@/lib/queryClient'
import { fetchTree } from '../spaces/SpacesProvider'
import { findPage } from '../spaces/tree'
import type { Page, PageTypeId } from '../types'
import type { FieldKind, FieldKinds } from './fieldKinds'
import type { AnyRecords } from './records'
import type { RecordRow } from './types'

/** The rows of all page types. They are fetched before any row leaves: each of them may name it. */
let fetchAll: () => Promise<readonly AnyRecords[]> = () =>
  Promise.reject(new Error('Nobody has said which rows there are'))

export const setAllRecords = (fetch: typeof fetchAll) => void (fetchAll = fetch)

interface Move {
  /** The row's id before. */
  from: string
  /** The row's id now, and its page. */
  to: string
  page: Page
}

type Fields = Readonly<Record<string, unknown>>

function followLink(link: Fields, kinds: FieldKinds, { from, to, page }: Move): Fields {
  const now = (name: string, value: unknown) => {
    switch (kinds[name]) {
      case 'row':
        return value === from ? to : value
      case 'page':
        return page.id
      case 'pageName':
        return page.name
      case 'rowName':
        // An event goes by its calendar, anything else by its own title.
        return link['kind'] === 'calendar' ? page.name : value
      default:
        return value
    }
  }
  return Object.fromEntries(Object.entries(link).map(([name, value]) => [name, now(name, value)]))
}

/** The value with all links in it that name the row where it was; the very same value where there are none. */
function follow(value: unknown, kind: FieldKind | undefined, move: Move): unknown {
  if (typeof kind !== 'object' || typeof value !== 'object' || value === null) return value
  if (Array.isArray(value)) {
    const parts = value.map((part) => follow(part, kind, move))
    return parts.some((part, at) => part !== value[at]) ? parts : value
  }
  const fields = value as Fields
  if (Object.keys(kind).some((name) => kind[name] === 'row' && fields[name] === move.from))
    return followLink(fields, kind, move)
  const parts = Object.entries(fields).map(([name, part]) => [name, follow(part, kind[name], move)] as const)
  return parts.some(([name, part]) => part !== fields[name]) ? Object.fromEntries(parts) : value
}

/** Whether anything in a row names another one. Thousands of long notes are asked, while the user goes on. */
export function isNamed(value: unknown, id: string): boolean {
  if (typeof value !== 'object' || value === null) return value === id
  for (const name in value) if (isNamed((value as Fields)[name], id)) return true
  return false
}

/** What changes in a row that names the one that has moved. */
function changeOf(row: RecordRow, written: FieldKinds, move: Move): Partial<RecordRow> {
  const before = row as unknown as Fields
  const after = Object.entries(follow(row, written, move) as Fields)
  return Object.fromEntries(after.filter(([name, value]) => value !== before[name]))
}

/**
 * Updates every link to a row that moves to another page, where it gets a new id. Rejects when the server does not
 * answer: the row must then stay where it is, or its links would break.
 */
export async function updateLinks(
  type: PageTypeId,
  from: string,
  to: string,
  toPageId: string,
): Promise<void> {
  const naming = (await fetchAll()).filter(({ linksTo }) => linksTo.includes(type))
  // A move that goes on after a restart may be faster than the sidebar.
  const tree = await fetchTree(queryClient)
  const page = findPage(tree, toPageId)?.page
  if (!page) return
  const move = { from, to, page }
  const pages = tree.flatMap((space) => space.pages)
  // What names the row may be moving, too, and wait for its own links, so nothing here waits for other writes.
  await Promise.all(
    naming.flatMap((records) =>
      pages
        .filter(({ typeId }) => typeId === records.name)
        .map(({ id: pageId }) =>
          records
            .page(pageId)
            .updateAll((row) => (isNamed(row, from) ? changeOf(row, records.written, move) : {})),
        ),
    ),
  )
}
