/*
 * Walks a changed value down to its strings, pairing parts by key, and collects new or different
 * ones that aren't blank.
 */
import { isRecord } from '@/lib/asRecord'
import { partKind, type FieldKind } from '../fieldKinds'

const entriesOf = (value: unknown): [key: string, value: unknown][] => {
  if (!Array.isArray(value)) return Object.entries(isRecord(value) ? value : {})
  // Entries with ids are paired by id, so moving one to another index doesn't make its words count
  // as typed.
  return value.map((entry: unknown, index) => [String(isRecord(entry) ? entry['id'] : index), entry])
}

/** The texts that somebody has typed between `before` and `after`, each as a whole. */
export function typedWords(before: unknown, after: unknown, kind: FieldKind): string[] {
  if (typeof after === 'string')
    return (kind === 'text' || kind === 'words') && after !== before && after.trim() ? [after] : []
  const old = new Map(entriesOf(before))
  return entriesOf(after).flatMap(([key, value]) =>
    typedWords(old.get(key), value, partKind(kind, after, key)),
  )
}
