import { randomId } from '@/lib/randomId'

/*
 * Tells which windows are still open. Each window holds a lock, which the browser releases when the window closes or
 * crashes.
 */

const WINDOW = randomId()
const windowLock = (id: string) => `nuvra:window:${id}`
const changeLock = (changeId: string) => `nuvra:change:${changeId}`
/** Held while a window takes over changes. It gets all of them, since an edit of a new row needs the row's new id. */
const TAKING = 'nuvra:taking-changes'

/** Undefined in old browsers. */
const lockManager = () => (navigator as { locks?: LockManager | null }).locks ?? undefined

let isAnnounced = false
const untilClosed = () => new Promise<never>(() => undefined)

lockManager()
  ?.request(windowLock(WINDOW), () => {
    isAnnounced = true
    return untilClosed()
  })
  // Browsers may block locks as they may block storage.
  .catch(() => undefined)

/** The id of this window. Undefined if other windows cannot find out whether it is open. */
export const ownWindow = (): string | undefined => (isAnnounced ? WINDOW : undefined)

/** The changes that this window has taken over. */
const taken = new Set<string>()

/** Several windows may want to take over a change at the same moment. Only one of them succeeds. */
const take = (locks: LockManager, id: string) =>
  new Promise<boolean>((resolve, reject) => {
    if (taken.has(id)) resolve(true)
    else
      locks
        .request(changeLock(id), { ifAvailable: true }, (lock) => {
          if (lock) taken.add(id)
          resolve(taken.has(id))
          return lock ? untilClosed() : undefined
        })
        .catch(reject)
  })

/**
 * Takes over the stored changes that no other open window deals with. Resolves to their ids. `window` is the window
 * that has stored a change. It is missing if that window was closing.
 */
export async function takeOver(
  changes: readonly { id: string; window?: string | undefined }[],
): Promise<ReadonlySet<string>> {
  const locks = lockManager()
  const ids = changes.map(({ id }) => id)
  if (!locks) return new Set(ids)
  const takeLeft = async () => {
    const { held = [] } = await locks.query()
    const open = new Set(held.map(({ name }) => name))
    const isLeft = (window: string | undefined) =>
      window === undefined || window === WINDOW || !open.has(windowLock(window))
    const left = changes.filter(({ window }) => isLeft(window))
    const results = await Promise.all(left.map(async ({ id }) => ((await take(locks, id)) ? [id] : [])))
    return new Set(results.flat())
  }
  try {
    return await locks.request(TAKING, takeLeft)
  } catch {
    return new Set(ids)
  }
}
