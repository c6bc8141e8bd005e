/*
 * Gives the shared query toolbar the task wording and the query rules of tasks.
 */
import { QueryToolbar, type RowToolbarProps } from '@/components/table/toolbar/QueryToolbar'
import { TASK_QUERY, type TaskFilters } from './model'

export const TaskToolbar = (props: RowToolbarProps<TaskFilters>) => (
  <QueryToolbar {...props} noun="task" rowQuery={TASK_QUERY} />
)
