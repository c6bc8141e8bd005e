import { QueryToolbar, type RowToolbarProps } from '@/components/table/toolbar/QueryToolbar'
import type { VocabularyItem } from '@/components/ui/Pill'
import { HABIT_QUERY, type HabitFilters } from './model'
import { tagMeta } from './settings'

interface HabitToolbarProps extends RowToolbarProps<HabitFilters> {
  tags: readonly VocabularyItem[]
}

export function HabitToolbar({ tags, ...props }: HabitToolbarProps) {
  return (
    <QueryToolbar
      {...props}
      noun="habit"
      rowQuery={HABIT_QUERY}
      vocabulary={tags}
      resolve={(id) => tagMeta(tags, id)}
    />
  )
}
