import { accountId } from '@/lib/server/session'
import { downscale } from './downscale'

/** The photos and videos of trips: they stay on this machine, and a place knows only their ids. */
const DATABASE = 'nuvra-trip-media'
const MEDIA = 'media'

let opened: Promise<IDBDatabase> | undefined

const reasonOf = ({ error }: IDBRequest | IDBTransaction) => error ?? new Error('No place for photos')

/** Once for the life of the page, also when it fails. */
function open(): Promise<IDBDatabase> {
  opened ??= new Promise((resolve, reject) => {
    const request = indexedDB.open(DATABASE, 1)
    request.onupgradeneeded = () => request.result.createObjectStore(MEDIA)
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(reasonOf(request))
  })
  return opened
}

/** Resolves once everything asked for is done, or fails as a whole. */
async function run<Result>(
  mode: IDBTransactionMode,
  ask: (media: IDBObjectStore) => Result,
): Promise<Result> {
  const transaction = (await open()).transaction(MEDIA, mode)
  const asked = ask(transaction.objectStore(MEDIA))
  return new Promise((resolve, reject) => {
    transaction.oncomplete = () => resolve(asked)
    transaction.onabort = () => reject(reasonOf(transaction))
  })
}

/** A second key, which says whose a photo is: its id alone does not. Under it stands when the photo was removed, if it was. */
const markOf = (account: string, id: string) => `${account}/${id}`

/** Keeps a file under the id that it answers; a large picture is made smaller. */
export async function saveMedia(file: Blob): Promise<string> {
  const id = `m-${crypto.randomUUID()}`
  const kept = file.type.startsWith('image/') ? await downscale(file) : file
  const account = accountId()
  await run('readwrite', (media) => {
    media.put(kept, id)
    if (account) media.put('', markOf(account, id))
  })
  return id
}

export async function readMedia(id: string): Promise<Blob | undefined> {
  return (await run('readonly', (media) => media.get(id) as IDBRequest<Blob | undefined>)).result
}

/** Photos that say whose they are, with their accounts. */
async function readOwners(): Promise<Map<string, string>> {
  const keys = (await run('readonly', (media) => media.getAllKeys())).result as string[]
  const marks = keys.map((key) => key.split('/')).filter(({ length }) => length === 2)
  return new Map(marks.map(([account = '', id = '']) => [id, account]))
}

/** Other people's stay, also where an imported trip names them: they exist nowhere else. */
async function ownAmong(ids: readonly string[], account: string): Promise<string[]> {
  const owners = await readOwners()
  return ids.filter((id) => (owners.get(id) ?? account) === account)
}

/** Notes that photos were removed just now, or with null that they have been brought back. */
export async function noteRemoval(ids: readonly string[], time: number | null = Date.now()): Promise<void> {
  const account = accountId()
  if (!account || ids.length === 0) return
  const own = await ownAmong(ids, account)
  await run('readwrite', (media) => {
    for (const id of own) media.put(time ?? '', markOf(account, id))
  })
}

/** What the account has removed before a moment. */
export async function removedBefore(time: number, account: string): Promise<string[]> {
  const ids = [...(await readOwners())].filter(([, owner]) => owner === account).map(([id]) => id)
  const times = await run('readonly', (media) =>
    ids.map((id) => media.get(markOf(account, id)) as IDBRequest<number | ''>),
  )
  return ids.filter((_, at) => (times[at]?.result || Infinity) < time)
}

export async function deleteMedia(ids: readonly string[], account = accountId() ?? ''): Promise<void> {
  const own = await ownAmong(ids, account)
  await run('readwrite', (media) => {
    for (const id of own) [id, markOf(account, id)].forEach((key) => media.delete(key))
  })
}

/** The account is gone for good. `named`: what its trips show, since older photos do not say whose they are. */
export async function forgetMedia(account: string, named: readonly string[]): Promise<void> {
  const marked = [...(await readOwners())].filter(([, owner]) => owner === account).map(([id]) => id)
  await deleteMedia([...marked, ...named], account)
}
