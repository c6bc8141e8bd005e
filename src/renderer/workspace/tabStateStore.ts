import { asRecord } from '@/lib/asRecord'
import { readJson, readOwnJson, removeOwnJson, writeJson, writeOwnJson } from '@/lib/storage'
import { isClosing } from './records/sending/outbox'

const KEY = 'nuvra:tab-state'
const WRITE_DELAY = 400

type Slots = Readonly<Record<string, unknown>>
/** Each tab's small state, by the tab's id and a key such as "tasks:<pageId>:filters". */
type TabState = Readonly<Record<string, Slots>>

/** Texts that are typed and not yet written, in whichever window. One that is closed leaves them to the next new one. */
const DRAFTS_KEY = 'nuvra:drafts'
const isDraft = (key: string) => key.includes(':draft:')
const isEmpty = (draft: unknown) => Object.keys(asRecord(draft)).length === 0

const readDrafts = () => new Map(Object.entries(asRecord(readJson(DRAFTS_KEY))))

/** An account is gone for good: with it goes what its tabs hold, and the drafts that begin with these keys. */
export function forgetTabState(draftKeys: ReadonlySet<string>): void {
  removeOwnJson(KEY)
  // A row may have several drafts, whose keys go on.
  const others = [...readDrafts()].filter(([key]) => !draftKeys.has(key.split(':', 3).join(':')))
  writeJson(DRAFTS_KEY, Object.fromEntries(others))
}

export function createTabStateStore() {
  const own = readOwnJson(KEY)
  let state = asRecord(own ?? readJson(KEY)) as TabState
  /** What closed tabs and, for a new window, other ones have left half written: for whichever tab shows it first. */
  const left = own === undefined ? readDrafts() : new Map<string, unknown>()
  /** The drafts that were changed since the last write. */
  const typed = new Map<string, unknown>()
  let timer: ReturnType<typeof setTimeout> | undefined
  const listeners = new Map<string, Set<() => void>>()
  const slotOf = (tabId: string, key: string) => JSON.stringify([tabId, key])

  const write = () => {
    clearTimeout(timer)
    timer = undefined
    writeOwnJson(KEY, state)
    if (typed.size === 0) return
    const drafts = readDrafts()
    for (const [key, draft] of typed) {
      if (isEmpty(draft)) drafts.delete(key)
      else drafts.set(key, draft)
    }
    typed.clear()
    writeJson(DRAFTS_KEY, Object.fromEntries(drafts))
  }
  const scheduleWrite = () => {
    if (isClosing()) write()
    // No later change puts it off: whoever types on and on would have nothing kept.
    else timer ??= setTimeout(write, WRITE_DELAY)
  }

  /** Writes at once what still waits: drafts are kept in here, and the window may be closing. */
  const flush = () => {
    if (timer !== undefined) write()
  }

  const get = (tabId: string, key: string): unknown => left.get(key) ?? state[tabId]?.[key]

  return {
    get,

    /** A function gets the value so far. Records are never changed in place. */
    set(tabId: string, key: string, next: unknown): void {
      const previous = get(tabId, key)
      const value: unknown =
        typeof next === 'function' ? (next as (previous: unknown) => unknown)(previous) : next
      if (Object.is(value, previous)) return
      state = { ...state, [tabId]: { ...state[tabId], [key]: value } }
      if (isDraft(key)) {
        left.delete(key)
        typed.set(key, value)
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

    /** Drops the state of tabs that are gone. */
    prune(liveIds: ReadonlySet<string>): void {
      const gone = Object.entries(state).filter(([tabId]) => !liveIds.has(tabId))
      if (gone.length === 0) return
      for (const [key, draft] of gone.flatMap(([, slots]) => Object.entries(slots)))
        if (isDraft(key) && !isEmpty(draft)) left.set(key, draft)
      state = Object.fromEntries(Object.entries(state).filter(([tabId]) => liveIds.has(tabId)))
      scheduleWrite()
    },

    /** Drops the drafts of rows that are gone: nothing would ever show them. */
    dropDrafts: (isGone: (rowId: string) => boolean): void => {
      const isLost = (key: string) => isDraft(key) && isGone(key.split(':')[2] ?? '')
      for (const key of [...readDrafts().keys()].filter(isLost)) {
        left.delete(key)
        typed.set(key, undefined)
      }
      const withoutLost = (slots: Slots) =>
        Object.fromEntries(Object.entries(slots).filter(([key]) => !isLost(key)))
      state = Object.fromEntries(Object.entries(state).map(([tabId, slots]) => [tabId, withoutLost(slots)]))
      write()
    },

    flush,
  }
}

export type TabStateStore = ReturnType<typeof createTabStateStore>
