import type { ListChange } from '../types'

interface Merging<Entry> {
  /** Returns the id that an entry of the change has in the current list, or undefined when it is not there. */
  findId: (id: string) => string | undefined
  edit: (now: Entry, before: Entry, after: Entry) => Entry
  /** Whether to delete an entry that the change deletes. By default, all of them are deleted. */
  mayDelete?: ((now: Entry, before: Entry) => boolean) | undefined
  /** Merges an added entry that is in the list already: the change was sent before, but its response was lost. */
  mergeAdded?: ((now: Entry, added: Entry) => Entry) | undefined
  /** Whether to restore an edited entry that somebody else has deleted. */
  mayRestore?: (before: Entry, after: Entry) => boolean
  /** Returns the entry as it is put into the list when it is new or restored. */
  onInsert: (entry: Entry) => Entry
}

/**
 * Merges a change into the current list. New, restored and moved entries are placed behind the nearest predecessor that
 * is still in the list. All others stay in place.
 */
export function mergeEntries<Entry extends { id: string }>(
  now: readonly Entry[],
  { before, after }: ListChange<Entry>,
  { findId, edit, mayDelete, mergeAdded, mayRestore, onInsert }: Merging<Entry>,
): readonly Entry[] {
  const here = new Map(now.map((entry) => [entry.id, entry]))
  const afterById = new Map(after.map((entry) => [entry.id, entry]))
  const places = new Map(before.map(({ id }, place) => [id, place]))
  const edits = new Map<string, Entry>()
  const removed = new Set<string>()
  for (const from of before) {
    const to = afterById.get(from.id)
    const entry = to === from ? undefined : here.get(findId(from.id) ?? '')
    if (!entry) continue
    const edited = to && edit(entry, from, to)
    if (edited && edited !== entry) edits.set(entry.id, edited)
    if (!to && (!mayDelete || mayDelete(entry, from))) removed.add(entry.id)
  }
  for (const added of mergeAdded ? after : []) {
    const entry = places.has(added.id) ? undefined : here.get(findId(added.id) ?? '')
    const merged = entry && mergeAdded?.(entry, added)
    if (merged && merged !== entry) edits.set(entry.id, merged)
  }

  const moved = movedEntries(
    after.filter(({ id }) => places.has(id)),
    (id) => places.get(id) ?? 0,
  )
  const behind = new Map<string | null, Entry[]>()
  let neighbour: string | null = null
  for (const entry of after) {
    const currentId = findId(entry.id)
    if (currentId !== undefined && !moved.has(entry)) {
      neighbour = currentId
      continue
    }
    const deleted = currentId === undefined ? before[places.get(entry.id) ?? -1] : undefined
    // An entry that somebody else has deleted stays deleted.
    if (deleted && !mayRestore?.(deleted, entry)) continue
    const group = behind.get(neighbour) ?? []
    behind.set(neighbour, group)
    if (currentId === undefined) group.push(onInsert(entry))
    else {
      removed.add(currentId)
      group.push(edits.get(currentId) ?? here.get(currentId) ?? entry)
    }
  }

  if (edits.size + removed.size + behind.size === 0) return now
  return [
    ...(behind.get(null) ?? []),
    ...now.flatMap((entry) => [
      ...(removed.has(entry.id) ? [] : [edits.get(entry.id) ?? entry]),
      ...(behind.get(entry.id) ?? []),
    ]),
  ]
}

/**
 * The smallest set of entries that must have moved: all others are still in their old order, as a longest increasing
 * subsequence of the old places.
 */
function movedEntries<Entry extends { id: string }>(
  entries: readonly Entry[],
  placeOf: (id: string) => number,
): Set<Entry> {
  const places = entries.map(({ id }) => placeOf(id))
  if (places.every((place, at) => at === 0 || place > (places[at - 1] ?? 0))) return new Set()
  /**
   * `ends[n]`: the index at which the best increasing subsequence of n + 1 entries ends. `previous[at]`: the index
   * before `at` in its subsequence, or -1.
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
  const moved = new Set(entries)
  for (let at = ends.at(-1) ?? -1; at >= 0; at = previous[at] ?? -1) moved.delete(entries[at] as Entry)
  return moved
}
