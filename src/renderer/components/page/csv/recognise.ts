/**
 * Matches the rows of a file with those of a page, each of them once at most. Two rows match if one of the `marks`
 * returns the same text for both. The first function is the most specific.
 */
export function recognise<Row>(
  rows: readonly Row[],
  page: readonly Row[],
  marks: readonly ((row: Row) => string)[],
): Map<Row, Row> {
  const found = new Map<Row, Row>()
  const free = new Set(page)
  for (const markOf of marks) {
    const marked = new Map<string, Row[]>()
    for (const row of free) {
      const mark = markOf(row)
      const group = marked.get(mark)
      if (group) group.push(row)
      else marked.set(mark, [row])
    }
    for (const row of rows) {
      const known = found.has(row) ? undefined : marked.get(markOf(row))?.shift()
      if (!known) continue
      found.set(row, known)
      free.delete(known)
    }
  }
  return found
}
