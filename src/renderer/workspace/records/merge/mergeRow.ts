import { isRecord } from '@/lib/asRecord'
import { partKind, type FieldKind, type WrittenFields } from '../fieldKinds'
import { mergeEntries } from './mergeEntries'
import { mergeTexts } from './mergeTexts'
import { isEqual } from '../rows'
import { typedWords } from './typedWords'

/** Which side wins when a change conflicts with what somebody else has written since. */
export interface Precedence {
  /**
   * Whether the change overwrites what others have written since. Otherwise it only applies to values that they have
   * left alone.
   */
  wins: boolean
  /** Whether new words are kept beside those that others have written in the same place. */
  adds: boolean
}

const DEFAULT_PRECEDENCE: Precedence = { wins: false, adds: true }

/**
 * Gives each entry of a list inside a row an id: its own or, if it has none, its content. The order is reversed, so
 * that entries that were added at the end stay at the end.
 */
function withIds(list: readonly unknown[]) {
  const seen = new Map<string, number>()
  return list.toReversed().map((value) => {
    const own = isRecord(value) && typeof value['id'] === 'string' ? value['id'] : JSON.stringify(value)
    const count = seen.get(own) ?? 0
    seen.set(own, count + 1)
    return { id: `${count} ${own}`, value }
  })
}

const isEntryList = (value: unknown): value is unknown[] =>
  Array.isArray(value) && !value.some((entry) => Array.isArray(entry))

/**
 * The lengths of the rows in a small table, which is an array of arrays. As long as they stay the same, the table is
 * merged cell by cell.
 */
const shapeOf = (value: unknown) =>
  Array.isArray(value) && value.every(Array.isArray) ? value.map(({ length }) => length).join() : undefined

/** Merges a change of one value into the current value. */
function mergeValue(
  now: unknown,
  before: unknown,
  after: unknown,
  kind: FieldKind,
  precedence: Precedence,
): unknown {
  const { wins, adds } = precedence
  if (isEqual(now, after) || isEqual(before, after)) return now
  if (isEqual(now, before)) return after
  if (kind === 'words' && typeof now === 'string' && typeof before === 'string' && typeof after === 'string')
    return mergeTexts(now, before, after, adds)
  // Two windows may begin the same list or map at once. Both then add to an empty one.
  const base = before ?? (Array.isArray(after) ? [] : {})
  if (isEntryList(now) && isEntryList(base) && isEntryList(after)) {
    const list = withIds(now)
    const here = new Set(list.map(({ id }) => id))
    return mergeEntries(
      list,
      { before: withIds(base), after: withIds(after) },
      {
        findId: (id) => (here.has(id) ? id : undefined),
        edit: ({ id, value }, from, to) => ({
          id,
          value: mergeFields(value, from.value, to.value, kind, precedence),
        }),
        mergeAdded: (here, added) => (wins ? { id: here.id, value: added.value } : here),
        mayRestore: (from, to) => wins && typedWords(from.value, to.value, kind).length > 0,
        onInsert: (entry) => entry,
      },
    )
      .map(({ value }) => value)
      .reverse()
  }
  if (shapeOf(now) !== undefined && shapeOf(now) === shapeOf(before) && shapeOf(now) === shapeOf(after)) {
    const [table, from, to] = [now, before, after] as [unknown[][], unknown[][], unknown[][]]
    const mergeCell = (cell: unknown, y: number, x: number) =>
      mergeValue(cell, from[y]?.[x], to[y]?.[x], 'words', precedence)
    return table.map((row, y) => row.map((cell, x) => mergeCell(cell, y, x)))
  }
  if ((kind === 'map' || kind === 'texts') && isRecord(now) && isRecord(base) && isRecord(after))
    return mergeFields(now, base, after, kind, precedence)
  return wins ? after : now
}

function mergeFields(
  now: unknown,
  before: unknown,
  after: unknown,
  kind: FieldKind,
  precedence: Precedence,
): unknown {
  if (!isRecord(now) || !isRecord(before) || !isRecord(after)) return now
  const fields = new Map(Object.entries(now))
  for (const key of new Set([...Object.keys(before), ...Object.keys(after)])) {
    const value = mergeValue(now[key], before[key], after[key], partKind(kind, now, key), precedence)
    if (value === undefined) fields.delete(key)
    else fields.set(key, value)
  }
  return Object.fromEntries(fields)
}

const namesOf = <Row>(written: WrittenFields<Row>) => Object.keys(written) as (keyof Row & string)[]

/**
 * Merges a change into the current row, and returns the fields that get another value. A field that is missing in
 * `before` is overwritten.
 */
export function mergeRow<Row extends object>(
  now: Row,
  before: Partial<Row>,
  after: Partial<Row>,
  written: WrittenFields<Row>,
  precedence = DEFAULT_PRECEDENCE,
): Partial<Row> {
  const patch: Partial<Row> = {}
  for (const field of namesOf(written)) {
    if (!(field in after) || before[field] === after[field]) continue
    const value =
      field in before
        ? mergeValue(now[field], before[field], after[field], written[field] ?? 'value', precedence)
        : after[field]
    if (!isEqual(value, now[field])) patch[field] = value as Row[typeof field]
  }
  return patch
}

/** Whether a row still has the values of `before`, or else those that this window has written since (`own`). */
export const isUnchanged = <Row extends object>(
  now: Row,
  before: Partial<Row>,
  written: WrittenFields<Row>,
  own: Readonly<Record<string, unknown>> = {},
) =>
  namesOf(written).every(
    (field) =>
      before[field] === undefined ||
      isEqual(now[field], before[field]) ||
      (field in own && isEqual(now[field], own[field])),
  )
