import { accountId } from '@/lib/server/session'
import { downscale } from './downscale'

/** The photos and videos of trips are stored on this device only. Places contain just their ids. */
const DATABASE = 'nuvra-trip-media'
const MEDIA = 'media'

let opened: Promise<IDBDatabase> | undefined

const reasonOf = ({ error }: IDBRequest | IDBTransaction) => error ?? new Error('No place for photos')

/** Opens the database once per window. A failure is not retried. */
function open(): Promise<IDBDatabase> {
  opened ??= new Promise((resolve, reject) => {
    const request = indexedDB.open(DATABASE, 1)
    request.onupgradeneeded = () => request.result.createObjectStore(MEDIA)
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(reasonOf(request))
  })
  return opened
}

/** Runs requests in one transaction. Resolves when it is complete, and rejects if it is aborted. */
async function run<Result>(
  mode: IDBTransactionMode,
  request: (media: IDBObjectStore) => Result,
): Promise<Result> {
  const transaction = (await open()).transaction(MEDIA, mode)
  const result = request(transaction.objectStore(MEDIA))
  return new Promise((resolve, reject) => {
    transaction.oncomplete = () => resolve(result)
    transaction.onabort = () => reject(reasonOf(transaction))
  })
}

/**
 * The key of a second entry for each photo, which says to which account it belongs. Its value is the time at which the
 * photo was removed, or empty.
 */
const ownerKey = (account: string, id: string) => `${account}/${id}`

/** Stores a file and returns its new id. Large pictures are scaled down. */
export async function saveMedia(file: Blob): Promise<string> {
  const id = `m-${crypto.randomUUID()}`
  const stored = file.type.startsWith('image/') ? await downscale(file) : file
  const account = accountId()
  await run('readwrite', (media) => {
    media.put(stored, id)
    if (account) media.put('', ownerKey(account, id))
  })
  return id
}

export async function readMedia(id: string): Promise<Blob | undefined> {
  return (await run('readonly', (media) => media.get(id) as IDBRequest<Blob | undefined>)).result
}

/** Maps the ids of photos to their accounts. Older photos have no account. */
async function readOwners(): Promise<Map<string, string>> {
  const keys = (await run('readonly', (media) => media.getAllKeys())).result as string[]
  const marks = keys.map((key) => key.split('/')).filter(({ length }) => length === 2)
  return new Map(marks.map(([account = '', id = '']) => [id, account]))
}

/**
 * Leaves out the photos of other accounts. An imported trip may show them, but they must not be deleted with it: there
 * is no other copy.
 */
async function filterOwned(ids: readonly string[], account: string): Promise<string[]> {
  const owners = await readOwners()
  return ids.filter((id) => (owners.get(id) ?? account) === account)
}

/** Marks photos as removed at this time or, with null, as not removed. */
export async function markRemoved(ids: readonly string[], time: number | null = Date.now()): Promise<void> {
  const account = accountId()
  if (!account || ids.length === 0) return
  const own = await filterOwned(ids, account)
  await run('readwrite', (media) => {
    for (const id of own) media.put(time ?? '', ownerKey(account, id))
  })
}

/** The ids of photos that the account has removed before this time. */
export async function removedBefore(time: number, account: string): Promise<string[]> {
  const ids = [...(await readOwners())].filter(([, owner]) => owner === account).map(([id]) => id)
  const times = await run('readonly', (media) =>
    ids.map((id) => media.get(ownerKey(account, id)) as IDBRequest<number | ''>),
  )
  return ids.filter((_, at) => (times[at]?.result || Infinity) < time)
}

export async function deleteMedia(ids: readonly string[], account = accountId() ?? ''): Promise<void> {
  const own = await filterOwned(ids, account)
  await run('readwrite', (media) => {
    for (const id of own) [id, ownerKey(account, id)].forEach((key) => media.delete(key))
  })
}

/**
 * Deletes all photos of a deleted account. `named` are the photos in its trips, since older photos are not marked with
 * their account.
 */
export async function deleteAccountMedia(account: string, named: readonly string[]): Promise<void> {
  const marked = [...(await readOwners())].filter(([, owner]) => owner === account).map(([id]) => id)
  await deleteMedia([...marked, ...named], account)
}
