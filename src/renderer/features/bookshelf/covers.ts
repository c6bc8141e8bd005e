import { useSyncExternalStore } from 'react'
import { createPictures, encodePicture } from '@/workspace/pictures'
import type { Book } from './model'

/** Cover pictures are stored only on this device. The server just knows whether a book has one. */
export const covers = createPictures((bookId) => `nuvra:book-cover:${bookId}`)

const MAX_EDGE = 600

/**
 * Stores a picture as the cover of a book, or throws an error with a message for the user. `idOf` is called once the
 * picture is ready, since the server may have given the book another id by then.
 */
export async function storeCover(idOf: () => string, file: Blob): Promise<void> {
  const picture = await encodePicture(file, MAX_EDGE)
  if (!covers.store(idOf(), picture)) {
    throw new Error(
      'Not enough local storage for this cover. Remove a cover from another book, or use a smaller file.',
    )
  }
}

/** Caches the pictures, so that not every render reads these long texts from local storage. */
const cache = new Map<string, string | null>()
covers.subscribe(() => cache.clear())

function readCover({ id, cover }: Pick<Book, 'id' | 'cover'>): string | null {
  if (!cover) return null
  const cached = cache.get(id)
  if (cached !== undefined) return cached
  const picture = covers.read(id)
  cache.set(id, picture)
  return picture
}

/**
 * Returns the cover picture of a book, or null if it has none. The component renders again when the picture changes.
 */
export const useCover = (book: Pick<Book, 'id' | 'cover'>): string | null =>
  useSyncExternalStore(covers.subscribe, () => readCover(book))
