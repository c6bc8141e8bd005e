import { vocabularyItem, type VocabularyItem } from '@/components/ui/Pill'
import type { SortRule } from '@/components/table/types'
import { todayISO, type DayLike } from '@/lib/dates'
import { validSorts, sortNames } from './sorting'

/** A condition that rows can be filtered by. `Value` is what the tab stores for it. */
export interface Condition<Row, Value> {
  label: string
  empty: Value
  /** Turns a stored value, which may be invalid, into a value of this condition. */
  read: (stored: unknown) => Value
  /** How much the condition adds to the number on the filter button; 0 if it lets every row pass. */
  count: (value: Value) => number
  /** `weekStartsOn` is 0 for Sunday to 6 for Saturday. */
  passes: (row: Row, value: Value, today: DayLike, weekStartsOn: number) => boolean
  /**
   * Returns the options, given the values from the page's settings. Conditions without options, such as ranges, have an
   * editor of their own.
   */
  options?: (vocabulary: readonly VocabularyItem[]) => readonly VocabularyItem[]
  single?: boolean
}

type Options =
  readonly VocabularyItem[] | ((vocabulary: readonly VocabularyItem[]) => readonly VocabularyItem[])

const optionsOf = (options: Options) => (typeof options === 'function' ? options : () => options)

/** Makes the values from the page's settings the options of a condition. */
export const vocabulary = (items: readonly VocabularyItem[]) => items

/** A condition that lets a row pass if it has any of the chosen values. */
export function anyOf<Row>(
  label: string,
  options: Options,
  valuesOf: (row: Row) => readonly string[],
): Condition<Row, readonly string[]> {
  return {
    label,
    empty: [],
    read: (stored) => (Array.isArray(stored) ? stored.filter((id) => typeof id === 'string') : []),
    count: (chosen) => chosen.length,
    passes: (row, chosen) => chosen.length === 0 || valuesOf(row).some((id) => chosen.includes(id)),
    options: optionsOf(options),
  }
}

interface Test<Row> extends VocabularyItem {
  passes: (row: Row, today: DayLike, weekStartsOn: number) => boolean
}

/** A condition with several tests, of which the user chooses one. */
export function oneOf<Row>(label: string, tests: readonly Test<Row>[]): Condition<Row, string | null> {
  return {
    label,
    empty: null,
    read: (stored) => tests.find(({ id }) => id === stored)?.id ?? null,
    count: (chosen) => (chosen === null ? 0 : 1),
    passes: (row, chosen, ...when) => tests.find(({ id }) => id === chosen)?.passes(row, ...when) ?? true,
    options: () => tests,
    single: true,
  }
}

interface Sort<Row> {
  label: string
  compare: (a: Row, b: Row, today: DayLike, weekStartsOn: number) => number
}

interface QuerySpec<Row, Filters> {
  /** The texts that a search looks through. */
  texts: (row: Row) => readonly string[]
  /** The ids of the row's values from the page's settings. A search looks through their labels. */
  valueIds?: (row: Row) => readonly string[]
  filters: { readonly [Key in keyof Filters]: Condition<Row, Filters[Key]> }
  /** The sorts by the id under which they are stored, in the order of the menu. */
  sorts: Readonly<Record<string, Sort<Row>>>
  /** The sort of a page that nobody has sorted yet. By default the rows keep their own order. */
  defaultSorts?: readonly SortRule[]
  /** Keeps groups together in every sort: below 0 for pinned rows, above 0 for done ones. */
  rank?: (row: Row) => number
}

/** How the rows of one type are searched, filtered and sorted. */
export interface RowQuery<Row, Filters extends object> {
  conditions: readonly (readonly [key: string, condition: Condition<Row, unknown>])[]
  sortFields: readonly { id: string; label: string }[]
  defaultSorts: readonly SortRule[]
  emptyFilters: Filters
  /** Turns whatever a tab has stored into filters of this type. */
  readFilters: (stored: unknown) => Filters
  countFilters: (filters: Filters) => number
  matchesFilters: (row: Row, filters: Filters, today?: DayLike, weekStartsOn?: number) => boolean
  matchesQuery: (row: Row, query: string, vocabulary?: readonly VocabularyItem[]) => boolean
  normalizeSorts: (stored: unknown) => SortRule[]
  describeSorts: (stored: unknown) => string
  /** Returns a sorted copy. With `ranked`, pinned rows come first and done rows last, whatever the sort. */
  sort: (
    rows: readonly Row[],
    stored: unknown,
    ranked?: boolean,
    today?: DayLike,
    weekStartsOn?: number,
  ) => Row[]
}

export function rowQuery<Row, Filters extends object>(spec: QuerySpec<Row, Filters>): RowQuery<Row, Filters> {
  const conditions = Object.entries(
    spec.filters as unknown as Readonly<Record<string, Condition<Row, unknown>>>,
  )
  const sortFields = Object.entries(spec.sorts).map(([id, { label }]) => ({ id, label }))
  const valuesOf = (filters: unknown) => (filters ?? {}) as Readonly<Record<string, unknown>>
  const record = (valueOf: (condition: Condition<Row, unknown>, key: string) => unknown) =>
    Object.fromEntries(conditions.map(([key, condition]) => [key, valueOf(condition, key)])) as Filters
  const normalizeSorts = (stored: unknown) => validSorts(stored, sortFields)
  return {
    conditions,
    sortFields,
    defaultSorts: spec.defaultSorts ?? [],
    emptyFilters: record(({ empty }) => empty),
    readFilters: (stored) => record(({ read }, key) => read(valuesOf(stored)[key])),
    countFilters: (filters) =>
      conditions.reduce((sum, [key, { count }]) => sum + count(valuesOf(filters)[key]), 0),
    matchesFilters: (row, filters, today = todayISO(), weekStartsOn = 1) =>
      conditions.every(([key, { passes }]) => passes(row, valuesOf(filters)[key], today, weekStartsOn)),
    matchesQuery(row, query, items = []) {
      const text = query.trim().toLowerCase()
      const has = (each: string) => each.toLowerCase().includes(text)
      const chosen = () => spec.valueIds?.(row) ?? []
      return !text || spec.texts(row).some(has) || chosen().some((id) => has(vocabularyItem(items, id).label))
    },
    normalizeSorts,
    describeSorts: (stored) => sortNames(normalizeSorts(stored), sortFields),
    sort(rows, stored, ranked = false, today = todayISO(), weekStartsOn = 1) {
      const rules = normalizeSorts(stored).flatMap(({ field, dir }) => {
        const compare = spec.sorts[field]?.compare
        const sign = dir === 'desc' ? -1 : 1
        return compare ? [(a: Row, b: Row) => sign * compare(a, b, today, weekStartsOn)] : []
      })
      const { rank } = spec
      if (ranked && rank) rules.unshift((a, b) => rank(a) - rank(b))
      // One composed function: looping over the rules would take longer than the comparisons.
      const compare = rules.reduceRight<(a: Row, b: Row) => number>(
        (next, rule) => (a, b) => rule(a, b) || next(a, b),
        () => 0,
      )
      return [...rows].sort(compare)
    },
  }
}
