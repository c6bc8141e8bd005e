import type { VocabularyItem } from '@/components/ui/Pill'
import type { FilterGroup } from './filters'
import type { RowQuery } from './rowQuery'
import { TableToolbar, type TableToolbarProps } from './TableToolbar'

/** What the toolbar of one page type is given. Whoever draws it keeps the search, the filters and the sort. */
export interface RowToolbarProps<Filters extends object> extends Omit<
  TableToolbarProps<Filters>,
  'noun' | 'groups' | 'emptyFilters' | 'filterCount' | 'sorts' | 'sortFields' | 'describeSorts'
> {
  /** As stored, in whatever form. */
  sorts: unknown
  /** The page's own values. */
  vocabulary: readonly VocabularyItem[]
}

interface QueryToolbarProps<Row, Filters extends object> extends RowToolbarProps<Filters> {
  noun: string
  rowQuery: RowQuery<Row, Filters>
  /** The editors of conditions that are no choice, by their keys. */
  editors?: Readonly<Record<string, Pick<FilterGroup, 'render' | 'summarise'>>> | undefined
}

/** The table toolbar, set up by how a page type's rows are searched, filtered and sorted. */
export function QueryToolbar<Row, Filters extends object>({
  rowQuery,
  vocabulary,
  editors,
  sorts,
  ...props
}: QueryToolbarProps<Row, Filters>) {
  const groups = rowQuery.conditions.flatMap(([key, { label, options, single, empty, count }]) => {
    const offered = options?.(vocabulary) ?? []
    // A vocabulary without values has nothing to choose.
    if (options && offered.length === 0) return []
    const group: FilterGroup = {
      key,
      label,
      options: offered,
      single,
      clear: empty,
      isSet: (value) => count(value) > 0,
      ...editors?.[key],
    }
    return group
  })
  return (
    <TableToolbar
      {...props}
      groups={groups}
      emptyFilters={rowQuery.emptyFilters}
      filterCount={rowQuery.countFilters(props.filters)}
      sorts={rowQuery.normalizeSorts(sorts)}
      sortFields={rowQuery.sortFields}
      describeSorts={rowQuery.describeSorts}
    />
  )
}
