import { asRecord } from '@/lib/asRecord'
import { ApiError } from '../server/api'
import { isUnavailable, subscribeStatus } from '../server/serverStatus'
import { readJson, readText, removeText, storedKeys, writeJson } from '../storage'

/**
 * Sends changed settings of a page to the server. `patch` has the changed records by their type, `base` the settings
 * that the change was made on. If the server has other settings by now, this reads them and then rejects with status
 * 412.
 */
export type PageSettingsSink = (
  pageId: string,
  patch: Record<string, unknown>,
  base: Readonly<Record<string, unknown>> | undefined,
) => Promise<unknown>

/** The first group is the id of the page. */
export const PAGE_SETTINGS_KEY = /^nuvra:[a-z-]+-settings:(.+)$/

const pageOf = (key: string) => PAGE_SETTINGS_KEY.exec(key)?.[1]
const typeOf = (key: string) => key.slice('nuvra:'.length, key.indexOf('-settings:'))

/**
 * The keys of all records that the server has not confirmed yet, each with its base. Without them, the next start would
 * take over the older records from the server.
 */
const UNSENT_KEY = 'nuvra:unsent-page-settings'

const RETRY_MS = 30_000
/** How often a change is merged again after a conflict. After that it is sent without a precondition. */
const MAX_TRIES = 8

interface Change {
  /** Null after a reset. */
  record: object | null
  /** The record that the change was made on, if it is known. */
  base?: unknown
}

let sink: PageSettingsSink | null = null
/** The keys to send for each page, in the order of the writes. The first one is being sent. */
const queues = new Map<string, string[]>()
/** Changes that this window has made and the server has not confirmed yet. */
const pending = new Map<string, Change>()
/** The settings of each page that the server had when this window last received or sent them. */
const serverSettings = new Map<string, Readonly<Record<string, unknown>>>()
/** The current request for newer settings. */
let reading: Promise<unknown> | null = null

export function setPageSettingsSink(next: PageSettingsSink | null): void {
  sink = next
}

/**
 * For signing out. Settings that are not sent yet stay in local storage until their pages are read again. Another
 * account would get a 404 for them, and they would be dropped.
 */
export const releaseSettings = () => pending.clear()

/**
 * Sends no patches until newer settings have been read. A patch contains a whole record, which would undo the changes
 * of others.
 */
export function sendAfter(read: Promise<unknown>): void {
  const done = () => {
    if (reading === settled) reading = null
  }
  const settled = read.then(done, done)
  reading = settled
}

const updateServerSettings = (pageId: string, records: Readonly<Record<string, unknown>>) =>
  serverSettings.set(pageId, { ...serverSettings.get(pageId), ...records })

/** `skippedKeys`: the records of these keys are not taken over, since this window may have newer ones. */
export function setServerSettings(
  pageId: string,
  settings: Readonly<Record<string, unknown>>,
  skippedKeys: ReadonlySet<string>,
): void {
  const own = Object.entries(serverSettings.get(pageId) ?? {})
  const unchanged = own.filter(([type]) => skippedKeys.has(`nuvra:${type}-settings:${pageId}`))
  serverSettings.set(pageId, { ...settings, ...Object.fromEntries(unchanged) })
}

const storedChanges = () => asRecord(readJson(UNSENT_KEY))

const store = (key: string, base: unknown) =>
  writeJson(UNSENT_KEY, { ...storedChanges(), [key]: base ?? null })

/** Returns the record to send for a key: null after a reset, undefined if the stored text cannot be parsed. */
function recordOf(key: string): unknown {
  const change = pending.get(key)
  if (change) return change.record
  return readText(key) === null ? null : readJson(key)
}

/** The keys of all changes that the server has not confirmed yet, for one page or for all. */
export function pendingKeys(pageId?: string): Set<string> {
  const keys = [...pending.keys(), ...Object.keys(storedChanges())]
  const isMeant = (key: string) => pageId === undefined || pageOf(key) === pageId
  return new Set(keys.filter((key) => isMeant(key) && recordOf(key) !== undefined))
}

