import { asRecord } from '@/lib/asRecord'
import { ApiError } from '../server/api'
import { isUnavailable, subscribeStatus } from '../server/serverStatus'
import { readJson, readText, removeText, storedKeys, writeJson } from '../storage'

/**
 * Sends a patch of a page's settings, an object from type to record, to the server. `base`: the settings that the
 * change was made on. Where the server has others by now, it refuses with 412, and they have been read again.
 */
export type PageSettingsSink = (
  pageId: string,
  patch: Record<string, unknown>,
  base: Readonly<Record<string, unknown>> | undefined,
) => Promise<unknown>

/** Its group is the page's id. */
export const PAGE_SETTINGS_KEY = /^nuvra:[a-z-]+-settings:(.+)$/

const pageOf = (key: string) => PAGE_SETTINGS_KEY.exec(key)?.[1]
const typeOf = (key: string) => key.slice('nuvra:'.length, key.indexOf('-settings:'))

/**
 * The keys of all records that the server has not taken yet, each with the record that it was written over: the next
 * start would bring the server's older copy.
 */
const UNSENT_KEY = 'nuvra:unsent-page-settings'

const RETRY_MS = 30_000
/** How often a change is made on what somebody else has left, before it is sent whatever that is. */
const MAX_TRIES = 8

interface Change {
  /** Null after a reset. */
  record: object | null
  /** The record that the change was made to, where it is known. */
  base?: unknown
}

let sink: PageSettingsSink | null = null
/** The keys of each page in the order of the writes; the first is on its way. */
const queues = new Map<string, string[]>()
/** What was written in this run and not taken yet. */
const pending = new Map<string, Change>()
/** The settings of each page as the server had them when this window took them over. */
const serverSettings = new Map<string, Readonly<Record<string, unknown>>>()
/** The read of newer settings that is under way. */
let reading: Promise<unknown> | null = null

export function setPageSettingsSink(next: PageSettingsSink | null): void {
  sink = next
}

/**
 * Settings that are not sent yet stay in local storage until their pages are read again. Another account would get a
 * 404 for them, and they would be dropped.
 */
export const leaveSettings = () => pending.clear()

/** Holds patches back until newer settings are here: records travel whole, and would take the others' changes back. */
export function sendAfter(read: Promise<unknown>): void {
  const done = () => {
    if (reading === settled) reading = null
  }
  const settled = read.then(done, done)
  reading = settled
}

const note = (pageId: string, records: Readonly<Record<string, unknown>>) =>
  serverSettings.set(pageId, { ...serverSettings.get(pageId), ...records })

/** `open`: the keys whose records this window does not take over, since its own may be the newer ones. */
export function noteSettings(
  pageId: string,
  settings: Readonly<Record<string, unknown>>,
  open: ReadonlySet<string>,
): void {
  const own = Object.entries(serverSettings.get(pageId) ?? {})
  const kept = own.filter(([type]) => open.has(`nuvra:${type}-settings:${pageId}`))
  serverSettings.set(pageId, { ...settings, ...Object.fromEntries(kept) })
}

const storedChanges = () => asRecord(readJson(UNSENT_KEY))

const store = (key: string, base: unknown) =>
  writeJson(UNSENT_KEY, { ...storedChanges(), [key]: base ?? null })

/** What the server is to have under a key: null after a reset, undefined when the stored text cannot be read. */
function recordOf(key: string): unknown {
  const change = pending.get(key)
  if (change) return change.record
  return readText(key) === null ? null : readJson(key)
}

/** Of one page, or of all. */
export function pendingKeys(pageId?: string): Set<string> {
  const keys = [...pending.keys(), ...Object.keys(storedChanges())]
  const isMeant = (key: string) => pageId === undefined || pageOf(key) === pageId
  return new Set(keys.filter((key) => isMeant(key) && recordOf(key) !== undefined))
}

/** Also one that was left by an earlier start. */
export function pendingChange(key: string): Change | undefined {
  const base = storedChanges()[key]
  const record = recordOf(key) as Change['record'] | undefined
  return pending.get(key) ?? (base === undefined || record === undefined ? undefined : { record, base })
}

/**
 * Brings a written record to the server. Other keys stay on this machine. What could not be `kept` here is not
 * remembered: the next start would take its absence for a reset.
 */
export function sendSettings(key: string, change: Change, kept = true): void {
  const pageId = pageOf(key)
  if (!pageId) return
  if (kept) store(key, change.base)
  enqueue(pageId, key, change)
}

function enqueue(pageId: string, key: string, change: Change) {
  pending.set(key, change)
  const queue = queues.get(pageId)
  if (queue) queue.push(key)
  else void drain(pageId, [key])
}

/** One patch after the other: two on their way at once could arrive the wrong way round. */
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
    note(pageId, patch)
  } catch (error) {
    const status = error instanceof ApiError ? error.status : undefined
    // By now the change has been carried over to the newer record.
    if (status === 412) return deliver(pageId, key, tries + 1)
    if (status === undefined || status >= 500) setTimeout(resendLatest, RETRY_MS)
    const pageIsGone = status === 404
    if (!pageIsGone) return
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

/** Gives up what the server has not taken of a page's settings. */
export const dropSettings = (pageId: string) => pendingKeys(pageId).forEach(forget)

/** The pages are gone for good, with their account. */
export function forgetSettings(pageIds: ReadonlySet<string>): void {
  const isOther = (key: string) => !pageIds.has(pageOf(key) ?? '')
  for (const key of storedKeys()) if (!isOther(key)) removeText(key)
  const others = Object.entries(storedChanges()).filter(([key]) => isOther(key))
  writeJson(UNSENT_KEY, Object.fromEntries(others))
}

/** Sends what the server has not taken of a page's settings, unless it is on its way already. */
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
  // It sends what it has written.
  else note(pageId, { [typeOf(key)]: record })
})
