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

/** Keeps a file under the id that it answers; a large picture is made smaller. */
export async function saveMedia(file: Blob): Promise<string> {
  const id = `m-${crypto.randomUUID()}`
  const kept = file.type.startsWith('image/') ? await downscale(file) : file
  await run('readwrite', (media) => media.put(kept, id))
  return id
}

export async function readMedia(id: string): Promise<Blob | undefined> {
  return (await run('readonly', (media) => media.get(id) as IDBRequest<Blob | undefined>)).result
}

export async function deleteMedia(ids: readonly string[]): Promise<void> {
  await run('readwrite', (media) => ids.forEach((id) => media.delete(id)))
}
