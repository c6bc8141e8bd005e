import { accountId } from '@/lib/server/session'
import { readJson, removeText, storedKeys, writeJson } from '@/lib/storage'
import { withVersion } from './withVersion'

/** A change, as it is kept on this machine when the page goes before the server has taken it. */
export interface UnsentChange {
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
export interface About {
  /** The row or page by its name, with what was to happen to it unless it was written in. */
  name: string
  /** What was typed. */
  text: string
}

/** How a change is kept. It is described late: a row may get its id meanwhile. */
export interface Kept extends Pick<UnsentChange, 'id' | 'list'> {
  describe: () => unknown
  about: () => About
  /** The row or page that it changes, by the id that it has now. */
  target?: (() => string) | undefined
}

export const VERSION = 1

const NO_ROOM = 'There was no room on this device to keep it while the window was closed.'

const KEY = 'nuvra:unsent-changes'

/** Every change has a place of its own: windows that go in the same moment would write over a common one. */
export const placeOf = (changeId: string) => `${KEY}:${changeId}`

/** What this page deals with, by itself or with its user. */
const open = new Map<string, () => UnsentChange>()
/** With the page, or with its account: then nothing that fails may be taken for refused any more. */
let leaving: 'page' | 'account' | null = null

let last = 0
const nextMoment = () => (last = Math.max(last + 1, Date.now()))

/** In the order in which they were made, since later ones may need earlier ones. */
function read(): UnsentChange[] {
  const together = readJson(KEY)
  if (Array.isArray(together)) {
    // An earlier version has left them in one place.
    removeText(KEY)
    for (const change of together as Parameters<typeof withVersion>[0][])
      write({ ...withVersion(change), at: nextMoment() })
  }
  const places = storedKeys().filter((key) => key.startsWith(placeOf('')))
  const changes = places.map((key) => readJson(key) as UnsentChange | undefined)
  return changes.filter((change) => change !== undefined).sort((one, other) => one.at - other.at)
}

const lengthOf = ({ change }: UnsentChange) => (change === undefined ? 0 : JSON.stringify(change).length)

/** What is too long for this machine goes without its content: the rest stays, and the user hears of it. */
function write(change: UnsentChange) {
  let kept = change
  while (!writeJson(placeOf(kept.id), kept)) {
    const [longest = kept] = [kept, ...read()].sort((one, other) => lengthOf(other) - lengthOf(one))
    if (longest.change === undefined) return
    const bare = { ...longest, change: undefined, refusal: NO_ROOM }
    if (longest.id === kept.id) kept = bare
    else if (!writeJson(placeOf(bare.id), bare)) return
  }
}

function keepOpen() {
  for (const describe of open.values()) write(describe())
}

/** Has a change outlive the page for as long as it is not forgotten. */
export function hold(
  { id, list, describe, about }: Kept,
  state: Pick<UnsentChange, 'isTaken'> | Refusal = {},
): () => UnsentChange {
  const [account, at] = [accountId(), nextMoment()]
  const unsent = () => ({
    id,
    list,
    account,
    at,
    version: VERSION,
    change: describe(),
    name: about().name,
    ...state,
  })
  open.set(id, unsent)
  if (leaving) write(unsent())
  return unsent
}

/** The server has taken it. That is kept at once: a page that is killed says nothing before it goes. */
export const keepTaken = (kept: Kept): void => write(hold(kept, { isTaken: true })())

/** Keeps a change that cannot be read as it is. */
export const holdUnread = (change: UnsentChange) => open.set(change.id, () => change)

export function forget(changeId: string): void {
  open.delete(changeId)
  removeText(placeOf(changeId))
  // Changes to a new row that wait behind its making know its id now.
  if (leaving) keepOpen()
}

/** The account is gone for good. */
export function forgetAccount(account: string): void {
  for (const change of read()) if (change.account === account) removeText(placeOf(change.id))
}

/** The user has deleted a page, and with it whatever was to happen there. */
export function forgetPage(pageId: string): void {
  for (const { id, list } of read()) if (list.includes(JSON.stringify(pageId))) removeText(placeOf(id))
}

export const isLeaving = () => leaving !== null

/** Leaves a change that is kept to the next start. */
export const leave = (changeId: string) => open.delete(changeId)

/** Leaves everything to the next time that its account is signed in. */
export function leaveAccount(): void {
  leaving = 'account'
  keepOpen()
  open.clear()
}

export const enterAccount = () => void (leaving = null)

/** The changes that an earlier page left behind in a list, whoever made them. */
export const unsentIn = (list: string): UnsentChange[] =>
  read().filter((change) => change.list === list && !open.has(change.id))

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
