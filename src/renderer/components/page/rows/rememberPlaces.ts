/** Picks the rows to show and puts them in order; rows that nothing tells apart keep the order of the list. */
type Choose<Row> = (rows: readonly Row[]) => readonly Row[]

/** More changes than these are quicker done anew. */
const FEW = 8

/**
 * Chooses rows like `choose`, whose conditions and rules `by` names, but remembers the last answer. A row that has
 * changed in nothing that decides its place, such as its title in a list by day, then only takes the place of the one
 * that it was.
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
