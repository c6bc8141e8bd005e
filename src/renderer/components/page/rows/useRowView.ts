import { useState } from 'react'
import type { RowQuery } from '@/components/table/toolbar/rowQuery'
import type { SortRule } from '@/components/table/types'
import type { VocabularyItem } from '@/components/ui/Pill'
import { useAppSettings } from '@/lib/settings/AppSettingsProvider'
import { useToday } from '@/lib/useToday'
import type { Revert } from '@/workspace/historyStore'
import type { RecordRow } from '@/workspace/records/types'
import { useTabState } from '@/workspace/tabState'
import type { RowsPage } from '../useRowsPage'
import { createSortCache } from './sortCache'

const NONE: readonly VocabularyItem[] = []

interface RowViewOptions<Row extends RecordRow, Filters extends object> {
  rows: RowsPage<Row>
  query: RowQuery<Row, Filters>
  /** The page's tags, categories or genres: the search finds rows by their names, and the filter offers them. */
  vocabulary?: readonly VocabularyItem[] | undefined
  /** Whether some rows come first or last whatever the sort, such as completed tasks. A setting of the page. */
  ranked?: boolean | undefined
  /** Adding a row sorts all rows again, even if their order is frozen. */
  sortsOnAdd?: boolean | undefined
  /** Limits the page to some of its rows, such as those of one month. */
  scope?: Scope<Row, Filters> | undefined
}

interface Scope<Row, Filters> {
  has: (row: Row) => boolean
  /**
   * Changes the scope so that it contains the row. Returns the `has` of the new scope, and the filters that still
   * apply.
   */
  goTo: (row: Row, filters: Filters) => { has: (row: Row) => boolean; filters: Filters }
}

export interface RowView<Row, Filters> {
  /** The rows to show, in order. */
  visible: readonly Row[]
  /** Whether a search or a filter is active. */
  isNarrowed: boolean
  sorts: readonly SortRule[]
  onSorts: (rules: SortRule[]) => void
  /** Clears the sort. The returned function restores it, unless the user has sorted the rows again since. */
  clearSorts: () => Revert
  /** The props of the page's toolbar. */
  toolbar: {
    query: string
    onQuery: (text: string) => void
    filters: Filters
    onFilters: (partial: Partial<Filters>) => void
    sorts: readonly SortRule[]
    onSorts: (rules: SortRule[]) => void
    vocabulary: readonly VocabularyItem[]
  }
  /** Clears the search and all filters. */
  showAll: () => void
  /**
   * Changes the scope, the search and the filters so that the row is visible. A row that is about to be added gets its
   * sorted place or, with `last`, the place after all others.
   */
  ensureVisible: (row: Row, last?: boolean) => void
}

/** The search, filters and sort of the page in this tab, and the resulting rows. */
export function useRowView<Row extends RecordRow, Filters extends object>(
  options: RowViewOptions<Row, Filters>,
): RowView<Row, Filters> {
  const { rows, query: type, vocabulary = NONE, ranked = true, sortsOnAdd = false, scope } = options
  // Destructured for the compiler's cache: if it depended on `rows`, selecting a row would filter and sort all of them
  // again.
  const { all, ids, page, name, inPlace, freeze, thaw, newKey, editedCell } = rows
  const { emptyFilters } = type
  const today = useToday()
  const { weekStartsOn } = useAppSettings().settings
  const key = `${name}:${page.id}`
  const [query, setQuery] = useTabState(`${key}:query`, '')
  const [storedFilters, setFilters] = useTabState<unknown>(`${key}:filters`, emptyFilters)
  const [storedSorts, setSorts] = useTabState<unknown>(`${key}:sort`, type.defaultSorts)
  const filters = type.readFilters(storedFilters)
  const sorts = type.normalizeSorts(storedSorts)

  const matches = (row: Row, text: string, conditions: Filters) =>
    type.matchesQuery(row, text, vocabulary) && type.matchesFilters(row, conditions, today, weekStartsOn)
  const isNarrowed = (text: string, conditions: Filters) =>
    text.trim() !== '' || type.countFilters(conditions) > 0
  const arrange = (given: readonly Row[], text: string, conditions: Filters) => {
    const matching = isNarrowed(text, conditions)
      ? given.filter((row) => ids.key(row.id) === newKey || matches(row, text, conditions))
      : given
    return type.sort(matching, sorts, ranked, today, weekStartsOn)
  }
  const [sortCached] = useState(() => createSortCache<Row>())
  const searchVocabulary = query.trim() ? vocabulary : NONE
  const cacheKey = JSON.stringify([
    query,
    searchVocabulary,
    filters,
    sorts,
    ranked,
    today,
    weekStartsOn,
    newKey,
  ])
  const inScope = scope ? all.filter((row) => scope.has(row) || ids.key(row.id) === newKey) : all
  const arranged = sortCached(inScope, cacheKey, (given) => arrange(given, query, filters))
  // The row that is being edited stays visible, even if a new day or another window changes what matches.
  const edited = editedCell && all.find(({ id }) => id === editedCell.rowId)
  const shown =
    edited && !arranged.includes(edited)
      ? type.sort([...arranged, edited], sorts, ranked, today, weekStartsOn)
      : arranged
  const onQuery = (text: string) => {
    thaw()
    setQuery(text)
  }
  const onFilters = (partial: Partial<Filters>) => {
    thaw()
    setFilters({ ...filters, ...partial })
  }
  const onSorts = (rules: SortRule[]) => {
    thaw()
    setSorts(rules)
  }
  const replaceSorts = (from: unknown, to: unknown): Revert => {
    thaw()
    setSorts((now: unknown) => (now === from ? to : now))
    return () => replaceSorts(to, from)
  }

  return {
    visible: inPlace(shown, editedCell !== null),
    isNarrowed: isNarrowed(query, filters),
    sorts,
    onSorts,
    clearSorts: () => replaceSorts(storedSorts, []),
    toolbar: { query, onQuery, filters, onFilters, sorts, onSorts, vocabulary },
    showAll() {
      onQuery('')
      setFilters(emptyFilters)
    },
    ensureVisible(row, last = false) {
      const target = scope && !scope.has(row) ? scope.goTo(row, filters) : { has: scope?.has, filters }
      const conditions = matches(row, '', target.filters) ? target.filters : emptyFilters
      setQuery('')
      setFilters(conditions)
      const others = target.has ? all.filter(target.has) : all
      const sorted = arrange(others, '', conditions)
      if (last) freeze(sortsOnAdd ? sorted : inPlace(sorted))
      else if (all.includes(row)) thaw(row.id)
      else freeze(arrange([...others, row], '', conditions))
    },
  }
}

/** The ids of the rows that are unfolded (or folded) in this tab, also after the server has given them other ids. */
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
