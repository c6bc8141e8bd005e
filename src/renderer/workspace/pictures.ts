import { readText, removeText, writeText } from '@/lib/storage'

const JPEG_QUALITY = 0.82

/** A picked picture, made no larger than it has to be, as a data address; throws a message that can be shown. */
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

/** Characters that pictures leave free: drafts, settings and unsent changes have no other place to be kept in. */
const FREE = 500_000
const PROBE = 'nuvra:room'

function hasRoom(): boolean {
  const fits = writeText(PROBE, ' '.repeat(FREE))
  removeText(PROBE)
  return fits
}

/** Answers whether the picture is kept; what was there before stays when it is not. */
export function keepPicture(key: string, picture: string): boolean {
  const before = readText(key)
  if (!writeText(key, picture)) return false
  if (picture.length <= (before?.length ?? 0) || hasRoom()) return true
  if (before === null) removeText(key)
  else writeText(key, before)
  return false
}

interface Pictures {
  /** The stored picture as a data address; null when there is none. */
  read: (rowId: string) => string | null
  /** Answers whether there was room. */
  keep: (rowId: string, picture: string) => boolean
  remove: (rowId: string) => void
  /** Answers whether the other row has the picture now. From a row to itself it restores a removed one. */
  copy: (fromId: string, toId: string) => boolean
  /** As `copy`, for a row that goes by another id from now on: its picture needs no room for two. */
  move: (fromId: string, toId: string) => boolean
  /** For a row that is said to have a picture: undo may have given it back, or a copy of its page made the row. */
  follow: (rowId: string, copiedFrom: unknown) => void
  /** Tells of every change to any of them. */
  subscribe: (listener: () => void) => () => void
}

/** Pictures that are kept on this machine only, under the ids of their rows. */
export function createPictures(keyOf: (rowId: string) => string): Pictures {
  /** Removed since the window opened: undo brings their rows back, and the server has no copy. */
  const removed = new Map<string, string>()
  const listeners = new Set<() => void>()
  const tell = () => {
    for (const listener of listeners) listener()
  }
  addEventListener('storage', ({ key }) => {
    // Emptied as a whole, the storage holds nothing that undo should bring back.
    if (key === null) removed.clear()
    if (key === null || key.startsWith(keyOf(''))) tell()
  })

  const read = (rowId: string) => readText(keyOf(rowId))
  function keep(rowId: string, picture: string) {
    const kept = keepPicture(keyOf(rowId), picture)
    if (kept) tell()
    return kept
  }
  function remove(rowId: string) {
    const picture = read(rowId)
    if (picture === null) return
    removed.set(rowId, picture)
    removeText(keyOf(rowId))
    tell()
  }
  function copy(fromId: string, toId: string) {
    const stored = read(fromId)
    if (stored !== null && fromId === toId) return true
    const picture = stored ?? removed.get(fromId)
    return picture !== undefined && keep(toId, picture)
  }
  return {
    read,
    keep,
    remove,
    copy,
    move(fromId, toId) {
      const picture = read(fromId)
      if (picture === null) return read(toId) !== null
      remove(fromId)
      const isThere = read(toId) !== null || writeText(keyOf(toId), picture)
      tell()
      return isThere
    },
    follow(rowId, copiedFrom) {
      if (read(rowId) !== null || copy(rowId, rowId)) return
      if (typeof copiedFrom === 'string') copy(copiedFrom, rowId)
    },
    subscribe(listener) {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
  }
}
