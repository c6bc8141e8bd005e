export const ROW_HEIGHT = 38
export const HEADING_HEIGHT = 35
/** The space above the first row and below the last one, in px. */
const EDGE = 6

/** The indexes of the rows that begin a group. Each of them has a heading above it. */
export const groupStarts = (entries: readonly { group: string }[]): number[] => {
  const starts: number[] = []
  entries.forEach(({ group }, index) => {
    if (group !== entries[index - 1]?.group) starts.push(index)
  })
  return starts
}

/** The position of a row, in px from the top of the list. */
export const topOf = (index: number, starts: readonly number[]): number =>
  EDGE + index * ROW_HEIGHT + starts.filter((start) => start <= index).length * HEADING_HEIGHT

export const fullHeight = (count: number, starts: readonly number[]): number =>
  count * ROW_HEIGHT + starts.length * HEADING_HEIGHT + 2 * EDGE

/** The indexes of all rows between two positions, and of a few around them. */
export function rowsBetween(from: number, to: number, count: number, starts: readonly number[]): number[] {
  const first = Math.max(0, Math.floor((from - starts.length * HEADING_HEIGHT) / ROW_HEIGHT))
  const last = Math.min(count, Math.ceil(to / ROW_HEIGHT))
  return Array.from({ length: Math.max(0, last - first) }, (_, step) => first + step)
}
