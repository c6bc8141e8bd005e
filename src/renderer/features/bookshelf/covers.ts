import { createPictures } from '@/workspace/pictures'

/** The server knows no more than that a book has a cover. */
export const covers = createPictures((bookId) => `nuvra:book-cover:${bookId}`)
