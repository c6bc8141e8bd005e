/*
 * Binds the shared query toolbar to notes, fixing its noun and row query.
 */
import { QueryToolbar, type RowToolbarProps } from '@/components/table/toolbar/QueryToolbar'
import { NOTE_QUERY, type NoteFilters } from './model'

export const NoteToolbar = (props: RowToolbarProps<NoteFilters>) => (
  <QueryToolbar {...props} noun="note" rowQuery={NOTE_QUERY} />
)
