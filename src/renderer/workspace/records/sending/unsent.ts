import { accountId } from '@/lib/server/session'
import { readJson, removeText, writeJson } from '@/lib/storage'
import type { PackedChange, RowChange } from '../merge/change'

/** A change, as it is kept on this machine when the page goes before the server has taken it. */
export interface UnsentChange extends RowChange<object> {
  id: string
  /** The query key of the row's list, as one text. */
  list: string
  /** A change to the whole list, in place of one row's. */
  rows?: PackedChange | undefined
  /** Who was signed in when it was made. It waits for them, and is given to nobody else. */
  account?: string | undefined
  /** How much is added to what only the server writes. */
  amount?: number | undefined
  /** A new row as it was sent first, where it has been changed while it waited. */
  first?: object | undefined
  /** The page that the row moves to, where it becomes `after`. */
  toPageId?: string | undefined
  /** The server has taken it, and only what it brings along is not done. */
  isTaken?: boolean | undefined
  /** Why the server did not take it: then only the user has it sent again. */
  refusal?: string | undefined
}

const KEY = 'nuvra:unsent-changes'

/** What the server has not taken yet. It is described late: a row may get its id meanwhile. */
const open = new Map<string, () => UnsentChange>()
/** What this page has taken up from an earlier one. */
const taken = new Set<string>()
/** With the page, or with its account: then nothing that fails may be taken for refused any more. */
let leaving: 'page' | 'account' | null = null

const read = () => {
  const stored = readJson(KEY)
  return Array.isArray(stored) ? (stored as UnsentChange[]) : []
}

function write(changes: readonly UnsentChange[]) {
  if (changes.length === 0) removeText(KEY)
  // A long file may be more than there is room for. What else waits must not go with it.
  else if (!writeJson(KEY, changes))
    writeJson(
      KEY,
      changes.filter(({ rows }) => !rows),
    )
}

function keepOpen() {
  if (open.size === 0) return
  const others = read().filter(({ id }) => !open.has(id))
  write([...others, ...[...open.values()].map((describe) => describe())])
}

/** Has a change outlive the page for as long as it is not forgotten. */
export function hold(id: string, describe: () => UnsentChange): void {
  const account = accountId()
  open.set(id, () => ({ ...describe(), account }))
  if (leaving) keepOpen()
}

/** Keeps a change at once: a page that is killed says nothing before it goes. */
export function keep(changeId: string): void {
  const describe = open.get(changeId)
  if (describe) write([...read().filter(({ id }) => id !== changeId), describe()])
}

export function forget(changeId: string): void {
  open.delete(changeId)
  const stored = read()
  if (stored.some(({ id }) => id === changeId)) write(stored.filter(({ id }) => id !== changeId))
  // Changes to a new row that wait behind its making know its id now.
  if (leaving) keepOpen()
}

/** Whether the user has yet to decide about a change to this row that the server refused. */
export const isRefused = (rowId: string): boolean =>
  [...open.values()].some((describe) => {
    const { refusal, before, after } = describe()
    return refusal !== undefined && before !== null && after?.id === rowId
  })

export const isLeaving = () => leaving !== null

/** Leaves a change that is kept to the next start. */
export const leave = (changeId: string) => open.delete(changeId)

/** Leaves everything to the next time that its account is signed in. */
export function leaveAccount(): void {
  leaving = 'account'
  keepOpen()
  open.clear()
  taken.clear()
}

export const enterAccount = () => void (leaving = null)

/** The changes that an earlier page left behind in a list, whoever made them. */
export const unsentIn = (list: string): UnsentChange[] =>
  read().filter((change) => change.list === list && !open.has(change.id) && !taken.has(change.id))

/** Gives each of those that the account has made out once. What has no author is given to nobody. */
export function takeUnsent(list: string, account: string): UnsentChange[] {
  const left = unsentIn(list).filter((change) => change.account === account)
  for (const { id } of left) taken.add(id)
  return left
}

/** The query keys of the lists in which an earlier page left changes behind. */
export const unsentLists = (): string[][] =>
  [...new Set(read().map(({ list }) => list))].map((list) => JSON.parse(list) as string[])

// A reload cuts off the requests that are under way before it says that the page goes.
addEventListener('beforeunload', keepOpen)
addEventListener('pagehide', () => {
  leaving ??= 'page'
  keepOpen()
})
addEventListener('pageshow', () => {
  if (leaving === 'page') leaving = null
})
