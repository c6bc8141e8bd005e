import { useState } from 'react'
import { knownSorts } from '@/components/table/toolbar/sorting'
import type { SortRule } from '@/components/table/types'
import type { RecordRow } from '@/workspace/records/types'
import { useTabState } from '@/workspace/tabState'
import type { RowsPage } from '../useRowsPage'
import { rememberPlaces } from './rememberPlaces'

interface RowViewOptions<Row extends RecordRow, Filters extends object> {
  rows: RowsPage<Row>
  /** Begins the tab's keys, as in the page's options. */
  name: string
  emptyFilters: Filters
  sortFields: readonly { id: string; label: string }[]
  /** How a page stands that nobody has sorted. */
  firstSorts?: readonly SortRule[] | undefined
  matches: (row: Row, query: string, filters: Filters) => boolean
  sort: (rows: readonly Row[], rules: readonly SortRule[]) => readonly Row[]
}

export interface RowView<Row, Filters> {
  /** The rows to show, in their order. */
  visible: readonly Row[]
  sorts: readonly SortRule[]
  onSorts: (rules: SortRule[]) => void
  /** What the page's toolbar shows and changes. */
  toolbar: {
    query: string
    onQuery: (text: string) => void
    filters: Filters
    onFilters: (partial: Partial<Filters>) => void
    sorts: readonly SortRule[]
    onSorts: (rules: SortRule[]) => void
  }
  /** Shows every row. */
  showAll: () => void
  /** Clears away what would hide a row that is about to be added; with `last` it shows after all others. */
  makeRoom: (row: Row, last: boolean) => void
}

const UNSORTED: readonly SortRule[] = []

/** What the tab shows of a page's rows: the search, the filters and the sort. */
export function useRowView<Row extends RecordRow, Filters extends object>(
  options: RowViewOptions<Row, Filters>,
): RowView<Row, Filters> {
  const { rows, name, emptyFilters, sortFields, firstSorts = UNSORTED, matches, sort } = options
  // One by one, or a mere selection would filter and sort all rows again.
  const { all, page, inPlace, freeze, thaw } = rows
  const key = `${name}:${page.id}`
  const [query, setQuery] = useTabState(`${key}:query`, '')
  const [filters, setFilters] = useTabState(`${key}:filters`, emptyFilters)
  const [stored, setSorts] = useTabState<unknown>(`${key}:sort`, firstSorts)
  const sorts = knownSorts(stored, sortFields)

  const choose = (given: readonly Row[], text: string, conditions: Filters) =>
    sort(
      given.filter((row) => matches(row, text, conditions)),
      sorts,
    )
  const [remembered] = useState(() => rememberPlaces<Row>())
  const chosen = remembered(all, (given) => choose(given, query, filters))
  const onQuery = (text: string) => {
    thaw()
    setQuery(text)
  }
  const onFilters = (partial: Partial<Filters>) => {
    thaw()
    setFilters((now) => ({ ...now, ...partial }))
  }
  const onSorts = (rules: SortRule[]) => {
    thaw()
    setSorts(rules)
  }

  return {
    visible: inPlace(chosen),
    sorts,
    onSorts,
    toolbar: { query, onQuery, filters, onFilters, sorts, onSorts },
    showAll() {
      onQuery('')
      setFilters(emptyFilters)
    },
    makeRoom(row, last) {
      const conditions = matches(row, '', filters) ? filters : emptyFilters
      setQuery('')
      setFilters(conditions)
      if (last) freeze(inPlace(choose(all, '', conditions)))
    },
  }
}

/** Rows that the tab keeps unfolded (or folded), by any id that they ever had. */
export function useRowSet(
  key: string,
  { ids }: Pick<RowsPage<RecordRow>, 'ids'>,
): [rowIds: readonly string[], toggle: (id: string) => void] {
  const [stored, setStored] = useTabState<readonly string[]>(key, [])
  return [
    stored.map(ids.current),
    (id) =>
      setStored((now) => {
        const current = now.map(ids.current)
        return current.includes(id) ? current.filter((other) => other !== id) : [...current, id]
      }),
  ]
}
