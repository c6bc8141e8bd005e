import { isRecord } from '@/lib/asRecord'
import { carryEntries } from './carryEntries'
import { carryText, hasNewWords } from './carryText'
import { same } from '../rows'
import type { Change, RecordRow } from '../types'

export const turned = <Row>({ before, after }: Change<Row>): Change<Row> => ({ before: after, after: before })

interface RowPart {
  id: string
}

/**
 * A change to one row. A new row has nothing before, a deleted one nothing after; of any other both sides name the
 * fields that changed, as far as they are known.
 */
export interface RowChange<Row> {
  before: (Partial<Row> & RowPart) | null
  after: (Partial<Row> & RowPart) | null
}

/** A change to a list, with nothing but the ids of the rows that only say where others stand. */
export type PackedChange = Change<{ id: string } | string>

export function packed<Row extends RecordRow>(
  { before, after }: Change<Row>,
  current: (id: string) => string,
): PackedChange {
  const [old, next] = [new Set(before), new Set(after)]
  const pack = (row: Row) => {
    const id = current(row.id)
    return old.has(row) && next.has(row) ? id : { ...row, id }
  }
  return { before: before.map(pack), after: after.map(pack) }
}

export function unpacked<Row extends RecordRow>({ before, after }: PackedChange): Change<Row> {
  const still = new Map<string, Row>()
  const unpack = (row: { id: string } | string) => {
    if (typeof row !== 'string') return row as Row
    const known = still.get(row) ?? ({ id: row } as Row)
    still.set(row, known)
    return known
  }
  return { before: before.map(unpack), after: after.map(unpack) }
}

/**
 * How the fields that the interface writes change: as one value, as a map, every entry of which counts by itself, or as
 * words, which may be written in several windows at the same time.
 */
export type FieldKind = 'value' | 'map' | 'words'
export type WrittenFields<Row> = ReadonlyMap<keyof Row, FieldKind>

/**
 * The entries of a list inside a row with names: their id or, without one, what they say. The last come first, so that
 * what was added at the end stays at the end.
 */
function named(list: readonly unknown[]) {
  const seen = new Map<string, number>()
  return list.toReversed().map((value) => {
    const own = isRecord(value) && typeof value['id'] === 'string' ? value['id'] : JSON.stringify(value)
    const count = seen.get(own) ?? 0
    seen.set(own, count + 1)
    return { id: `${count} ${own}`, value }
  })
}

/** Lists inside a list, such as the rows of a small table, have nothing to be told apart by: they count as one value. */
const isNamed = (value: unknown): value is unknown[] =>
  Array.isArray(value) && !value.some((entry) => Array.isArray(entry))

/**
 * Carries a change of one value over to the value as it is now. What somebody else has changed since stays, unless the
 * change is `new`: what is being typed at this moment counts more.
 */
function carryValue(now: unknown, before: unknown, after: unknown, isMap: boolean, isNew: boolean): unknown {
  if (same(now, after) || same(before, after)) return now
  if (same(now, before)) return after
  if (isNamed(now) && isNamed(before) && isNamed(after)) {
    const list = named(now)
    const here = new Set(list.map(({ id }) => id))
    return carryEntries(
      list,
      { before: named(before), after: named(after) },
      {
        placeOf: (id) => (here.has(id) ? id : undefined),
        edit: ({ id, value }, from, to) => ({ id, value: carryFields(value, from.value, to.value, isNew) }),
        meet: (here, added) => (isNew ? { id: here.id, value: added.value } : here),
        outlives: (from, to) => isNew && hasNewWords(from.value, to.value),
        back: (entry) => entry,
      },
    )
      .map(({ value }) => value)
      .reverse()
  }
  if (isMap && isRecord(now) && isRecord(before) && isRecord(after))
    return carryFields(now, before, after, isNew)
  return isNew ? after : now
}

function carryFields(now: unknown, before: unknown, after: unknown, isNew: boolean): unknown {
  if (!isRecord(now) || !isRecord(before) || !isRecord(after)) return now
  const fields = new Map(Object.entries(now))
  for (const key of new Set([...Object.keys(before), ...Object.keys(after)])) {
    const value =
      isNew && key === 'text'
        ? carryText(now[key], before[key], after[key])
        : carryValue(now[key], before[key], after[key], false, isNew)
    if (value === undefined) fields.delete(key)
    else fields.set(key, value)
  }
  return Object.fromEntries(fields)
}

