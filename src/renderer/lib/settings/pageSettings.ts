import { replaceEqualDeep } from '@tanstack/react-query'
import { useSyncExternalStore } from 'react'
import {
  setServerSettings,
  PAGE_SETTINGS_KEY,
  resendSettings,
  sendSettings,
  pendingChange,
  pendingKeys,
} from './pageSettingsSync'
import { readJson, removeText, writeJson } from '../storage'
import { noteDeletedValues } from './deletedValues'

/**
 * Completes a stored record: adds the defaults of the page type, and limits the values. It gets the parsed record from
 * this machine or from the server, or undefined.
 */
type LoadSettings<T> = (stored: unknown) => T

interface Entry {
  /** The record as it was parsed or written. */
  stored: unknown
  /** The record that `load` has returned. */
  record?: unknown
  load?: LoadSettings<unknown>
  /** Whether the record was received from the server or sent to it. */
  shared?: boolean
}

const cache = new Map<string, Entry>()
const listeners = new Map<string, Set<() => void>>()

export const pageSettingsKey = (type: string, pageId: string): string => `nuvra:${type}-settings:${pageId}`

function notify(key: string) {
  for (const listener of [...(listeners.get(key) ?? [])]) listener()
}

/** Returns the record of a key. It is the same object until it changes. */
export function readStoredSettings<T>(key: string, load: LoadSettings<T>): T {
  let entry = cache.get(key) ?? { stored: readJson(key) }
  if (!entry.load) {
    entry = { ...entry, record: load(entry.stored), load }
    cache.set(key, entry)
    noteDeletedValues(entry.record)
  }
  return entry.record as T
}

function baseOf(key: string) {
  const pending = pendingChange(key)
  return pending ? pending.base : cache.get(key)?.record
}

/** `base` is the record without any changes that the server has not confirmed yet. */
export function writeStoredSettings(key: string, record: object, base = baseOf(key)): void {
  const load = cache.get(key)?.load
  cache.set(key, { stored: record, shared: true, ...(load && { record, load }) })
  noteDeletedValues(record)
  const isStored = writeJson(key, record)
  notify(key)
  sendSettings(key, { record, base }, isStored)
}

/** Removes the record from memory, so that it is read from local storage again. */
export function invalidateStoredSettings(key: string): void {
  cache.delete(key)
  notify(key)
}

/** Resets the record to the defaults, here and on the server. */
function clearStoredSettings(key: string): void {
  removeText(key)
  invalidateStoredSettings(key)
  sendSettings(key, { record: null })
}

const isSame = (a: unknown, b: unknown) => replaceEqualDeep(a, b) === a

/** Applies the difference between `before` and `after` to `now`. */
export type Merge = (now: object, before: object, after: object) => object

interface SeedOptions {
  merge?: Merge
  /** The keys whose records were being sent when the settings were read: the server may have returned the old ones. */
  sending?: ReadonlySet<string>
}

/**
 * Takes over the current settings of a page from the server. Changes that the server has not confirmed yet are merged
 * into them and sent again.
 */
export function seedPageSettings(
  pageId: string,
  settings: Record<string, unknown> | null | undefined,
  { merge = (_now, _before, after) => after, sending = new Set() }: SeedOptions = {},
): void {
  const pending = pendingKeys(pageId)
  setServerSettings(pageId, settings ?? {}, new Set([...sending].filter((key) => !pending.has(key))))
  const records = new Map(
    Object.entries(settings ?? {})
      .filter(([, record]) => record !== null)
      .map(([type, record]) => [pageSettingsKey(type, pageId), record]),
  )
  for (const [key, stored] of records) {
    const entry = cache.get(key)
    if (pending.has(key)) {
      const { record, base } = pendingChange(key) ?? {}
      if (!record || !base) continue
      const now = (entry?.load?.(stored) ?? stored) as object
      const next = merge(now, base, record)
      if (!isSame(record, next)) writeStoredSettings(key, next, now)
    } else if (!sending.has(key) && !(entry && isSame(entry.stored, stored))) {
      cache.set(key, { stored, shared: true })
      notify(key)
    }
  }
  // Somebody else has reset these settings.
  for (const [key, { shared }] of cache) {
    const isCurrent = records.has(key) || pending.has(key) || sending.has(key)
    if (!shared || isCurrent || PAGE_SETTINGS_KEY.exec(key)?.[1] !== pageId) continue
    removeText(key)
    invalidateStoredSettings(key)
  }
  resendSettings(pageId)
}

function useStoredSettings<T>(key: string, load: LoadSettings<T>): T {
  const subscribe = (listener: () => void) => {
    const set = listeners.get(key) ?? new Set()
    listeners.set(key, set.add(listener))
    return () => void set.delete(listener)
  }
  return useSyncExternalStore(subscribe, () => readStoredSettings(key, load))
}

interface PageSettingsStore<T> {
  settings: T
  /** Takes the fields to change, or a function that returns the whole new record. */
  update: (patch: Partial<T> | ((current: T) => T)) => void
  reset: () => void
}

/** The settings of a page, shared by all components that use them. */
export function usePageSettingsStore<T extends object>(
  key: string,
  load: LoadSettings<T>,
): PageSettingsStore<T> {
  const settings = useStoredSettings(key, load)
  return {
    settings,
    update: (patch) => {
      const current = readStoredSettings(key, load)
      writeStoredSettings(key, typeof patch === 'function' ? patch(current) : { ...current, ...patch })
    },
    reset: () => clearStoredSettings(key),
  }
}

// Another window has changed the storage. Without a key, it has cleared all of it.
addEventListener('storage', ({ key }) => {
  const changed = key === null ? [...cache.keys()] : cache.has(key) ? [key] : []
  for (const each of changed) cache.delete(each)
  for (const each of changed) notify(each)
})
