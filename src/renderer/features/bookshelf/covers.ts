import { useSyncExternalStore } from 'react'
import { createPictures, encodePicture } from '@/workspace/pictures'
import type { Book } from './model'

/** The server knows no more than that a book has a cover. */
export const covers = createPictures((bookId) => `nuvra:book-cover:${bookId}`)

const MAX_EDGE = 600

/**
 * Keeps a picture as a book's cover; throws a message that can be shown. `idOf` gives the id that the book has once the
 * picture is ready: the server may have named it meanwhile.
 */
export async function storeCover(idOf: () => string, file: Blob): Promise<void> {
  const picture = await encodePicture(file, MAX_EDGE)
  if (!covers.keep(idOf(), picture)) {
    throw new Error(
      'Not enough local storage for this cover. Remove a cover from another book, or use a smaller file.',
    )
  }
}

/** Pictures are long texts: each is read once, and again after a change to any of them. */
const shown = new Map<string, string | null>()
covers.subscribe(() => shown.clear())

function shownCover({ id, cover }: Pick<Book, 'id' | 'cover'>): string | null {
  if (!cover) return null
  const known = shown.get(id)
  if (known !== undefined) return known
  const picture = covers.read(id)
  shown.set(id, picture)
  return picture
}

/** The picture to draw a book with, wherever it comes from and goes to meanwhile; null for its jacket. */
export const useCover = (book: Pick<Book, 'id' | 'cover'>): string | null =>
  useSyncExternalStore(covers.subscribe, () => shownCover(book))
