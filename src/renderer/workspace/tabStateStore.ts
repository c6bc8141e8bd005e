import { asRecord } from '@/lib/asRecord'
import {
  readJson,
  readOwnJson,
  readText,
  removeOwnJson,
  removeText,
  writeJson,
  writeOwnJson,
  writeText,
} from '@/lib/storage'
import { isClosing } from './records/sending/outbox'

const KEY = 'nuvra:tab-state'
const WRITE_DELAY = 400

type Slots = Readonly<Record<string, unknown>>
/** The state of each tab, by the tab's id and a key such as "tasks:<pageId>:filters". */
type TabState = Readonly<Record<string, Slots>>

/** The drafts of all windows: typed texts that are not saved yet. A new window takes over those of closed ones. */
const DRAFTS_KEY = 'nuvra:drafts'
const isDraft = (key: string) => key.includes(':draft:')
const isEmpty = (draft: unknown) => Object.keys(asRecord(draft)).length === 0

/** Each window stores this for itself while it is open. If it is there at the start, the window has crashed. */
const OPEN_KEY = 'nuvra:open-window'

const without = (state: TabState, isDropped: (key: string) => boolean): TabState =>
  Object.fromEntries(
    Object.entries(state).map(([tabId, slots]) => [
      tabId,
      Object.fromEntries(Object.entries(slots).filter(([key]) => !isDropped(key))),
    ]),
  )

const readDrafts = () => new Map(Object.entries(asRecord(readJson(DRAFTS_KEY))))

/** Removes the tab state of a deleted account, and the drafts whose keys begin with one of `draftKeys`. */
export function forgetTabState(draftKeys: ReadonlySet<string>): void {
  removeOwnJson(KEY)
  // A row may have several drafts. Their keys have further parts at the end.
  const others = [...readDrafts()].filter(([key]) => !draftKeys.has(key.split(':', 3).join(':')))
  writeJson(DRAFTS_KEY, Object.fromEntries(others))
}

export function createTabStateStore() {
  const own = readOwnJson(KEY)
  let state = asRecord(own ?? readJson(KEY)) as TabState
  const hasCrashed = readText(OPEN_KEY, 'sessionStorage') !== null
  writeText(OPEN_KEY, 'true', 'sessionStorage')
  // The browser may restore a crashed window as it was a minute before. Its own drafts are then outdated.
  if (hasCrashed) state = without(state, isDraft)
  /**
   * The drafts of closed tabs and, in a new or crashed window, those of all windows. Whichever tab shows the row uses
   * them.
   */
  const inheritedDrafts = own === undefined || hasCrashed ? readDrafts() : new Map<string, unknown>()
  /** The drafts that were changed since the last write. */
  const changedDrafts = new Map<string, unknown>()
  let timer: ReturnType<typeof setTimeout> | undefined
  const listeners = new Map<string, Set<() => void>>()
  const slotOf = (tabId: string, key: string) => JSON.stringify([tabId, key])

  const write = () => {
    clearTimeout(timer)
    timer = undefined
    writeOwnJson(KEY, state)
    if (changedDrafts.size === 0) return
    const drafts = readDrafts()
    for (const [key, draft] of changedDrafts) {
      if (isEmpty(draft)) drafts.delete(key)
      else drafts.set(key, draft)
    }
    changedDrafts.clear()
    writeJson(DRAFTS_KEY, Object.fromEntries(drafts))
  }
  const scheduleWrite = () => {
    if (isClosing()) write()
    // Later changes do not postpone the write: otherwise nothing would be stored while the user keeps typing.
    else timer ??= setTimeout(write, WRITE_DELAY)
  }

  /** Writes pending changes at once, since the window may be closing: drafts would be lost. */
  const flush = () => {
    if (timer !== undefined) write()
    // After a crash, the window may be loaded again before it has shown all drafts.
    if (!hasCrashed) removeText(OPEN_KEY, 'sessionStorage')
  }

  const get = (tabId: string, key: string): unknown => inheritedDrafts.get(key) ?? state[tabId]?.[key]

  return {
    get,

    /** `next` is the new value, or a function of the previous one. Objects must not be changed in place. */
    set(tabId: string, key: string, next: unknown): void {
      const previous = get(tabId, key)
      const value: unknown =
        typeof next === 'function' ? (next as (previous: unknown) => unknown)(previous) : next
      if (Object.is(value, previous)) return
      state = { ...state, [tabId]: { ...state[tabId], [key]: value } }
      if (isDraft(key)) {
        inheritedDrafts.delete(key)
        changedDrafts.set(key, value)
      }
      for (const listener of [...(listeners.get(slotOf(tabId, key)) ?? [])]) listener()
      scheduleWrite()
    },

    subscribe(tabId: string, key: string, listener: () => void): () => void {
      const slot = slotOf(tabId, key)
      const set = listeners.get(slot) ?? new Set()
      listeners.set(slot, set.add(listener))
      return () => {
        set.delete(listener)
        if (set.size === 0 && listeners.get(slot) === set) listeners.delete(slot)
      }
    },

    /** Drops the state of closed tabs, but keeps their drafts. */
    prune(liveIds: ReadonlySet<string>): void {
      const closed = Object.entries(state).filter(([tabId]) => !liveIds.has(tabId))
      if (closed.length === 0) return
      for (const [key, draft] of closed.flatMap(([, slots]) => Object.entries(slots)))
        if (isDraft(key) && !isEmpty(draft)) inheritedDrafts.set(key, draft)
      state = Object.fromEntries(Object.entries(state).filter(([tabId]) => liveIds.has(tabId)))
      scheduleWrite()
    },

    /** Drops the drafts of deleted rows, which would never be shown again. */
    dropDrafts: (isDeleted: (rowId: string) => boolean): void => {
      const isLost = (key: string) => isDraft(key) && isDeleted(key.split(':')[2] ?? '')
      for (const key of [...readDrafts().keys()].filter(isLost)) {
        inheritedDrafts.delete(key)
        changedDrafts.set(key, undefined)
      }
      state = without(state, isLost)
      write()
    },

    flush,
  }
}

export type TabStateStore = ReturnType<typeof createTabStateStore>
