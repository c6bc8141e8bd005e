import type { VocabularyItem } from '@/components/ui/Pill'
import { TableToolbar, type TableToolbarProps } from '@/components/table/toolbar/TableToolbar'
import { type FilterGroup } from '@/components/table/toolbar/filters'
import { type SortRule } from '@/components/table/types'
import {
  countFilters,
  describeSorts,
  DUE_FILTERS,
  EMPTY_FILTERS,
  FOCUS_FILTERS,
  normalizeSorts,
  PRIORITIES,
  SORT_FIELDS,
  type TaskFilters,
} from './model'
import { tagMeta } from './settings'
import { STATUSES } from '@/lib/statuses'

type Given = Omit<
  TableToolbarProps<TaskFilters>,
  'noun' | 'groups' | 'emptyFilters' | 'filterCount' | 'sorts' | 'sortFields' | 'describeSorts' | 'resolve'
>

interface TaskToolbarProps extends Given {
  /** As stored, in whatever form. */
  sorts: unknown
  onSorts: (rules: SortRule[]) => void
  tags: readonly VocabularyItem[]
}

const GROUPS: readonly FilterGroup[] = [
  { key: 'due', label: 'Due date', options: DUE_FILTERS, single: true },
  { key: 'statuses', label: 'Status', options: STATUSES },
  { key: 'priorities', label: 'Priority', options: PRIORITIES },
  { key: 'focus', label: 'Focus', options: FOCUS_FILTERS },
]

/** The table toolbar set up for tasks. Whoever draws it keeps the search, the filters and the sort. */
export function TaskToolbar({ tags, sorts, ...props }: TaskToolbarProps) {
  return (
    <TableToolbar
      {...props}
      noun="task"
      groups={tags.length > 0 ? [...GROUPS, { key: 'tags', label: 'Tag', options: tags }] : GROUPS}
      emptyFilters={EMPTY_FILTERS}
      filterCount={countFilters(props.filters)}
      sorts={normalizeSorts(sorts)}
      sortFields={SORT_FIELDS}
      describeSorts={describeSorts}
      resolve={(id) => tagMeta(tags, id)}
    />
  )
}
