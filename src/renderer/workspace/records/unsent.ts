import { ApiError } from '@/lib/api'
import { randomId } from '@/lib/ids'
import { readJson, removeText, writeJson } from '@/lib/storage'

/** A change to one row, as it is kept on this machine when the page goes before the server has answered. */
export interface UnsentChange {
  id: string
  /** The query key of the row's list, as one text. */
  list: string
  kind: 'create' | 'update' | 'delete'
  rowId: string
  /** The new row, or the fields of an update. */
  fields: Record<string, unknown>
  /** What a changed or deleted row held before; null when that is not known. */
  before: Record<string, unknown> | null
}

const KEY = 'nuvra:unsent-rows'

/** The changes whose answers are awaited. They are described late: a row may get its id meanwhile. */
const open = new Map<string, () => Omit<UnsentChange, 'id'>>()
/** What this page has taken up from an earlier one; a failure leaves it to the next start. */
const taken = new Set<string>()
let leaving = false

const read = () => {
  const stored = readJson(KEY)
  return Array.isArray(stored) ? (stored as UnsentChange[]) : []
}

function write(changes: readonly UnsentChange[]) {
  if (changes.length > 0) writeJson(KEY, changes)
  else removeText(KEY)
}

function keepOpen() {
  if (open.size === 0) return
  const others = read().filter(({ id }) => !open.has(id))
  write([...others, ...[...open].map(([id, describe]) => ({ id, ...describe() }))])
}

export function forget(changeId: string): void {
  const stored = read()
  if (stored.some(({ id }) => id === changeId)) write(stored.filter(({ id }) => id !== changeId))
}

/** The server has said no, and would say it again. */
const isRefusal = (error: unknown) =>
  error instanceof ApiError && error.status < 500 && ![401, 408, 429].includes(error.status)

/** Makes a change that outlives the page: unless it is answered in time, the next start makes it again. */
export async function follow<Result>(
  describe: () => Omit<UnsentChange, 'id'>,
  send: () => Promise<Result>,
  id = randomId(),
): Promise<Result> {
  open.set(id, describe)
  if (leaving) keepOpen()
  try {
    const result = await send()
    open.delete(id)
    forget(id)
    return result
  } catch (error) {
    open.delete(id)
    if (isRefusal(error)) forget(id)
    throw error
  } finally {
    // Changes to a new row that wait behind its making know its id now.
    if (leaving) keepOpen()
  }
}

/** The changes that an earlier page left behind in a list. */
export const unsentIn = (list: string): UnsentChange[] =>
  read().filter((change) => change.list === list && !open.has(change.id) && !taken.has(change.id))

/** Gives each of them out once. */
export function takeUnsent(list: string): UnsentChange[] {
  const left = unsentIn(list)
  for (const { id } of left) taken.add(id)
  return left
}

/** The query keys of the lists in which an earlier page left changes behind. */
export const unsentLists = (): string[][] =>
  [...new Set(read().map(({ list }) => list))].map((list) => JSON.parse(list) as string[])

// A reload cuts off the requests that are under way before it says that the page goes.
addEventListener('beforeunload', keepOpen)
addEventListener('pagehide', () => {
  leaving = true
  keepOpen()
})
addEventListener('pageshow', () => (leaving = false))
