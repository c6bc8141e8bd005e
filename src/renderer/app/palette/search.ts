import type { PaletteEntry } from './entries'

const START = 1000
const WITHIN = 800
const SCATTERED = 400
/** How much less a match in the keywords scores than one in the label. */
const KEYWORD_PENALTY = 200

/** Returns how well a text matches. 0 or less means no match. */
export function score(query: string, text: string): number {
  if (!query) return 0
  const wanted = query.toLowerCase()
  const source = text.toLowerCase()
  const found = source.indexOf(wanted)
  if (found === 0) return START
  if (found > 0) return WITHIN - found

  // Finds all letters in their order, with others between them.
  let first = -1
  let last = -1
  for (let index = 0; index < wanted.length; index += 1) {
    last = source.indexOf(wanted.charAt(index), last + 1)
    if (last < 0) return -1
    if (index === 0) first = last
  }
  return Math.max(1, SCATTERED - (last - first + 1 - wanted.length))
}

/** Returns the matching entries, the best first, but with each group together. A blank query returns all entries. */
export function searchIndexItems(entries: readonly PaletteEntry[], query: string): readonly PaletteEntry[] {
  if (!query.trim()) return entries
  const hits: { entry: PaletteEntry; points: number }[] = []
  for (const entry of entries) {
    const points = Math.max(score(query, entry.label), score(query, entry.keywords ?? '') - KEYWORD_PENALTY)
    if (points > 0) hits.push({ entry, points })
  }
  hits.sort((a, b) => b.points - a.points)

  const groups = new Map<string, PaletteEntry[]>()
  for (const { entry } of hits) {
    const group = groups.get(entry.group)
    if (group) group.push(entry)
    else groups.set(entry.group, [entry])
  }
  return [...groups.values()].flat()
}
