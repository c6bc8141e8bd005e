/**
 * Places in a list, as `[first, count]` for those that follow each other. A list of thousands of rows in which one has
 * moved takes only a few bytes.
 */
export type Runs = readonly (readonly [first: number, count: number])[]

export function toRuns(places: readonly number[]): Runs {
  const runs: [number, number][] = []
  for (const place of places) {
    const last = runs.at(-1)
    if (last && place === last[0] + last[1]) last[1]++
    else runs.push([place, 1])
  }
  return runs
}

/** Returns undefined if a place is not in a list of this length, or is named twice. */
export function fromRuns(runs: Runs, length: number): number[] | undefined {
  const places = new Set<number>()
  for (const [first, count] of runs) {
    if (first + count > length || places.size + count > length) return undefined
    for (let place = first; place < first + count; place++) places.add(place)
  }
  return places.size === runs.reduce((sum, [, count]) => sum + count, 0) ? [...places] : undefined
}

/** Returns the indexes of a longest series of ascending places. All others have moved. */
export function longestAscending(places: readonly number[]): Set<number> {
  if (places.every((place, at) => at === 0 || place > (places[at - 1] ?? 0))) return new Set(places.keys())
  /**
   * `ends[n]`: the index at which the best series of n + 1 places ends. `previous[at]`: the index before `at` in its
   * series, or -1.
   */
  const ends: number[] = []
  const previous: number[] = []
  places.forEach((place, at) => {
    let [low, high] = [0, ends.length]
    while (low < high) {
      const middle = (low + high) >> 1
      if ((places[ends[middle] ?? 0] ?? 0) < place) low = middle + 1
      else high = middle
    }
    previous.push(ends[low - 1] ?? -1)
    ends[low] = at
  })
  const series = new Set<number>()
  for (let at = ends.at(-1) ?? -1; at >= 0; at = previous[at] ?? -1) series.add(at)
  return series
}
