/*
 * Binds the shared query toolbar to books, with their noun and query rules.
 */
import { QueryToolbar, type RowToolbarProps } from '@/components/table/toolbar/QueryToolbar'
import { BOOK_QUERY, type BookFilters } from './model'

export const BookToolbar = (props: RowToolbarProps<BookFilters>) => (
  <QueryToolbar {...props} noun="book" rowQuery={BOOK_QUERY} />
)
