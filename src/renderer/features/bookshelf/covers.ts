import { readText, removeText, writeText } from '@/lib/storage'

export const coverKey = (bookId: string) => `nuvra:book-cover:${bookId}`

/** The stored picture as a data address; null when there is none. */
export function readCover(bookId: string): string | null {
  return readText(coverKey(bookId))
}

export function clearCover(bookId: string): void {
  removeText(coverKey(bookId))
}

/** Answers whether a cover was copied. */
export function copyCover(fromId: string, toId: string): boolean {
  const picture = readCover(fromId)
  return picture !== null && writeText(coverKey(toId), picture)
}