/** The fields of a row that a change gives another value. What `before` does not name is not known, and changes. */
export function carryRow<Row extends object>(
  now: Row,
  before: Partial<Row>,
  after: Partial<Row>,
  written: WrittenFields<Row>,
  isNew = false,
): Partial<Row> {
  const patch: Partial<Row> = {}
  const valueOf = (field: keyof Row, kind: FieldKind) => {
    if (!(field in before)) return after[field]
    return isNew && kind === 'words'
      ? carryText(now[field], before[field], after[field])
      : carryValue(now[field], before[field], after[field], kind === 'map', isNew)
  }
  for (const [field, kind] of written) {
    if (!(field in after) || before[field] === after[field]) continue
    const value = valueOf(field, kind)
    if (!same(value, now[field])) patch[field] = value as Row[typeof field]
  }
  return patch
}

/** Whether a row still says all that an earlier state of it said, or else what this window has written since. */
export const holds = <Row extends object>(
  now: Row,
  before: Partial<Row>,
  written: WrittenFields<Row>,
  own: Partial<Row> = {},
) =>
  [...written.keys()].every(
    (field) =>
      !(field in before) || same(now[field], before[field]) || (field in own && same(now[field], own[field])),
  )

interface Rows<Row> {
  /** The id that a row has now. */
  current: (id: string) => string
  edit: (now: Row, before: Row, after: Row) => Row
  goes?: ((now: Row, before: Row) => boolean) | undefined
  /** Hears of a row that is there under an id that nobody knew. */
  met?: ((id: string, now: string) => void) | undefined
}

/** Carries a change over to the rows as they are now. */
export function carry<Row extends RecordRow>(
  now: readonly Row[],
  change: Change<Row>,
  { current, edit, goes, met }: Rows<Row>,
): readonly Row[] {
  const places = placesIn(now, change, { current, met })
  const returned = new Set<Row>()
  const rows = carryEntries(now, change, {
    placeOf: (id) => places.get(id),
    edit,
    goes,
    back(row) {
      const id = current(row.id)
      const known = id === row.id ? row : { ...row, id }
      returned.add(known)
      return known
    },
  })
  if (returned.size === 0) return rows
  // Of rows that read the same, a server may have taken one for the other, and now both are back.
  const taken = new Set(rows.filter((row) => !returned.has(row)).map(({ id }) => id))
  return rows.map((row) => {
    if (!returned.has(row) || !taken.has(row.id)) return row
    return { ...row, id: `tmp-${row.id}` }
  })
}

const titleOf = (row: RecordRow & { title?: unknown; name?: unknown }) => String(row.title ?? row.name)

/** Which row of the list each row of a change is, by their ids. */
function placesIn<Row extends RecordRow>(
  now: readonly Row[],
  { before, after }: Change<Row>,
  { current, met }: Pick<Rows<Row>, 'current' | 'met'>,
): Map<string, string> {
  const free = new Map(now.map((row) => [row.id, row]))
  const places = new Map<string, string>()
  const missing = new Map<string, Row>()
  for (const row of [...before, ...after]) {
    const id = current(row.id)
    if (places.has(row.id)) continue
    if (free.delete(id)) places.set(row.id, id)
    else missing.set(row.id, row)
  }
  if (missing.size === 0 || free.size === 0) return places
  // Moved to another page and back, a row has an id that nobody here knows, but was made at the same moment.
  // The rows of a file all share one moment. Then the title tells, and where that has changed the order.
  for (const markOf of [
    (row: Row) => `${row.createdAt ?? ''} ${titleOf(row)}`,
    (row: Row) => row.createdAt,
  ]) {
    const marked = new Map<string | undefined, string[]>()
    for (const row of free.values()) {
      const group = marked.get(markOf(row))
      if (group) group.push(row.id)
      else marked.set(markOf(row), [row.id])
    }
    for (const [id, row] of missing) {
      const place = row.createdAt ? marked.get(markOf(row))?.shift() : undefined
      if (place === undefined) continue
      places.set(id, place)
      free.delete(place)
      missing.delete(id)
      met?.(id, place)
    }
  }
  return places
}
