import { useState } from 'react'
import type { RowQuery } from '@/components/table/toolbar/rowQuery'
import type { SortRule } from '@/components/table/types'
import type { VocabularyItem } from '@/components/ui/Pill'
import { useAppSettings } from '@/lib/settings/AppSettingsProvider'
import { useToday } from '@/lib/today'
import type { RecordRow } from '@/workspace/records/types'
import { useTabState } from '@/workspace/tabState'
import type { RowsPage } from '../useRowsPage'
import { rememberPlaces } from './rememberPlaces'

const NONE: readonly VocabularyItem[] = []

interface RowViewOptions<Row extends RecordRow, Filters extends object> {
  rows: RowsPage<Row>
  query: RowQuery<Row, Filters>
  /** The page's own values: a search finds rows by their names, and the filter offers them. */
  vocabulary?: readonly VocabularyItem[] | undefined
  /** The page's setting that some rows stand last whatever the sort. */
  ranked?: boolean | undefined
  /** Rows that were kept where they are take their sorted places when another one is added. */
  settles?: boolean | undefined
  /** The part of the rows that the page looks at, such as a month; all by default. */
  scope?: Scope<Row, Filters> | undefined
}

interface Scope<Row, Filters> {
  has: (row: Row) => boolean
  /** Goes where a row is that lies outside, and answers what that place has and which filters are left there. */
  goTo: (row: Row, filters: Filters) => { has: (row: Row) => boolean; filters: Filters }
}

export interface RowView<Row, Filters> {
  /** The rows to show, in their order. */
  visible: readonly Row[]
  /** A search or a filter may hide rows. */
  isNarrowed: boolean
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
    vocabulary: readonly VocabularyItem[]
  }
  /** Shows every row. */
  showAll: () => void
  /** Clears away what would hide a row; one that is about to be added gets its place, with `last` after all others. */
  makeRoom: (row: Row, last?: boolean) => void
}

/** What the tab shows of a page's rows: the search, the filters and the sort. */
export function useRowView<Row extends RecordRow, Filters extends object>(
  options: RowViewOptions<Row, Filters>,
): RowView<Row, Filters> {
  const { rows, query: type, vocabulary = NONE, ranked = true, settles = false, scope } = options
  // One by one, or a mere selection would filter and sort all rows again.
  const { all, ids, page, name, inPlace, freeze, thaw, newKey, editedCell } = rows
  const { emptyFilters } = type
  const today = useToday()
  const { weekStartsOn } = useAppSettings().settings
  const key = `${name}:${page.id}`
  const [query, setQuery] = useTabState(`${key}:query`, '')
  const [storedFilters, setFilters] = useTabState<unknown>(`${key}:filters`, emptyFilters)
  const [storedSorts, setSorts] = useTabState<unknown>(`${key}:sort`, type.firstSorts)
  const filters = type.readFilters(storedFilters)
  const sorts = type.normalizeSorts(storedSorts)

  const matches = (row: Row, text: string, conditions: Filters) =>
    type.matchesQuery(row, text, vocabulary) && type.matchesFilters(row, conditions, today, weekStartsOn)
  const isNarrowed = (text: string, conditions: Filters) =>
    text.trim() !== '' || type.countFilters(conditions) > 0
  const choose = (given: readonly Row[], text: string, conditions: Filters) => {
    const matching = isNarrowed(text, conditions)
      ? given.filter((row) => ids.key(row.id) === newKey || matches(row, text, conditions))
      : given
    return type.sort(matching, sorts, ranked, today, weekStartsOn)
  }
  const [remembered] = useState(() => rememberPlaces<Row>())
  const named = query.trim() ? vocabulary : NONE
  const by = JSON.stringify([query, named, filters, sorts, ranked, today, weekStartsOn, newKey])
  const inScope = scope ? all.filter((row) => scope.has(row) || ids.key(row.id) === newKey) : all
  const chosen = remembered(inScope, by, (given) => choose(given, query, filters))
  // Midnight or another window may take a row out of sight, but not while somebody writes into it.
  const edited = editedCell && all.find(({ id }) => id === editedCell.rowId)
  const shown =
    edited && !chosen.includes(edited)
      ? type.sort([...chosen, edited], sorts, ranked, today, weekStartsOn)
      : chosen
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

  return {
    visible: inPlace(shown, editedCell !== null),
    isNarrowed: isNarrowed(query, filters),
    sorts,
    onSorts,
    toolbar: { query, onQuery, filters, onFilters, sorts, onSorts, vocabulary },
    showAll() {
      onQuery('')
      setFilters(emptyFilters)
    },
    makeRoom(row, last = false) {
      const there = scope && !scope.has(row) ? scope.goTo(row, filters) : { has: scope?.has, filters }
      const conditions = matches(row, '', there.filters) ? there.filters : emptyFilters
      setQuery('')
      setFilters(conditions)
      const others = there.has ? all.filter(there.has) : all
      const sorted = choose(others, '', conditions)
      if (last) freeze(settles ? sorted : inPlace(sorted))
      else if (all.includes(row)) thaw(row.id)
      else freeze(choose([...others, row], '', conditions))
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
