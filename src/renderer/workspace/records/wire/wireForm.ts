import { isRecord } from '@/lib/asRecord'
import {
  entriesOf,
  flagOr,
  listOf,
  numberOr,
  recordOrNull,
  textList,
  textOr,
  type Reader,
} from '@/lib/readers'
import { ROW_LINK, type FieldKind, type FieldKinds, type WrittenFields } from '../fieldKinds'
import type { CalendarLink, PropertyValues, RecordRow, RowLink } from '../types'

/** A row in the server's format. */
export type Wire = Record<string, unknown>

/** How one field of a row is converted from the server's format and back. */
export interface Field<Value> {
  read: (wire: Wire) => Value
  /** What is sent for the value, by the server's keys. A field without this is never sent. */
  sent?: Readonly<Record<string, (value: Value) => unknown>>
}

/** A field that declares what it holds, such as `text`, `words` or `picked`. All others hold a plain `value`. */
interface FieldWithKind<Value> extends Field<Value> {
  kind: FieldKind
}

/** Whether people may type into a field: its type is `string`, rather than a few choices, or it is a list. */
type MayBeTyped<Row, Name extends keyof Row> = Name extends 'id'
  ? false
  : string extends Row[Name]
    ? true
    : string[] extends Row[Name]
      ? true
      : NonNullable<Row[Name]> extends readonly object[]
        ? true
        : false

/**
 * All fields of a row. The compiler reports a missing one, and one that people may type into but that has no `kind`.
 */
type Fields<Row> = {
  readonly [Name in keyof Row]-?: MayBeTyped<Row, Name> extends true
    ? FieldWithKind<Row[Name]>
    : Field<Row[Name]> | FieldWithKind<Row[Name]>
}

/** The kinds of the fields in the entries of a list, at least of those that people may type into. */
type EntryKinds<Entry> = FieldKinds & {
  readonly [
    Name in keyof Entry as MayBeTyped<Entry, Name> extends true ? Name : never
  ]: Entry[Name] extends readonly (infer Part extends object)[] ? EntryKinds<Part> : FieldKind
}

// Fields

/** What the server has for values that were corrected while reading. */
const originals = new WeakMap<object, unknown>()

/**
 * Reads a value, and remembers what the server has if it was corrected. As long as nobody changes the value, it is sent
 * as the server has it, so that reading alone never changes or conflicts with anything.
 */
function readKept<Value>(value: unknown, read: Reader<Value>): Value {
  const result = read(value)
  const isSameKind = Array.isArray(result) ? Array.isArray(value) : isRecord(result) && isRecord(value)
  if (isSameKind && result !== value) originals.set(result as object, value)
  return result
}

const original = (value: unknown) =>
  isRecord(value) || Array.isArray(value) ? originals.get(value) : undefined

/** Returns the reader for values of the same type as `absent`. */
function readerLike(absent: unknown): Reader<unknown> {
  if (typeof absent === 'string') return textOr(absent)
  if (typeof absent === 'number') return numberOr(absent)
  if (typeof absent === 'boolean') return flagOr(absent)
  if (Array.isArray(absent)) return textList
  return (value) => (isRecord(value) ? value : absent)
}

/**
 * A field that the server calls `key`. `absent` is its value when the server has none. `read` returns a valid value for
 * any other. Without it, a value of another type than `absent` is replaced by `absent`.
 */
export const field = <Value>(
  key: string,
  absent: NoInfer<Value>,
  read = readerLike(absent) as Reader<Value>,
): Field<Value> => ({
  read: (wire) => readKept(wire[key] ?? absent, read),
  sent: { [key]: (value) => original(value) ?? value ?? absent },
})

/** A text that people type. */
export const text = (key: string): FieldWithKind<string> => ({ ...field(key, ''), kind: 'text' })

/** A text that several windows may write in at the same time. Their changes are merged. */
export const words = (key: string): FieldWithKind<string> => ({ ...field(key, ''), kind: 'words' })

/** A text that nobody types, such as a day or a choice, or a list of such texts. */
export const picked = <Value extends string | null | string[]>(
  key: string,
  absent: NoInfer<Value>,
): FieldWithKind<Value> => ({
  ...field<Value>(key, absent, absent === null ? (textOr(null) as Reader<Value>) : undefined),
  kind: 'value',
})

/** A map whose entries are merged one by one. */
export const map = <Value extends object>(key: string): FieldWithKind<Value> => ({
  ...field<Value>(key, {} as Value),
  kind: 'map',
})

/** The values of a row in the columns that people have added to its page. */
export const ownProperties: FieldWithKind<PropertyValues> = { ...map('properties'), kind: 'texts' }

