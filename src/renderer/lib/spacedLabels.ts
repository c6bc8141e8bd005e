/** In px, about as wide as a letter in the small type below a chart. */
const LETTER = 6

/**
 * The labels below points that stand evenly across a width: one in `every`, and always the last one. One before it that
 * would run into it is left out.
 */
export function spacedLabels(labels: readonly string[], every: number, width: number): (string | null)[] {
  const last = labels.length - 1
  return labels.map((label, place) => {
    const room = (width * (last - place)) / last
    return place === last || (place % every === 0 && room > label.length * LETTER) ? label : null
  })
}
