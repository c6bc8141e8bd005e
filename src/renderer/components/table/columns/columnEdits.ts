import { orderColumns, type ColumnOverrides, type TableColumn } from './columns'

type Overrides = Partial<ColumnOverrides>

/** Returns the new order of all columns after the visible ones were moved. Hidden columns keep their places. */
export function orderAfter(
  settings: Overrides,
  columns: readonly TableColumn[],
  shown: readonly string[],
): string[] {
  const places = new Set(shown)
  const next = [...shown]
  return orderColumns(settings.columnOrder, columns).map(({ id }) =>
    places.has(id) ? (next.shift() ?? id) : id,
  )
}

export function moveItem(ids: readonly string[], from: number, to: number): string[] {
  const moved = ids.toSpliced(from, 1)
  return moved.toSpliced(to, 0, ...ids.slice(from, from + 1))
}

/**
 * Moves a column one place to the left or right. Returns undefined when it cannot move there: index 0 belongs to the
 * leading column.
 */
export function stepColumn(shown: readonly string[], id: string, delta: 1 | -1): string[] | undefined {
  const from = shown.indexOf(id)
  const to = from + delta
  return from < 1 || to < 1 || to >= shown.length ? undefined : moveItem(shown, from, to)
}

export function withoutKey<Value>(
  record: Readonly<Record<string, Value>> | undefined,
  key: string,
): Record<string, Value> {
  return Object.fromEntries(Object.entries(record ?? {}).filter(([name]) => name !== key))
}

/**
 * Returns the stored labels after a column was renamed. A built-in label is not stored, since a later version may
 * change it.
 */
export function labelsAfter(
  settings: Overrides,
  id: string,
  builtIn: string,
  typed: string,
): Record<string, string> {
  const label = typed.trim()
  const others = withoutKey(settings.columnLabels, id)
  return label && label !== builtIn ? { ...others, [id]: label } : others
}
