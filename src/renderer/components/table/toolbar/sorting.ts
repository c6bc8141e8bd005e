import type { SortRule } from '@/components/table/types'

/** How two rows compare by each sort field, in ascending order. */
export type Comparators<Row> = Readonly<Record<string, (a: Row, b: Row) => number>>

type Field = Readonly<{ id: string; label: string }>

/** The usable rules of a stored sort. Older versions stored the name of a single field. */
export function knownSorts(stored: unknown, fields: readonly Field[]): SortRule[] {
  const known = (id: unknown) => fields.some((field) => field.id === id)
  if (typeof stored === 'string') return known(stored) ? [{ field: stored, dir: 'asc' }] : []
  if (!Array.isArray(stored)) return []
  return (stored as (Partial<SortRule> | null)[]).filter((rule): rule is SortRule => known(rule?.field))
}

export function sortNames(rules: readonly SortRule[], fields: readonly Field[]): string {
  const names = rules.map(({ field }) => fields.find(({ id }) => id === field)?.label ?? field)
  return names.join(', then ') || 'Manual'
}

/** A sorted copy; rows that all rules find equal keep their order, and those that `sinks` names follow the others. */
export function sortRows<Row>(
  rows: readonly Row[],
  rules: readonly SortRule[],
  comparators: Comparators<Row>,
  sinks?: (row: Row) => boolean,
): Row[] {
  const steps = rules.flatMap(({ field, dir }) => {
    const compare = comparators[field]
    return compare ? { compare, sign: dir === 'desc' ? -1 : 1 } : []
  })
  const sorted = [...rows].sort((a, b) => {
    for (const { compare, sign } of steps) {
      const result = compare(a, b)
      if (result) return sign * result
    }
    return 0
  })
  if (!sinks) return sorted
  return [...sorted.filter((row) => !sinks(row)), ...sorted.filter(sinks)]
}

type Comparable = string | number

const ascending = (a: Comparable, b: Comparable) => (a < b ? -1 : Number(a > b))

const collator = new Intl.Collator(undefined, { numeric: true })
/** Names in the order of the user's language. */
export const byName = (a: Comparable, b: Comparable) => collator.compare(String(a), String(b))

/** Compares rows by one value; those without it come after all others. */
export function missingLast<Row>(read: (row: Row) => Comparable | null | undefined, compare = ascending) {
  return (a: Row, b: Row): number => {
    const [left, right] = [read(a) ?? '', read(b) ?? '']
    if (left === '' || right === '') return Number(left === '') - Number(right === '')
    return compare(left, right)
  }
}
