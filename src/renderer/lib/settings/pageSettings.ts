import { replaceEqualDeep } from '@tanstack/react-query'
import { useSyncExternalStore } from 'react'
import {
  noteSettings,
  PAGE_SETTINGS_KEY,
  resendSettings,
  sendSettings,
  pendingChange,
  pendingKeys,
} from './pageSettingsSync'
import { readJson, removeText, writeJson } from '../storage'
import { noteFormer } from './formerValues'

/**
 * Makes a complete record of a stored one: the type's defaults, merged over by what is stored and clamped to the
 * type's limits. It is given the record as it was parsed, from this machine or from the server, or undefined.
 */
type LoadSettings<T> = (stored: unknown) => T

interface Entry {
  /** As it was parsed or written. */
  stored: unknown
  /** The same once it has been through its type's loader. */
  record?: unknown
  load?: LoadSettings<unknown>
  /** The server has had it. */
  shared?: boolean
}

const cache = new Map<string, Entry>()
const listeners = new Map<string, Set<() => void>>()

export const pageSettingsKey = (type: string, pageId: string): string => `nuvra:${type}-settings:${pageId}`

function notify(key: string) {
  for (const listener of [...(listeners.get(key) ?? [])]) listener()
}

/** The record of a key; the same object until it changes. */
export function readStoredSettings<T>(key: string, load: LoadSettings<T>): T {
  let entry = cache.get(key) ?? { stored: readJson(key) }
  if (!entry.load) {
    entry = { ...entry, record: load(entry.stored), load }
    cache.set(key, entry)
    noteFormer(entry.record)
  }
  return entry.record as T
}

function baseOf(key: string) {
  const unsent = pendingChange(key)
  return unsent ? unsent.base : cache.get(key)?.record
}

/** `base` is the record that everything not sent yet was written into. */
export function writeStoredSettings(key: string, record: object, base = baseOf(key)): void {
  const load = cache.get(key)?.load
  cache.set(key, { stored: record, shared: true, ...(load && { record, load }) })
  noteFormer(record)
  const kept = writeJson(key, record)
  notify(key)
  sendSettings(key, { record, base }, kept)
}

/** Forgets the record in memory; the next read takes it from storage. */
export function invalidateStoredSettings(key: string): void {
  cache.delete(key)
  notify(key)
}

/** Goes back to the defaults, here and on the server. */
function clearStoredSettings(key: string): void {
  removeText(key)
  invalidateStoredSettings(key)
  sendSettings(key, { record: null })
}

const isSame = (a: unknown, b: unknown) => replaceEqualDeep(a, b) === a

/** Carries a change from `before` to `after` over to the record as it is now. */
export type Merge = (now: object, before: object, after: object) => object

interface Seeding {
  merge?: Merge
  /** The keys that were on their way when the server was asked: nobody knows whether its copy is the older one. */
  sending?: ReadonlySet<string>
}

/**
 * Takes over a page's settings as the server has them now. What it has not taken yet from this machine wins, and is
 * sent again, as a change to the newest record.
 */
export function seedPageSettings(
  pageId: string,
  settings: Record<string, unknown> | null | undefined,
  { merge = (_now, _before, after) => after, sending = new Set() }: Seeding = {},
): void {
  const unsent = pendingKeys(pageId)
  noteSettings(pageId, settings ?? {}, new Set([...sending].filter((key) => !unsent.has(key))))
  const records = new Map(
    Object.entries(settings ?? {})
      .filter(([, record]) => record !== null)
      .map(([type, record]) => [pageSettingsKey(type, pageId), record]),
  )
  for (const [key, stored] of records) {
    const entry = cache.get(key)
    if (unsent.has(key)) {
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
  // Somebody else has gone back to the defaults.
  for (const [key, { shared }] of cache) {
    const isOpen = records.has(key) || unsent.has(key) || sending.has(key)
    if (!shared || isOpen || PAGE_SETTINGS_KEY.exec(key)?.[1] !== pageId) continue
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
  /** Takes the fields to change, or a function from the current record to the whole next one. */
  update: (patch: Partial<T> | ((current: T) => T)) => void
  reset: () => void
}

/** A page's settings record under its key, shared by everyone who shows it. */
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

// Another window of the same browser has changed the storage; without a key it has emptied it.
addEventListener('storage', ({ key }) => {
  const changed = key === null ? [...cache.keys()] : cache.has(key) ? [key] : []
  for (const each of changed) cache.delete(each)
  for (const each of changed) notify(each)
})
