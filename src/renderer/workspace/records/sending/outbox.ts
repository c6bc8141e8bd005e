import { accountId } from '@/lib/server/session'
import { readJson, removeText, storedKeys, writeJson } from '@/lib/storage'
import { migrateChange } from './migrateChange'

/** A change as it is stored on this machine when the window closes before the server has confirmed it. */
export interface PendingChange {
  /** The key that it is sent with. */
  id: string
  /** The query key of the list that it changes, as one text. */
  list: string
  /** Who was signed in when it was made. It waits for them, and is given to nobody else. */
  account?: string | undefined
  /** Counts up from change to change. */
  at: number
  /** How `change` is written down. */
  version: number
  /** Only whoever has written it can read it. Nothing where there was no room for it. */
  change?: unknown
  /** What it is about, for its user. */
  name?: string | undefined
  /** The server has taken it, and only what it brings along is not done. */
  isTaken?: boolean | undefined
  /** Why the server did not take it: then only the user has it sent again. */
  refusal?: string | undefined
  /** It would never take it. */
  isFinal?: boolean | undefined
}

export interface Refusal {
  refusal: string
  isFinal: boolean
}

/** What a change is about, for a user who has to decide about it. */
export interface ChangeSummary {
  /** The row or page by its name, with what was to happen to it unless it was written in. */
  name: string
  /** What was typed. */
  text: string
}

/** How a change is kept. It is described late: a row may get its id meanwhile. */
export interface OutboxEntry extends Pick<PendingChange, 'id' | 'list'> {
  serialize: () => unknown
  summary: () => ChangeSummary
  /** The row or page that it changes, by the id that it has now. */
  target?: (() => string) | undefined
}

export const VERSION = 1

const NO_ROOM = 'There was no room on this device to keep it while the window was closed.'

const KEY = 'nuvra:unsent-changes'

/** Every change has its own storage key: windows that close at the same moment would overwrite a shared one. */
export const storageKeyOf = (changeId: string) => `${KEY}:${changeId}`

/** The changes that this window is sending or asks its user about. */
const entries = new Map<string, () => PendingChange>()
/** The window closes, or its user signs out. From then on a failed request is no refusal. */
let closing: 'window' | 'account' | null = null

let last = 0
const nextMoment = () => (last = Math.max(last + 1, Date.now()))

/** In the order in which they were made, since later ones may need earlier ones. */
function read(): PendingChange[] {
  const together = readJson(KEY)
  if (Array.isArray(together)) {
    // An earlier version has left them in one place.
    removeText(KEY)
    for (const change of together as Parameters<typeof migrateChange>[0][])
      write({ ...migrateChange(change), at: nextMoment() })
  }
  const places = storedKeys().filter((key) => key.startsWith(storageKeyOf('')))
  const changes = places.map((key) => readJson(key) as PendingChange | undefined)
  return changes.filter((change) => change !== undefined).sort((one, other) => one.at - other.at)
}

const lengthOf = ({ change }: PendingChange) => (change === undefined ? 0 : JSON.stringify(change).length)

/** What is too long for this machine goes without its content: the rest stays, and the user hears of it. */
function write(change: PendingChange) {
  let kept = change
  while (!writeJson(storageKeyOf(kept.id), kept)) {
    const [longest = kept] = [kept, ...read()].sort((one, other) => lengthOf(other) - lengthOf(one))
    if (longest.change === undefined) return
    const bare = { ...longest, change: undefined, refusal: NO_ROOM }
    if (longest.id === kept.id) kept = bare
    else if (!writeJson(storageKeyOf(bare.id), bare)) return
  }
}

function saveEntries() {
  for (const describe of entries.values()) write(describe())
}

/** Puts a change into the outbox, which survives the window. */
export function addEntry(
  { id, list, serialize, summary }: OutboxEntry,
  state: Pick<PendingChange, 'isTaken'> | Refusal = {},
): () => PendingChange {
  const [account, at] = [accountId(), nextMoment()]
  const unsent = () => ({
    id,
    list,
    account,
    at,
    version: VERSION,
    change: serialize(),
    name: summary().name,
    ...state,
  })
  entries.set(id, unsent)
  if (closing) write(unsent())
  return unsent
}

/** The server has confirmed it. That is stored at once: a window that is killed fires no event. */
export const markConfirmed = (kept: OutboxEntry): void => write(addEntry(kept, { isTaken: true })())

/** Keeps a change that cannot be read as it is. */
export const addUnreadable = (change: PendingChange) => entries.set(change.id, () => change)

export function removeEntry(changeId: string): void {
  entries.delete(changeId)
  removeText(storageKeyOf(changeId))
  // Pending changes to a row that has just been created now know its id, and are stored again with it.
  if (closing) saveEntries()
}

/** The account is gone for good. */
export function forgetAccount(account: string): void {
  for (const change of read()) if (change.account === account) removeText(storageKeyOf(change.id))
}

/** The user has deleted a page, and with it whatever was to happen there. */
export function forgetPage(pageId: string): void {
  for (const { id, list } of read()) if (list.includes(JSON.stringify(pageId))) removeText(storageKeyOf(id))
}

export const isClosing = () => closing !== null

/** Leaves a change that is kept to the next start. */
export const releaseEntry = (changeId: string) => entries.delete(changeId)

/** Leaves everything to the next time that its account is signed in. */
export function leaveAccount(): void {
  closing = 'account'
  saveEntries()
  entries.clear()
}

export const enterAccount = () => void (closing = null)

/** The changes to a list that an earlier window left behind, of all accounts. */
export const pendingIn = (list: string): PendingChange[] =>
  read().filter((change) => change.list === list && !entries.has(change.id))

/** The query keys of the lists for which an earlier window left changes behind. */
export const pendingLists = (): string[][] =>
  [...new Set(read().map(({ list }) => list))].map((list) => JSON.parse(list) as string[])

// A reload aborts pending requests before it fires "pagehide".
addEventListener('beforeunload', saveEntries)
addEventListener('pagehide', () => {
  closing ??= 'window'
  saveEntries()
})
addEventListener('pageshow', () => {
  if (closing === 'window') closing = null
})
