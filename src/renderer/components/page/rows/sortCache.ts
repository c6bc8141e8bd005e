/** Filters and sorts rows. Equal rows must stay in the order of the list. */
type Arrange<Row> = (rows: readonly Row[]) => readonly Row[]

/** If more rows than this have changed, it is faster to filter and sort all of them again. */
const MAX_CHANGED_ROWS = 8

/**
 * Caches the result of `arrange`. `cacheKey` must change with everything else that the result depends on, such as the
 * filters.
 *
 * A row that has changed but keeps its place, such as one with a new title in a list that is sorted by day, is only
 * replaced in the cached result.
 */
export function createSortCache<Row>() {
  let last: { rows: readonly Row[]; cacheKey: string; arranged: readonly Row[] } | undefined

  function arrangeAgain(rows: readonly Row[], cacheKey: string, arrange: Arrange<Row>): readonly Row[] {
    if (last?.cacheKey !== cacheKey || last.rows.length !== rows.length) return arrange(rows)
    const next = new Map<Row, Row>()
    for (const [index, row] of rows.entries()) {
      const before = last.rows[index]
      if (before === undefined || before === row) continue
      const [ahead, behind] = [arrange([before, row]), arrange([row, before])]
      const stays = ahead.length === 0 || (ahead.length === 2 && ahead[0] === before && behind[0] === row)
      if (!stays || next.size === MAX_CHANGED_ROWS) return arrange(rows)
      next.set(before, row)
    }
    return next.size === 0 ? last.arranged : last.arranged.map((row) => next.get(row) ?? row)
  }

  return (rows: readonly Row[], cacheKey: string, arrange: Arrange<Row>): readonly Row[] => {
    const arranged = arrangeAgain(rows, cacheKey, arrange)
    last = { rows, cacheKey, arranged }
    return arranged
  }
}
