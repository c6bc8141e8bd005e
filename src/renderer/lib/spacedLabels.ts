/** The approximate width of a letter in the small type below a chart, in px. */
const LETTER = 6

/**
 * Chooses the labels to show below evenly spaced points: one in `every`, and always the last one. A label that would
 * overlap the last one is left out.
 */
export function spacedLabels(labels: readonly string[], every: number, width: number): (string | null)[] {
  const last = labels.length - 1
  return labels.map((label, index) => {
    const room = (width * (last - index)) / last
    return index === last || (index % every === 0 && room > label.length * LETTER) ? label : null
  })
}
