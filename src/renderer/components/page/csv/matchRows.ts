/**
 * Matches the rows of a file with those of a page, each of them once at most. Two rows match if one of the
 * `keyFunctions` returns the same text for both. The first function is the most specific.
 */
export function matchRows<Row>(
  rows: readonly Row[],
  page: readonly Row[],
  keyFunctions: readonly ((row: Row) => string)[],
): Map<Row, Row> {
  const found = new Map<Row, Row>()
  const free = new Set(page)
  for (const keyOf of keyFunctions) {
    const byKey = new Map<string, Row[]>()
    for (const row of free) {
      const key = keyOf(row)
      const group = byKey.get(key)
      if (group) group.push(row)
      else byKey.set(key, [row])
    }
    for (const row of rows) {
      const known = found.has(row) ? undefined : byKey.get(keyOf(row))?.shift()
      if (!known) continue
      found.set(row, known)
      free.delete(known)
    }
  }
  return found
}
