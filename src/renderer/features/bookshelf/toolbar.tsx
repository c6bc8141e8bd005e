import { QueryToolbar, type RowToolbarProps } from '@/components/table/toolbar/QueryToolbar'
import type { VocabularyItem } from '@/components/ui/Pill'
import { BOOK_QUERY, type BookFilters } from './model'
import { genreMeta } from './settings'

interface BookToolbarProps extends RowToolbarProps<BookFilters> {
  genres: readonly VocabularyItem[]
}

export function BookToolbar({ genres, ...props }: BookToolbarProps) {
  return (
    <QueryToolbar
      {...props}
      noun="book"
      rowQuery={BOOK_QUERY}
      vocabulary={genres}
      resolve={(id) => genreMeta(genres, id)}
    />
  )
}
