import { orderColumns, type ColumnOverrides, type TableColumn } from './columns'

type Overrides = Partial<ColumnOverrides>

/** The whole column order after the shown columns changed places; hidden ones keep theirs. */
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

/** One place to the left or right. Place 0 belongs to the leading column; undefined where there is no way. */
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

/** The built-in name is not stored, so that a later version's name still reaches the column. */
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
