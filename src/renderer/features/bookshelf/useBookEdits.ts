import type { RowsPage } from '@/components/page/useRowsPage'
import { withoutSession, withSession, withStatusEffects, type Book } from './model'

/** A change to one of these fields records reading. */
const READING_FIELDS = ['status', 'dateFinished']

/**
 * Edits of books. Those that record reading keep the order on screen: with the default settings, a finished book would
 * otherwise jump to the end at once.
 */
export function useBookEdits(rows: RowsPage<Book>, visible: readonly Book[]) {
  const patch: RowsPage<Book>['patch'] = (id, fields, label, editOptions) => {
    const book = rows.find(id)
    const change = typeof fields === 'function' ? book && fields(book) : fields
    const keepsOrder =
      editOptions?.keepOrder ?? Object.keys(change ?? {}).some((field) => READING_FIELDS.includes(field))
    if (keepsOrder) rows.freeze(visible, id)
    rows.patch(id, fields, label, keepsOrder ? { ...editOptions, keepOrder: true } : editOptions)
  }
  return {
    patch,
    toggleRead: ({ id, status }: Book) =>
      status === 'read'
        ? patch(id, (book) => withStatusEffects('reading', book), 'reopen book')
        : patch(id, (book) => withStatusEffects('read', book), 'finish book'),
    log: ({ id }: Book, amount: number, day: string) =>
      patch(id, (book) => withSession(book, amount, day), 'log reading', { keepOrder: true }),
    unlog: ({ id }: Book, sessionId: string) =>
      patch(id, (book) => withoutSession(book, sessionId), 'remove reading'),
  }
}
