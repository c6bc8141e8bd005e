import { ROW_LINK, type FieldKind, type FieldKinds, type WrittenFields } from '../fieldKinds'
import type { CalendarLink, PropertyValues, RecordRow, RowLink } from '../types'

/** The server's form of a row. */
export type Wire = Record<string, unknown>

/** How one field of a row is read from what the server sends, and what the server is sent for it. */
export interface Field<Value> {
  read: (wire: Wire) => Value
  /** By the server's keys. A field without it is never saved. */
  sent?: Readonly<Record<string, (value: Value) => unknown>>
}

/** One that says what it holds, such as a `text`, `words`, or what is `picked`. Any other holds a `value`. */
interface SaidField<Value> extends Field<Value> {
  kind: FieldKind
}

/** Where people may write what stands nowhere else: in a text that is no choice of a few, or in a list. */
type MayHoldWords<Row, Name extends keyof Row> = Name extends 'id'
  ? false
  : string extends Row[Name]
    ? true
    : string[] extends Row[Name]
      ? true
      : NonNullable<Row[Name]> extends readonly object[]
        ? true
        : false

/** Every field of a row. The compiler names one that is missing, and one that does not say whether it holds words. */
type Fields<Row> = {
  readonly [Name in keyof Row]-?: MayHoldWords<Row, Name> extends true
    ? SaidField<Row[Name]>
    : Field<Row[Name]> | SaidField<Row[Name]>
}

/** The same for the entries of a list. */
type EntryKinds<Entry> = FieldKinds & {
  readonly [
    Name in keyof Entry as MayHoldWords<Entry, Name> extends true ? Name : never
  ]: Entry[Name] extends readonly (infer Part extends object)[] ? EntryKinds<Part> : FieldKind
}

// Fields

/** The server knows it as `key`. It is `absent` where the server has nothing; `read` is for what may have another form. */
export const field = <Value>(
  key: string,
  absent: NoInfer<Value>,
  read?: (value: unknown) => Value,
): Field<Value> => ({
  read(wire) {
    const value = wire[key] ?? absent
    return read ? read(value) : (value as Value)
  },
  sent: { [key]: (value) => value ?? absent },
})

/** A text that people type. */
export const text = (key: string): SaidField<string> => ({ ...field(key, ''), kind: 'text' })

/** The same, where several windows may write at once. */
export const words = (key: string): SaidField<string> => ({ ...field(key, ''), kind: 'words' })

/** A text that nobody types, such as a day or a choice, or a list of such. */
export const picked = <Value extends string | null | string[]>(
  key: string,
  absent: NoInfer<Value>,
): SaidField<Value> => ({ ...field<Value>(key, absent), kind: 'value' })

/** A map whose entries change one by one. */
export const map = <Value extends object>(key: string): SaidField<Value> => ({
  ...field<Value>(key, {} as Value),
  kind: 'map',
})

/** What a row holds in the columns that people have added to its page. */
export const ownProperties: SaidField<PropertyValues> = { ...map('properties'), kind: 'texts' }

/** A list that the server keeps as it is. `kinds` says what its entries hold. */
export const list = <Entry extends object>(
  key: string,
  kinds: EntryKinds<Entry>,
  read?: (value: unknown) => Entry[],
): SaidField<Entry[]> => ({ ...field<Entry[]>(key, [], read), kind: kinds })

/** Ids are texts here, whatever the server makes them. */
export const asId = (id: unknown) => String(id)

/** Names a row on another page, or that page. */
export const idOrNull = (key: string, kind: 'row' | 'page' = 'row'): SaidField<string | null> => ({
  ...field(key, null, (id) => (id ? asId(id) : null)),
  kind,
})

export const rowLink = (key: string): SaidField<RowLink | null> => ({ ...field(key, null), kind: ROW_LINK })

/** Two keys, so that the server can clear them when the event is deleted. */
export const calendarLink: SaidField<CalendarLink | null> = {
  read: ({ calendar_page_id: page, calendar_event_id: event }) =>
    event ? { pageId: asId(page), eventId: asId(event) } : null,
  sent: {
    calendar_page_id: (link) => link?.pageId ?? null,
    calendar_event_id: (link) => link?.eventId ?? null,
  },
  kind: { pageId: 'page', eventId: 'row' },
}

/** A list of what has fields of its own. */
export function entries<Entry extends object>(key: string, fields: Fields<Entry>): SaidField<Entry[]> {
  const { fromWire, toWirePatch, written } = translator(fields)
  return {
    read: (wire) => ((wire[key] ?? []) as Wire[]).map(fromWire),
    sent: { [key]: (list) => list.map(toWirePatch) },
    kind: written,
  }
}

/** Only the server writes it. */
export const fromServer = <Value>({ read }: Field<Value>): SaidField<Value> => ({ read, kind: 'value' })

// Rows

interface Translator<Row> {
  fromWire: (wire: Wire) => Row
  /** Names what the patch names, empty and null values included. */
  toWirePatch: (patch: Partial<Row>) => Wire
  written: WrittenFields<Row>
  /** The keys of the texts that several windows may write in. */
  words: readonly string[]
}

export interface WireForm<Row> extends Translator<Row> {
  toWire: (row: Row) => Wire
}

function translator<Row extends object>(fields: Fields<Row>): Translator<Row> {
  type Name = keyof Row
  type Each = Field<Row[Name]> & { kind?: FieldKind }
  const all = (Object.entries(fields) as [Name, Each][]).map(([name, field]) => ({ name, ...field }))
  const sent = all.flatMap(({ name, kind = 'value', sent = {} }) =>
    Object.entries(sent).map(([key, write]) => ({ name, kind, key, write })),
  )
  return {
    fromWire(wire) {
      // The copy has room for all fields. An object that gets them one by one takes several times the memory.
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

/** What every row has. */
const COMMON: Fields<Omit<RecordRow, 'isImported'>> = {
  id: { read: ({ id }) => asId(id) },
  createdAt: { read: ({ created_at }) => created_at as string, kind: 'value' },
  isSample: { read: ({ is_sample }) => Boolean(is_sample), sent: { is_sample: Boolean } },
}

/** Says once for every field of a row how it gets to the server and back. */
export function wireForm<Row extends RecordRow>(fields: Fields<Omit<Row, keyof RecordRow>>): WireForm<Row> {
  const form = translator({ ...fields, ...COMMON } as unknown as Fields<Row>)
  return {
    ...form,
    // Only a new row says when it was made.
    toWire: (row) => ({ ...form.toWirePatch(row), ...(row.createdAt && { created_at: row.createdAt }) }),
  }
}