/** A list that the server stores as it is. `kinds` says what the fields of its entries hold. */
export const list = <Entry extends { id: string }>(
  key: string,
  kinds: EntryKinds<Entry>,
  readers: Parameters<typeof entriesOf<Entry>>[0],
): FieldWithKind<Entry[]> => ({ ...field<Entry[]>(key, [], entriesOf<Entry>(readers)), kind: kinds })

/** Ids are strings here, whatever type the server sends. */
export const asId = (id: unknown) => String(id)

/** The id of a row on another page, or of a page. */
export const idOrNull = (key: string, kind: 'row' | 'page' = 'row'): FieldWithKind<string | null> => ({
  ...field(key, null, (id) => (id ? asId(id) : null)),
  kind,
})

export const readRowLink = recordOrNull<RowLink>({
  kind: textOr('note') as Reader<RowLink['kind']>,
  pageId: textOr(''),
  rowId: textOr(null),
  label: textOr(''),
})

export const rowLink = (key: string): FieldWithKind<RowLink | null> => ({
  ...field(key, null, readRowLink),
  kind: ROW_LINK,
})

/** The server has a key for each of the two ids, so that it can clear them when the event is deleted. */
export const calendarLink: FieldWithKind<CalendarLink | null> = {
  read: ({ calendar_page_id: page, calendar_event_id: event }) =>
    event ? { pageId: asId(page), eventId: asId(event) } : null,
  sent: {
    calendar_page_id: (link) => link?.pageId ?? null,
    calendar_event_id: (link) => link?.eventId ?? null,
  },
  kind: { pageId: 'page', eventId: 'row' },
}

/** A list whose entries are converted field by field. */
export function entries<Entry extends object>(key: string, fields: Fields<Entry>): FieldWithKind<Entry[]> {
  const { fromWire, toWirePatch, written } = createTranslator(fields)
  const readEntries = listOf((entry) => (isRecord(entry) ? fromWire(entry) : undefined))
  return {
    read: (wire) => readKept(wire[key], readEntries),
    sent: { [key]: (list) => original(list) ?? list.map(toWirePatch) },
    kind: written,
  }
}

/** A field that only the server writes. */
export const fromServer = <Value>({ read }: Field<Value>): FieldWithKind<Value> => ({ read, kind: 'value' })

// Rows

interface Translator<Row> {
  fromWire: (wire: Wire) => Row
  /** Converts exactly the fields that the patch has, including empty and null ones. */
  toWirePatch: (patch: Partial<Row>) => Wire
  written: WrittenFields<Row>
  /** The server's keys of all fields of the kind `words`. */
  words: readonly string[]
}

export interface WireForm<Row> extends Translator<Row> {
  toWire: (row: Row) => Wire
}

function createTranslator<Row extends object>(fields: Fields<Row>): Translator<Row> {
  type Name = keyof Row
  type Each = Field<Row[Name]> & { kind?: FieldKind }
  const all = (Object.entries(fields) as [Name, Each][]).map(([name, field]) => ({ name, ...field }))
  const sent = all.flatMap(({ name, kind = 'value', sent = {} }) =>
    Object.entries(sent).map(([key, write]) => ({ name, kind, key, write })),
  )
  return {
    fromWire(wire) {
      // A copy has room for all fields from the start. An object that gets them one by one takes several times the
      // memory.
      const row = { ...fields } as Record<Name, unknown>
      for (const { name, read } of all) row[name] = read(wire)
      return row as Row
    },
    toWirePatch(patch) {
      const wire: Wire = {}
      for (const { name, key, write } of sent) if (name in patch) wire[key] = write(patch[name] as Row[Name])
      return wire
    },
    written: Object.fromEntries(sent.map(({ name, kind }) => [name, kind])) as WrittenFields<Row>,
    words: sent.filter(({ kind }) => kind === 'words').map(({ key }) => key),
  }
}

/** The fields that every row has. */
const COMMON_FIELDS: Fields<Omit<RecordRow, 'isImported'>> = {
  id: { read: ({ id }) => asId(id) },
  createdAt: { read: ({ created_at }) => textOr(undefined)(created_at), kind: 'value' },
  isSample: { read: ({ is_sample }) => Boolean(is_sample), sent: { is_sample: Boolean } },
}

/** Declares how each field of a row is converted to the server's format and back. */
export function wireForm<Row extends RecordRow>(fields: Fields<Omit<Row, keyof RecordRow>>): WireForm<Row> {
  const form = createTranslator({ ...fields, ...COMMON_FIELDS } as unknown as Fields<Row>)
  return {
    ...form,
    // The creation time is only sent with whole rows, never in a patch.
    toWire: (row) => ({ ...form.toWirePatch(row), ...(row.createdAt && { created_at: row.createdAt }) }),
  }
}
