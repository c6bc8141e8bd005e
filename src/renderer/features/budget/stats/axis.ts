const NICE_STEPS = [1, 1.5, 2, 2.5, 3, 4, 5, 7.5, 10]

/** Returns a round number at or above the value, for the top of an axis. */
export function niceMax(value: number): number {
  if (value <= 0) return 1
  const size = 10 ** Math.floor(Math.log10(value))
  return (NICE_STEPS.find((step) => step * size >= value) ?? 10) * size
}

const LABEL_ROOM = 46

/** Returns the number of steps per label, so that the labels don't touch. */
export function labelEvery(count: number, width: number): number {
  return Math.max(1, Math.ceil(count / Math.max(1, Math.floor(width / LABEL_ROOM))))
}
