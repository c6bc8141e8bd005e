import { longestAscending } from '../../../../shared/runs.ts'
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
  const indexes = new Map(before.map(({ id }, index) => [id, index]))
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
    const entry = indexes.has(added.id) ? undefined : here.get(findId(added.id) ?? '')
    const merged = entry && mergeAdded?.(entry, added)
    if (merged && merged !== entry) edits.set(entry.id, merged)
  }

  const moved = movedEntries(
    after.filter(({ id }) => indexes.has(id)),
    (id) => indexes.get(id) ?? 0,
  )
  const behind = new Map<string | null, Entry[]>()
  let neighbour: string | null = null
  for (const entry of after) {
    const currentId = findId(entry.id)
    if (currentId !== undefined && !moved.has(entry)) {
      neighbour = currentId
      continue
    }
    const deleted = currentId === undefined ? before[indexes.get(entry.id) ?? -1] : undefined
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

/** The smallest set of entries that must have moved: all others are still in their old order. */
function movedEntries<Entry extends { id: string }>(
  entries: readonly Entry[],
  indexOf: (id: string) => number,
): Set<Entry> {
  const ascending = longestAscending(entries.map(({ id }) => indexOf(id)))
  return new Set(entries.filter((_, at) => !ascending.has(at)))
}
