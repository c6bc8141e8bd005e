/** Filters and sorts rows. Equal rows must stay in the order of the list. */
type Choose<Row> = (rows: readonly Row[]) => readonly Row[]

/** If more rows than this have changed, it is faster to filter and sort all of them again. */
const FEW = 8

/**
 * Caches the result of `choose`. `by` must change with everything else that the result depends on, such as the filters.
 *
 * A row that has changed but keeps its place, such as one with a new title in a list that is sorted by day, is only
 * replaced in the cached result.
 */
export function rememberPlaces<Row>() {
  let last: { rows: readonly Row[]; by: string; chosen: readonly Row[] } | undefined

  function chooseAgain(rows: readonly Row[], by: string, choose: Choose<Row>): readonly Row[] {
    if (last?.by !== by || last.rows.length !== rows.length) return choose(rows)
    const next = new Map<Row, Row>()
    for (const [place, row] of rows.entries()) {
      const before = last.rows[place]
      if (before === undefined || before === row) continue
      const [ahead, behind] = [choose([before, row]), choose([row, before])]
      const stays = ahead.length === 0 || (ahead.length === 2 && ahead[0] === before && behind[0] === row)
      if (!stays || next.size === FEW) return choose(rows)
      next.set(before, row)
    }
    return next.size === 0 ? last.chosen : last.chosen.map((row) => next.get(row) ?? row)
  }

  return (rows: readonly Row[], by: string, choose: Choose<Row>): readonly Row[] => {
    const chosen = chooseAgain(rows, by, choose)
    last = { rows, by, chosen }
    return chosen
  }
}
