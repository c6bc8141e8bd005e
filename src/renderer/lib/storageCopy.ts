/*
 * Chromium writes local storage to the disk only now and then, sometimes a minute late. If the whole browser crashes,
 * the latest values are lost. So values that nobody may lose are copied to a database, which is on the disk within
 * milliseconds. The next start restores the lost values from there.
 */

const DATABASE = 'nuvra-storage-copy'
const VALUES = 'values'
/** The time of the last write to local storage. It is lost together with the values that were written then. */
const CLOCK_KEY = 'nuvra:storage-clock'

/**
 * What the server may not have yet (pending changes, drafts, page settings and focus sessions), and the user's pictures,
 * which it never gets.
 */
const COPIED =
  /^nuvra:(unsent-|drafts$|focus-session$|finished-focus-sessions$|banner-img:|book-cover:|[a-z-]+-settings:)/

interface Copy {
  key: string
  /** Null if the value was removed. */
  text: string | null
  at: number
}

/** Other browsers need no copies. */
const isNeeded = 'userAgentData' in navigator

function clock(): number {
  try {
    return Number(localStorage.getItem(CLOCK_KEY))
  } catch {
    return 0
  }
}

function setClock(at: number): void {
  try {
    localStorage.setItem(CLOCK_KEY, String(at))
  } catch {
    // There is no room. The next start then compares more values than it has to.
  }
}

const resultOf = <Result>(request: IDBRequest<Result>) =>
  new Promise<Result>((resolve, reject) => {
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error ?? new Error('No database'))
  })

/** Async, so that it rejects where the browser blocks databases. */
async function open(): Promise<IDBDatabase> {
  const request = indexedDB.open(DATABASE, 1)
  request.onupgradeneeded = () => request.result.createObjectStore(VALUES, { keyPath: 'key' })
  return resultOf(request)
}

const database = isNeeded ? open() : undefined
// Without a database, values are only in local storage.
database?.catch(() => undefined)

const DAY = 24 * 60 * 60 * 1000

/** Restores the values that local storage has lost. Then reloads the window, which may have read older ones already. */
async function restore(): Promise<void> {
  if (!database) return
  // Comes first, since every write in this window changes the clock.
  const lastWrite = clock()
  const values = (await database).transaction(VALUES, 'readwrite').objectStore(VALUES)
  const all = await resultOf(values.getAll() as IDBRequest<Copy[]>)
  for (const { key, at } of all) if (at <= lastWrite && at < Date.now() - DAY) values.delete(key)
  const lost = all.filter(
    ({ key, text, at }) =>
      // A value that was written after this window had opened comes from another open window, so it is not lost.
      at > lastWrite && at < performance.timeOrigin && localStorage.getItem(key) !== text,
  )
  if (lost.length === 0) return
  for (const { key, text } of lost) {
    if (text === null) localStorage.removeItem(key)
    else localStorage.setItem(key, text)
  }
  // This window may have written as well since it has opened. Those copies are outdated now.
  setClock(Math.max(clock(), ...lost.map(({ at }) => at)))
  location.reload()
  await new Promise(() => undefined)
}

/** In ms. A damaged browser profile may never open its databases, and the pages must appear nevertheless. */
const PATIENCE = 3000

/** Resolves once local storage is complete, or cannot be completed. */
export const storageRestored: Promise<void> = Promise.race([
  restore().catch(() => undefined),
  new Promise<void>((resolve) => setTimeout(resolve, PATIENCE)),
])

/** Call this after a value in local storage has been written or, with null, removed. */
export function copyValue(key: string, text: string | null): void {
  if (!database || !COPIED.test(key)) return
  const copy: Copy = { key, text, at: Math.max(Date.now(), clock() + 1) }
  setClock(copy.at)
  database
    .then((opened) => opened.transaction(VALUES, 'readwrite').objectStore(VALUES).put(copy))
    .catch(() => undefined)
}
