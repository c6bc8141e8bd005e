import { QueryToolbar, type RowToolbarProps } from '@/components/table/toolbar/QueryToolbar'
import type { VocabularyItem } from '@/components/ui/Pill'
import { NOTE_QUERY, type NoteFilters } from './model'
import { tagMeta } from './settings'

interface NoteToolbarProps extends RowToolbarProps<NoteFilters> {
  /** The page's categories. */
  tags: readonly VocabularyItem[]
}

export function NoteToolbar({ tags, ...props }: NoteToolbarProps) {
  return (
    <QueryToolbar
      {...props}
      noun="note"
      rowQuery={NOTE_QUERY}
      vocabulary={tags}
      resolve={(id) => tagMeta(tags, id)}
    />
  )
}
