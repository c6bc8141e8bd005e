import type { VocabularyItem } from '@/components/ui/Pill'
import type { FilterGroup } from './filters'
import type { RowQuery } from './rowQuery'
import { TableToolbar, type TableToolbarProps } from './TableToolbar'

/** The props of a page type's toolbar. The component that renders the toolbar stores search, filters and sort. */
export interface RowToolbarProps<Filters extends object> extends Omit<
  TableToolbarProps<Filters>,
  'noun' | 'groups' | 'emptyFilters' | 'filterCount' | 'sorts' | 'sortFields' | 'describeSorts'
> {
  /** The stored sort, not validated yet. */
  sorts: unknown
  /** The values from the page's settings, such as its tags. */
  vocabulary: readonly VocabularyItem[]
}

interface QueryToolbarProps<Row, Filters extends object> extends RowToolbarProps<Filters> {
  noun: string
  rowQuery: RowQuery<Row, Filters>
  /** Editors for conditions without options, such as a range, by the key of the condition. */
  editors?: Readonly<Record<string, Pick<FilterGroup, 'render' | 'summarise'>>> | undefined
}

/** A `TableToolbar` that is configured by the `rowQuery` of a page type. */
export function QueryToolbar<Row, Filters extends object>({
  rowQuery,
  vocabulary,
  editors,
  sorts,
  ...props
}: QueryToolbarProps<Row, Filters>) {
  const groups = rowQuery.conditions.flatMap(([key, { label, options, single, empty, count }]) => {
    const offered = options?.(vocabulary) ?? []
    // Without values in the vocabulary there is nothing to filter by.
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
