import { QueryToolbar, type RowToolbarProps } from '@/components/table/toolbar/QueryToolbar'
import type { VocabularyItem } from '@/components/ui/Pill'
import { GOAL_QUERY, type GoalFilters } from './model'
import { tagMeta } from './settings'

interface GoalToolbarProps extends RowToolbarProps<GoalFilters> {
  tags: readonly VocabularyItem[]
}

export function GoalToolbar({ tags, ...props }: GoalToolbarProps) {
  return (
    <QueryToolbar
      {...props}
      noun="goal"
      rowQuery={GOAL_QUERY}
      vocabulary={tags}
      resolve={(id) => tagMeta(tags, id)}
    />
  )
}
