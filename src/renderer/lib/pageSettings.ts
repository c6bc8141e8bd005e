import { useSyncExternalStore } from 'react'
import { PAGE_SETTINGS_KEY, resendSettings, sendSettings, unsentKeys } from './pageSettingsSync'
import { readJson, removeText, writeJson } from './storage'

export { setPageSettingsSink, type PageSettingsSink } from './pageSettingsSync'
export { PAGE_SETTINGS_KEY }

/**
 * Makes a complete record of a stored one: the type's defaults, merged over by what is stored and clamped to the
 * type's limits. It is given the record as it was parsed, from this machine or from the server, or undefined.
 */
export type LoadSettings<T> = (stored: unknown) => T

interface Entry {
  record: unknown
  /** The record has been through its type's loader. */
  complete: boolean
}

const cache = new Map<string, Entry>()
const listeners = new Map<string, Set<() => void>>()

export const pageSettingsKey = (type: string, pageId: string): string => `nuvra:${type}-settings:${pageId}`

function notify(key: string) {
  for (const listener of [...(listeners.get(key) ?? [])]) listener()
}

/** The record of a key; the same object until it changes. */
export function readStoredSettings<T>(key: string, load: LoadSettings<T>): T {
  let entry = cache.get(key)
  if (!entry?.complete) {
    entry = { record: load(entry ? entry.record : readJson(key)), complete: true }
    cache.set(key, entry)
  }
  return entry.record as T
}

export function writeStoredSettings(key: string, record: object): void {
  cache.set(key, { record, complete: true })
  const kept = writeJson(key, record)
  notify(key)
  sendSettings(key, record, kept)
}

/** Forgets the record in memory; the next read takes it from storage. */
export function invalidateStoredSettings(key: string): void {
  cache.delete(key)
  notify(key)
}

/** Goes back to the defaults, here and on the server. */
export function clearStoredSettings(key: string): void {
  removeText(key)
  invalidateStoredSettings(key)
  sendSettings(key, null)
}

/**
 * Takes over a page's settings as the server has them. What this machine has read or written in this run wins,
 * and so does what the server has not taken yet; that is sent again.
 */
export function seedPageSettings(pageId: string, settings: Record<string, unknown> | null | undefined): void {
  const unsent = unsentKeys(pageId)
  for (const [type, record] of Object.entries(settings ?? {})) {
    const key = pageSettingsKey(type, pageId)
    if (record === null || cache.has(key) || unsent.has(key)) continue
    cache.set(key, { record, complete: false })
    notify(key)
  }
  resendSettings(pageId)
}

export function useStoredSettings<T>(key: string, load: LoadSettings<T>): T {
  const subscribe = (listener: () => void) => {
    const set = listeners.get(key) ?? new Set()
    listeners.set(key, set.add(listener))
    return () => void set.delete(listener)
  }
  return useSyncExternalStore(subscribe, () => readStoredSettings(key, load))
}

export interface PageSettingsStore<T> {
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
