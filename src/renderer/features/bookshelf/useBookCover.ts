import type { RowsPage } from '@/components/page/useRowsPage'
import { covers, storeCover } from './covers'
import { books } from './data'
import type { Book } from './model'

/**
 * Gives a book the picked picture as its cover, or takes its cover away. The promise rejects with a message that can be
 * shown when the picture cannot be kept.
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
            // A new picture may have been picked meanwhile.
            if (!hasCover(ids.current(id))) covers.remove(ids.current(id))
          },
        },
      ),
    )
  }
}
