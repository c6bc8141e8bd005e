/**
 * Which row of a page each row of a file is, every one of them once. `marks` are asked one after the other: the first
 * tells most.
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
