/**
 * Indexes of a list, as `[first, count]` for those that follow each other. A list of thousands of rows in which one has
 * moved takes only a few bytes.
 */
export type Runs = readonly (readonly [first: number, count: number])[]

export function toRuns(indexes: readonly number[]): Runs {
  const runs: [number, number][] = []
  for (const index of indexes) {
    const last = runs.at(-1)
    if (last && index === last[0] + last[1]) last[1]++
    else runs.push([index, 1])
  }
  return runs
}

/** Returns undefined if an index is not in a list of this length, or is named twice. */
export function fromRuns(runs: Runs, length: number): number[] | undefined {
  const indexes = new Set<number>()
  for (const [first, count] of runs) {
    if (first + count > length || indexes.size + count > length) return undefined
    for (let index = first; index < first + count; index++) indexes.add(index)
  }
  return indexes.size === runs.reduce((sum, [, count]) => sum + count, 0) ? [...indexes] : undefined
}

/**
 * Returns the indexes of a longest ascending series. If the numbers are the old indexes of a list, all other entries have
 * moved.
 */
export function longestAscending(numbers: readonly number[]): Set<number> {
  if (numbers.every((number, at) => at === 0 || number > (numbers[at - 1] ?? 0)))
    return new Set(numbers.keys())
  /**
   * `ends[n]`: the index at which the best series of n + 1 numbers ends. `previous[at]`: the index before `at` in its
   * series, or -1.
   */
  const ends: number[] = []
  const previous: number[] = []
  numbers.forEach((number, at) => {
    let [low, high] = [0, ends.length]
    while (low < high) {
      const middle = (low + high) >> 1
      if ((numbers[ends[middle] ?? 0] ?? 0) < number) low = middle + 1
      else high = middle
    }
    previous.push(ends[low - 1] ?? -1)
    ends[low] = at
  })
  const series = new Set<number>()
  for (let at = ends.at(-1) ?? -1; at >= 0; at = previous[at] ?? -1) series.add(at)
  return series
}
