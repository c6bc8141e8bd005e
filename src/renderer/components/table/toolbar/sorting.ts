import type { SortRule } from '@/components/table/types'

type Field = Readonly<{ id: string; label: string }>

/** Returns the valid rules of a stored sort. Older versions stored the name of a single field. */
export function validSorts(stored: unknown, fields: readonly Field[]): SortRule[] {
  const known = (id: unknown) => fields.some((field) => field.id === id)
  if (typeof stored === 'string') return known(stored) ? [{ field: stored, dir: 'asc' }] : []
  if (!Array.isArray(stored)) return []
  return (stored as (Partial<SortRule> | null)[]).filter((rule): rule is SortRule => known(rule?.field))
}

export function sortNames(rules: readonly SortRule[], fields: readonly Field[]): string {
  const names = rules.map(({ field }) => fields.find(({ id }) => id === field)?.label ?? field)
  return names.join(', then ') || 'Manual'
}

type Comparable = string | number

const inOrder = (a: Comparable, b: Comparable) => (a < b ? -1 : Number(a > b))

const collator = new Intl.Collator(undefined, { numeric: true })
/** Compares names in the order of the user's language. */
export const byName = (a: Comparable, b: Comparable) => collator.compare(String(a), String(b))

/** Compares rows by a value that every row has. */
export const ascending =
  <Row>(read: (row: Row) => Comparable) =>
  (a: Row, b: Row): number =>
    inOrder(read(a), read(b))

/** Compares rows by a value that some rows don't have. Those come last in ascending order. */
export function missingLast<Row>(read: (row: Row) => Comparable | null | undefined, compare = inOrder) {
  return (a: Row, b: Row): number => {
    const left = read(a) ?? ''
    const right = read(b) ?? ''
    if (left === '' || right === '') return Number(left === '') - Number(right === '')
    return compare(left, right)
  }
}
