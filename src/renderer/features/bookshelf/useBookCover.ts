import type { RowsPage } from '@/components/page/useRowsPage'
import { covers, storeCover } from './covers'
import { books } from './data'
import type { Book } from './model'

/**
 * Returns a function that stores a picked picture as the cover of a book, or removes the cover if nothing was picked.
 * It rejects with a message for the user if the picture cannot be stored.
 */
export function useBookCover({ page, ids, patch, edit }: RowsPage<Book>) {
  const { update, rows } = books.page(page.id)
  const hasCover = (id: string) => rows().some((book) => book.id === id && book.cover)
  return async ({ id }: Book, picked: File | null) => {
    if (picked) {
      await storeCover(() => ids.current(id), picked)
      patch(ids.current(id), { cover: true })
      return
    }
    edit('edit book', () =>
      update.mutate(
        { id, patch: { cover: false } },
        {
          onSuccess() {
            // The user may have picked a new picture in the meantime.
            if (!hasCover(ids.current(id))) covers.remove(ids.current(id))
          },
        },
      ),
    )
  }
}
