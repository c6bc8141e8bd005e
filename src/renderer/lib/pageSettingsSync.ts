import { ApiError } from './api'
import { isUnavailable, subscribeStatus } from './serverStatus'
import { readJson, readText, writeJson } from './storage'

/** Sends a patch of a page's settings, an object from type to record, to the server. */
export type PageSettingsSink = (pageId: string, patch: Record<string, unknown>) => Promise<unknown>

/** Its group is the page's id. */
export const PAGE_SETTINGS_KEY = /^nuvra:[a-z-]+-settings:(.+)$/

const pageOf = (key: string) => PAGE_SETTINGS_KEY.exec(key)?.[1]
const typeOf = (key: string) => key.slice('nuvra:'.length, key.indexOf('-settings:'))

/** The keys of all records that the server has not taken yet; kept, since the next start would bring its older copy. */
const UNSENT_KEY = 'nuvra:unsent-page-settings'

interface Change {
  key: string
  record: unknown
}

let sink: PageSettingsSink | null = null
/** Each page's patches in the order of the writes; the first is on its way. */
const queues = new Map<string, Change[]>()
/** The newest record of each key that was written in this run and not taken yet. */
const latest = new Map<string, unknown>()

export function setPageSettingsSink(next: PageSettingsSink | null): void {
  sink = next
}

function storedKeys(): string[] {
  const keys = readJson(UNSENT_KEY)
  return Array.isArray(keys) ? keys.filter((key) => typeof key === 'string') : []
}

/** What the server is to have under a key: null after a reset, undefined when the stored text cannot be read. */
function recordOf(key: string): unknown {
  if (latest.has(key)) return latest.get(key)
  return readText(key) === null ? null : readJson(key)
}

export function unsentKeys(pageId: string): Set<string> {
  const keys = [...latest.keys(), ...storedKeys()]
  return new Set(keys.filter((key) => pageOf(key) === pageId && recordOf(key) !== undefined))
}

/**
 * Brings a written record to the server; null stands for one that was reset. Other keys stay on this machine. What
 * could not be `kept` here is not remembered: the next start would take its absence for a reset.
 */
export function sendSettings(key: string, record: unknown, kept = true): void {
  const pageId = pageOf(key)
  if (!pageId) return
  const keys = storedKeys()
  if (kept && !keys.includes(key)) writeJson(UNSENT_KEY, [...keys, key])
  enqueue(pageId, { key, record })
}

function enqueue(pageId: string, change: Change) {
  latest.set(change.key, change.record)
  const queue = queues.get(pageId)
  if (queue) queue.push(change)
  else void drain(pageId, [change])
}

/** One patch after the other: two on their way at once could arrive the wrong way round. */
async function drain(pageId: string, queue: Change[]) {
  queues.set(pageId, queue)
  while (queue[0]) {
    await deliver(pageId, queue[0])
    queue.shift()
  }
  queues.delete(pageId)
}

async function deliver(pageId: string, { key, record }: Change) {
  if (!sink) return
  try {
    await sink(pageId, { [typeOf(key)]: record })
  } catch (error) {
    const pageIsGone = error instanceof ApiError && error.status === 404
    if (!pageIsGone) return
  }
  if (latest.get(key) !== record) return
  latest.delete(key)
  writeJson(
    UNSENT_KEY,
    storedKeys().filter((other) => other !== key),
  )
}

/** Sends what the server has not taken of a page's settings, unless it is on its way already. */
export function resendSettings(pageId: string): void {
  for (const key of unsentKeys(pageId)) {
    if (queues.get(pageId)?.some((change) => change.key === key)) continue
    enqueue(pageId, { key, record: recordOf(key) })
  }
}

subscribeStatus(() => {
  if (isUnavailable()) return
  for (const pageId of new Set([...latest.keys()].map(pageOf))) if (pageId) resendSettings(pageId)
})
