import { asRecord, isRecord } from '@/lib/asRecord'
import { partKind, type FieldKind, type WrittenFields } from '../fieldKinds'
import { isEqual } from '../rows'

type Fields = Readonly<Record<string, unknown>>

/**
 * The base of an edit that is sent again. Where the row still has a value that this window has written before (one of
 * `own`), the edit replaces it. Otherwise the two edits would conflict. Long texts are merged instead.
 */
export const retryBase = <Row extends object>(
  row: Row,
  { before, after }: { before: Partial<Row>; after: Partial<Row> },
  own: readonly Fields[],
  written: WrittenFields<Row>,
) =>
  own.reduce<Fields>(
    (base, values) => baseOfFields(row as Fields, base, after, values, written),
    before,
  ) as Partial<Row>

function baseOfFields(now: Fields, before: Fields, after: Fields, own: Fields, kinds: FieldKind): Fields {
  const base = { ...before }
  for (const name of Object.keys({ ...before, ...after })) {
    const kind = partKind(kinds, after, name)
    const value = baseOfValue(now[name], before[name], after[name], own[name], kind)
    if (value !== before[name]) base[name] = value
  }
  return base
}

function baseOfValue(now: unknown, before: unknown, after: unknown, own: unknown, kind: FieldKind): unknown {
  if (kind === 'words' || isEqual(before, after)) return before
  if (Array.isArray(before))
    return before.map((entry: unknown) => {
      const [current, next, known] = [now, after, own].map((list) => entryLike(entry, list))
      return current && next && known ? baseOfFields(current, asRecord(entry), next, known, kind) : entry
    })
  if ((kind === 'map' || kind === 'texts') && isRecord(before) && isRecord(own))
    return baseOfFields(asRecord(now), before, asRecord(after), own, kind)
  return isEqual(now, own) ? now : before
}

/** The entry of a list that has the same id. */
function entryLike(entry: unknown, list: unknown): Fields | undefined {
  const { id } = asRecord(entry)
  if (id === undefined || !Array.isArray(list)) return undefined
  return list.filter(isRecord).find((other) => other['id'] === id)
}
