import { QueryToolbar, type RowToolbarProps } from '@/components/table/toolbar/QueryToolbar'
import type { VocabularyItem } from '@/components/ui/Pill'
import { TASK_QUERY, type TaskFilters } from './model'
import { tagMeta } from './settings'

interface TaskToolbarProps extends RowToolbarProps<TaskFilters> {
  tags: readonly VocabularyItem[]
}

export function TaskToolbar({ tags, ...props }: TaskToolbarProps) {
  return (
    <QueryToolbar
      {...props}
      noun="task"
      rowQuery={TASK_QUERY}
      vocabulary={tags}
      resolve={(id) => tagMeta(tags, id)}
    />
  )
}
