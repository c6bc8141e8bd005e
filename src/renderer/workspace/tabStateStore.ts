import { readJson, readOwnJson, writeJson, writeOwnJson } from '@/lib/storage'

const KEY = 'nuvra:tab-state'
const WRITE_DELAY = 400

type Slots = Readonly<Record<string, unknown>>
/** Each tab's small state, by the tab's id and a key such as "tasks:<pageId>:filters". */
type TabState = Readonly<Record<string, Slots>>

/** Texts that were being typed when their window closed. Whichever window shows their row next goes on with them. */
const LEFT_KEY = 'nuvra:left-drafts'
const isDraft = (key: string) => key.includes(':draft:')

const record = <Value>(stored: unknown) =>
  (typeof stored === 'object' && stored !== null ? stored : {}) as Readonly<Record<string, Value>>

const readLeft = () => record<unknown>(readJson(LEFT_KEY))

export function createTabStateStore() {
  let state: TabState = record(readOwnJson(KEY) ?? readJson(KEY))
  let left = readLeft()
  let timer: ReturnType<typeof setTimeout> | undefined
  const listeners = new Map<string, Set<() => void>>()
  const slotOf = (tabId: string, key: string) => JSON.stringify([tabId, key])

  const write = () => {
    timer = undefined
    writeOwnJson(KEY, state)
  }
  const scheduleWrite = () => {
    clearTimeout(timer)
    timer = setTimeout(write, WRITE_DELAY)
  }

  /** Writes at once what still waits: drafts are kept in here, and the window may be closing. */
  const flush = () => {
    if (timer === undefined) return
    clearTimeout(timer)
    write()
  }

  /** The window closes, perhaps for good. */
  const leave = () => {
    flush()
    const drafts = Object.values(state).flatMap((slots) =>
      Object.entries(slots).filter(([key, draft]) => isDraft(key) && Object.keys(record(draft)).length > 0),
    )
    if (drafts.length > 0) writeJson(LEFT_KEY, { ...readLeft(), ...Object.fromEntries(drafts) })
  }

  const takeUp = (key: string) => {
    if (!(key in left)) return
    const without = (drafts: typeof left) =>
      Object.fromEntries(Object.entries(drafts).filter(([other]) => other !== key))
    left = without(left)
    writeJson(LEFT_KEY, without(readLeft()))
  }

  const get = (tabId: string, key: string): unknown => state[tabId]?.[key] ?? left[key]

  return {
    get,

    /** A function gets the value so far. Records are never changed in place. */
    set(tabId: string, key: string, next: unknown): void {
      const previous = get(tabId, key)
      const value: unknown =
        typeof next === 'function' ? (next as (previous: unknown) => unknown)(previous) : next
      if (Object.is(value, previous)) return
      state = { ...state, [tabId]: { ...state[tabId], [key]: value } }
      takeUp(key)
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
      const kept = Object.entries(state).filter(([tabId]) => liveIds.has(tabId))
      if (kept.length === Object.keys(state).length) return
      state = Object.fromEntries(kept)
      scheduleWrite()
    },

    flush,
    leave,
  }
}

export type TabStateStore = ReturnType<typeof createTabStateStore>
