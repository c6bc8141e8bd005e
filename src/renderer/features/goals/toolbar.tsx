/*
 * Connects the shared query toolbar to goals; noun and query come after the spread, so the
 * caller's props can't replace them.
 */
import { QueryToolbar, type RowToolbarProps } from '@/components/table/toolbar/QueryToolbar'
import { GOAL_QUERY, type GoalFilters } from './model'

export const GoalToolbar = (props: RowToolbarProps<GoalFilters>) => (
  <QueryToolbar {...props} noun="goal" rowQuery={GOAL_QUERY} />
)
