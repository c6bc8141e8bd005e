/*
 * Binds the shared query toolbar to habits; the noun and the query come after the spread, so the
 * caller's props can't replace them.
 */
import { QueryToolbar, type RowToolbarProps } from '@/components/table/toolbar/QueryToolbar'
import { HABIT_QUERY, type HabitFilters } from './model'

export const HabitToolbar = (props: RowToolbarProps<HabitFilters>) => (
  <QueryToolbar {...props} noun="habit" rowQuery={HABIT_QUERY} />
)
