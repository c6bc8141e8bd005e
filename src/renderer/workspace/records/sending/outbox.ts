import { accountId } from '@/lib/server/session'
import { readJson, removeText, storedKeys, writeJson } from '@/lib/storage'
import { migrateChange } from './migrateChange'

/** A change as it is stored on this machine when the window closes before the server has confirmed it. */
export interface PendingChange {
  /** The idempotency key of its request. */
  id: string
  /** The query key of the list that it changes, as JSON. */
  list: string
  /** The account that made it. No other account may send it. */
  account?: string | undefined
  /** When it was added to the outbox. In one window no two changes share this time, so changes can be sorted by it. */
  at: number
  /** The format of `change`. */
  version: number
  /** The serialized change, as `OutboxEntry.serialize` has returned it. Undefined if there was no room for it. */
  change?: unknown
  /** The name of the change that the user reads, from its `ChangeSummary`. */
  name?: string | undefined
  /** The server has confirmed the change, but its effects outside of the list are not finished. */
  isTaken?: boolean | undefined
  /** Why the change failed. It is only sent again when the user asks for it. */
  refusal?: string | undefined
  /** The server would never accept it, so the user cannot send it again. */
  isFinal?: boolean | undefined
}

export interface Refusal {
  refusal: string
  isFinal: boolean
}

/** What the user reads about a failed change. */
export interface ChangeSummary {
  /** The name of the row or page. Unless it was edited, also what was to happen to it, such as "Deleting “Milk”". */
  name: string
  /** The typed text, which the user can copy. */
  text: string
}

/** A change in the outbox. It is serialized as late as possible, since its row may get a new id until then. */
export interface OutboxEntry extends Pick<PendingChange, 'id' | 'list'> {
  serialize: () => unknown
  summary: () => ChangeSummary
  /** Returns the present id of the row or page that it changes. */
  target?: (() => string) | undefined
}

export const VERSION = 1

const NO_ROOM = 'There was no room on this device to keep it while the window was closed.'

const KEY = 'nuvra:unsent-changes'

/** Every change has its own storage key: windows that close at the same moment would overwrite a shared one. */
export const storageKeyOf = (changeId: string) => `${KEY}:${changeId}`

/** The changes that this window is sending, or that it asks the user about. */
const entries = new Map<string, () => PendingChange>()
/**
 * Set while the window closes or the user signs out. A request that gets no response then is sent at the next start.
 */
let closing: 'window' | 'account' | null = null

let last = 0
const nextMoment = () => (last = Math.max(last + 1, Date.now()))

/** Returns all stored changes in the order in which they were made, since later ones may depend on earlier ones. */
function readStored(): PendingChange[] {
  const legacy = readJson(KEY)
  if (Array.isArray(legacy)) {
    // An earlier version stored all changes under one key.
    removeText(KEY)
    for (const change of legacy as Parameters<typeof migrateChange>[0][])
      store({ ...migrateChange(change), at: nextMoment() })
  }
  const keys = storedKeys().filter((key) => key.startsWith(storageKeyOf('')))
  const changes = keys.map((key) => readJson(key) as PendingChange | undefined)
  return changes.filter((change) => change !== undefined).sort((one, other) => one.at - other.at)
}

const lengthOf = ({ change }: PendingChange) => (change === undefined ? 0 : JSON.stringify(change).length)

/**
 * Stores a change. If there is not enough room, the longest of all changes is stored without its content, and the user
 * is told so at the next start.
 */
function store(change: PendingChange) {
  let stored = change
  while (!writeJson(storageKeyOf(stored.id), stored)) {
    const [longest = stored] = [stored, ...readStored()].sort((one, other) => lengthOf(other) - lengthOf(one))
    if (longest.change === undefined) return
    const bare = { ...longest, change: undefined, refusal: NO_ROOM }
    if (longest.id === stored.id) stored = bare
    else if (!writeJson(storageKeyOf(bare.id), bare)) return
  }
}

function saveEntries() {
  for (const toPendingChange of entries.values()) store(toPendingChange())
}

/** Adds a change to the outbox. It is stored when the window closes. */
export function addEntry(
  { id, list, serialize, summary }: OutboxEntry,
  state: Pick<PendingChange, 'isTaken'> | Refusal = {},
): () => PendingChange {
  const [account, at] = [accountId(), nextMoment()]
  const toPendingChange = () => ({
    id,
    list,
    account,
    at,
    version: VERSION,
    change: serialize(),
    name: summary().name,
    ...state,
  })
  entries.set(id, toPendingChange)
  if (closing) store(toPendingChange())
  return toPendingChange
}

/**
 * Notes that the server has confirmed a change. This is stored at once, since a window that is killed fires no event.
 */
export const markConfirmed = (entry: OutboxEntry): void => store(addEntry(entry, { isTaken: true })())

/** Keeps a change exactly as it was stored, since this version cannot read it. */
export const addUnreadable = (change: PendingChange) => entries.set(change.id, () => change)

export function removeEntry(changeId: string): void {
  entries.delete(changeId)
  removeText(storageKeyOf(changeId))
  // Pending changes to a row that has just been created now know its id, so they are stored again.
  if (closing) saveEntries()
}

/** Removes the stored changes of a deleted account. */
export function forgetAccount(account: string): void {
  for (const change of readStored()) if (change.account === account) removeText(storageKeyOf(change.id))
}

/** Removes the stored changes to a page that the user has deleted. */
export function forgetPage(pageId: string): void {
  for (const { id, list } of readStored())
    if (list.includes(JSON.stringify(pageId))) removeText(storageKeyOf(id))
}

export const isClosing = () => closing !== null

/** Removes a change from this window, but not from storage: the next start sends it. */
export const releaseEntry = (changeId: string) => entries.delete(changeId)

/** Stores all changes until their account signs in again. */
export function leaveAccount(): void {
  closing = 'account'
  saveEntries()
  entries.clear()
}

export const enterAccount = () => void (closing = null)

/** The changes to a list that earlier windows have stored, of all accounts. */
export const pendingIn = (list: string): PendingChange[] =>
  readStored().filter((change) => change.list === list && !entries.has(change.id))

/** The query keys of all lists that have stored changes. */
export const pendingLists = (): string[][] =>
  [...new Set(readStored().map(({ list }) => list))].map((list) => JSON.parse(list) as string[])

// A reload aborts pending requests before it fires "pagehide".
addEventListener('beforeunload', saveEntries)
addEventListener('pagehide', () => {
  closing ??= 'window'
  saveEntries()
})
addEventListener('pageshow', () => {
  if (closing === 'window') closing = null
})
