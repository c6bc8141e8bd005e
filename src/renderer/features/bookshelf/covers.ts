import { readText, removeText, writeText } from '@/lib/storage'

/*
 * Cover pictures are kept on this machine only, under their books' ids. The server knows no more than that a book has
 * one.
 */

const coverKey = (bookId: string) => `nuvra:book-cover:${bookId}`

/** Pictures removed since the window opened: undo brings their books back, and the server has no copy. */
const removed = new Map<string, string>()

/** The stored picture as a data address; null when there is none. */
export function readCover(bookId: string): string | null {
  return readText(coverKey(bookId))
}

export function clearCover(bookId: string): void {
  const picture = readCover(bookId)
  if (picture === null) return
  removed.set(bookId, picture)
  removeText(coverKey(bookId))
}

/** Answers whether the other book has the cover now. From a book to itself it restores a removed one. */
export function copyCover(fromId: string, toId: string): boolean {
  const stored = readCover(fromId)
  if (stored !== null && fromId === toId) return true
  const picture = stored ?? removed.get(fromId)
  return picture !== undefined && writeText(coverKey(toId), picture)
}
