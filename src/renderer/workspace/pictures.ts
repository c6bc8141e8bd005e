import { readText, removeText, writeText } from '@/lib/storage'

const JPEG_QUALITY = 0.82

/**
 * Scales an image down to `longestEdge` pixels if it is larger, and returns it as a data URL. Throws an error with a
 * message for the user.
 */
export async function encodePicture(file: Blob, longestEdge: number): Promise<string> {
  if (!file.type.startsWith('image/')) throw new Error('That file is not an image. Pick a JPG, PNG or WebP.')
  const image = await createImageBitmap(file)
  const scale = Math.min(1, longestEdge / Math.max(image.width, image.height))
  const canvas = document.createElement('canvas')
  canvas.width = Math.round(image.width * scale)
  canvas.height = Math.round(image.height * scale)
  canvas.getContext('2d')?.drawImage(image, 0, 0, canvas.width, canvas.height)
  image.close()
  return canvas.toDataURL('image/jpeg', JPEG_QUALITY)
}

/**
 * How many characters of local storage pictures leave free. Drafts, settings and pending changes have no other place to
 * be stored in.
 */
const RESERVED_LENGTH = 500_000
const PROBE = 'nuvra:room'

function hasRoom(): boolean {
  const fits = writeText(PROBE, ' '.repeat(RESERVED_LENGTH))
  removeText(PROBE)
  return fits
}

/** Returns whether the picture was stored. If not, the previous one stays. */
export function storePicture(key: string, picture: string): boolean {
  const before = readText(key)
  if (!writeText(key, picture)) return false
  if (picture.length <= (before?.length ?? 0) || hasRoom()) return true
  if (before === null) removeText(key)
  else writeText(key, before)
  return false
}

interface Pictures {
  /** Returns the picture as a data URL; null if there is none. */
  read: (rowId: string) => string | null
  /** Returns whether there was enough room. */
  store: (rowId: string, picture: string) => boolean
  remove: (rowId: string) => void
  /** Returns whether the other row has the picture now. If both ids are the same, it restores a removed picture. */
  copy: (fromId: string, toId: string) => boolean
  /** Like `copy`, for a row that got another id. It does not need room for two pictures. */
  move: (fromId: string, toId: string) => boolean
  /**
   * Restores the picture of a row that should have one, after undo has restored the row or its page was copied.
   * `copiedFrom` is the id of the original row.
   */
  restore: (rowId: string, copiedFrom: unknown) => void
  /** The listener is called after a change to any picture. */
  subscribe: (listener: () => void) => () => void
}

/** Pictures that are stored only on this device, by the ids of their rows. */
export function createPictures(keyOf: (rowId: string) => string): Pictures {
  /** Pictures that were removed since the window opened. Undo may restore their rows, and the server has no copy. */
  const removed = new Map<string, string>()
  const listeners = new Set<() => void>()
  const notify = () => {
    for (const listener of listeners) listener()
  }
  addEventListener('storage', ({ key }) => {
    // The user has cleared the whole storage, so undo must not restore any pictures.
    if (key === null) removed.clear()
    if (key === null || key.startsWith(keyOf(''))) notify()
  })

  const read = (rowId: string) => readText(keyOf(rowId))
  function store(rowId: string, picture: string) {
    const stored = storePicture(keyOf(rowId), picture)
    if (stored) notify()
    return stored
  }
  function remove(rowId: string) {
    const picture = read(rowId)
    if (picture === null) return
    removed.set(rowId, picture)
    removeText(keyOf(rowId))
    notify()
  }
  function copy(fromId: string, toId: string) {
    const stored = read(fromId)
    if (stored !== null && fromId === toId) return true
    const picture = stored ?? removed.get(fromId)
    return picture !== undefined && store(toId, picture)
  }
  return {
    read,
    store,
    remove,
    copy,
    move(fromId, toId) {
      const picture = read(fromId)
      if (picture === null) return read(toId) !== null
      remove(fromId)
      const isThere = read(toId) !== null || writeText(keyOf(toId), picture)
      notify()
      return isThere
    },
    restore(rowId, copiedFrom) {
      if (read(rowId) !== null || copy(rowId, rowId)) return
      if (typeof copiedFrom === 'string') copy(copiedFrom, rowId)
    },
    subscribe(listener) {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
  }
}
