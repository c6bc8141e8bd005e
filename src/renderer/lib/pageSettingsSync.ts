import { ApiError } from './api'
import { isUnavailable, subscribeStatus } from './serverStatus'
import { readJson, writeJson } from './storage'

/** Sends a patch of a page's settings, an object from type to record, to the server. */
export type PageSettingsSink = (pageId: string, patch: Record<string, unknown>) => Promise<unknown>

export const PAGE_SETTINGS_KEY = /^nuvra:([a-z-]+)-settings:(.+)$/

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

export function unsentKeys(pageId: string): Set<string> {
  return new Set(
    [...latest.keys(), ...storedKeys()].filter((key) => PAGE_SETTINGS_KEY.exec(key)?.[2] === pageId),
  )
}

/** Brings a written record to the server; null stands for one that was reset. Other keys stay on this machine. */
export function sendSettings(key: string, record: unknown): void {
  const pageId = PAGE_SETTINGS_KEY.exec(key)?.[2]
  if (!pageId) return
  latest.set(key, record)
  const keys = storedKeys()
  if (!keys.includes(key)) writeJson(UNSENT_KEY, [...keys, key])

  const queue = queues.get(pageId)
  if (queue) queue.push({ key, record })
  else void drain(pageId, [{ key, record }])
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
    await sink(pageId, { [PAGE_SETTINGS_KEY.exec(key)?.[1] ?? '']: record })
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
    sendSettings(key, latest.has(key) ? latest.get(key) : (readJson(key) ?? null))
  }
}

subscribeStatus(() => {
  if (isUnavailable()) return
  for (const pageId of new Set([...latest.keys()].map((key) => PAGE_SETTINGS_KEY.exec(key)?.[2] ?? ''))) {
    resendSettings(pageId)
  }
})
