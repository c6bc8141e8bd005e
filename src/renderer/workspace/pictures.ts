import { readText, removeText, writeText } from '@/lib/storage'

interface Pictures {
  /** The stored picture as a data address; null when there is none. */
  read: (rowId: string) => string | null
  remove: (rowId: string) => void
  /** Answers whether the other row has the picture now. From a row to itself it restores a removed one. */
  copy: (fromId: string, toId: string) => boolean
  /** When the server copied a page, its pictures are still to follow: they are only here. */
  follow: (rowId: string, copiedFrom: unknown) => void
}

/** Pictures that are kept on this machine only, under the ids of their rows. */
export function createPictures(keyOf: (rowId: string) => string): Pictures {
  /** Removed since the window opened: undo brings their rows back, and the server has no copy. */
  const removed = new Map<string, string>()
  const read = (rowId: string) => readText(keyOf(rowId))
  const copy = (fromId: string, toId: string) => {
    const stored = read(fromId)
    if (stored !== null && fromId === toId) return true
    const picture = stored ?? removed.get(fromId)
    return picture !== undefined && writeText(keyOf(toId), picture)
  }
  return {
    read,
    copy,
    follow(rowId, copiedFrom) {
      if (typeof copiedFrom === 'string' && read(rowId) === null) copy(copiedFrom, rowId)
    },
    remove(rowId) {
      const picture = read(rowId)
      if (picture === null) return
      removed.set(rowId, picture)
      removeText(keyOf(rowId))
    },
  }
}