/** Returns the change to a record that the server has not confirmed yet, even one from before a restart. */
export function pendingChange(key: string): Change | undefined {
  const base = storedChanges()[key]
  const record = recordOf(key) as Change['record'] | undefined
  return pending.get(key) ?? (base === undefined || record === undefined ? undefined : { record, base })
}

/**
 * Sends a record to the server, if it belongs to a page. If the record could not be stored on this machine, it is not
 * stored as pending either: the next start would take the missing record for a reset.
 */
export function sendSettings(key: string, change: Change, isStored = true): void {
  const pageId = pageOf(key)
  if (!pageId) return
  if (isStored) store(key, change.base)
  enqueue(pageId, key, change)
}

function enqueue(pageId: string, key: string, change: Change) {
  pending.set(key, change)
  const queue = queues.get(pageId)
  if (queue) queue.push(key)
  else void drain(pageId, [key])
}

/** Sends one patch after the other, since two at once could arrive in the wrong order. */
async function drain(pageId: string, queue: string[]) {
  queues.set(pageId, queue)
  while (queue[0]) {
    while (reading) await reading
    await deliver(pageId, queue[0])
    queue.shift()
  }
  queues.delete(pageId)
}

async function deliver(pageId: string, key: string, tries = 1): Promise<void> {
  const change = pending.get(key)
  if (!sink || !change) return
  const patch = { [typeOf(key)]: change.record }
  try {
    await sink(pageId, patch, tries > MAX_TRIES ? undefined : serverSettings.get(pageId))
    updateServerSettings(pageId, patch)
  } catch (error) {
    const status = error instanceof ApiError ? error.status : undefined
    // The change has been merged into the newer record in the meantime.
    if (status === 412) return deliver(pageId, key, tries + 1)
    if (status === undefined || status >= 500) setTimeout(resendLatest, RETRY_MS)
    const isPageDeleted = status === 404
    if (!isPageDeleted) return
  }
  const newer = pending.get(key)
  if (newer !== change) {
    if (!newer) return
    pending.set(key, { ...newer, base: change.record })
    if (key in storedChanges()) store(key, change.record)
    return
  }
  forget(key)
}

function forget(key: string) {
  pending.delete(key)
  const others = Object.entries(storedChanges()).filter(([other]) => other !== key)
  writeJson(UNSENT_KEY, Object.fromEntries(others))
}

/** Discards the changes to a page's settings that the server has not confirmed. */
export const dropSettings = (pageId: string) => pendingKeys(pageId).forEach(forget)

/** Deletes the settings of all pages of a deleted account. */
export function forgetSettings(pageIds: ReadonlySet<string>): void {
  const isOther = (key: string) => !pageIds.has(pageOf(key) ?? '')
  for (const key of storedKeys()) if (!isOther(key)) removeText(key)
  const others = Object.entries(storedChanges()).filter(([key]) => isOther(key))
  writeJson(UNSENT_KEY, Object.fromEntries(others))
}

/** Sends the changes to a page's settings that the server has not confirmed, unless they are being sent already. */
export function resendSettings(pageId: string): void {
  for (const key of pendingKeys(pageId)) {
    if (queues.get(pageId)?.includes(key)) continue
    const change = pendingChange(key)
    if (change) enqueue(pageId, key, change)
  }
}

function resendLatest() {
  if (isUnavailable()) return
  for (const pageId of new Set([...pending.keys()].map(pageOf))) if (pageId) resendSettings(pageId)
}
subscribeStatus(resendLatest)

// Another window has changed a record that this one has not sent yet. This window sends the newer record, too, or its
// older one would overwrite it.
addEventListener('storage', ({ key }) => {
  const pageId = key === null ? undefined : pageOf(key)
  if (key === null || pageId === undefined) return
  const record = readJson(key) ?? null
  const change = pending.get(key)
  if (change) pending.set(key, { ...change, record })
  // The other window sends the record itself.
  else updateServerSettings(pageId, { [typeOf(key)]: record })
})
