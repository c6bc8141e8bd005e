import type { FieldKind, WrittenFields } from '../merge/carryRow'
import type { CalendarLink, RecordRow } from '../types'

/** The server's form of a row. */
export type Wire = Record<string, unknown>

/** How one field of a row is read from what the server sends, and what the server is sent for it. */
export interface Field<Value> {
  read: (wire: Wire) => Value
  /** By the server's keys. A field without it is never saved. */
  sent?: Readonly<Record<string, (value: Value) => unknown>>
  kind?: FieldKind
}

/** Every field of a row, so that the compiler names one that is missing. */
type Fields<Row> = { readonly [Name in keyof Row]-?: Field<Row[Name]> }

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

/** A text that several windows may write in at once. */
export const words = (key: string): Field<string> => ({ ...field(key, ''), kind: 'words' })

/** A map whose entries change one by one. */
export const map = <Value extends object>(key: string): Field<Value> => ({
  ...field<Value>(key, {} as Value),
  kind: 'map',
})

/** Ids are texts here, whatever the server makes them. */
export const asId = (id: unknown) => String(id)
export const idOrNull = (key: string) => field<string | null>(key, null, (id) => (id ? asId(id) : null))

/** Two keys, so that the server can clear them when the event is deleted. */
export const calendarLink: Field<CalendarLink | null> = {
  read: ({ calendar_page_id: page, calendar_event_id: event }) =>
    event ? { pageId: asId(page), eventId: asId(event) } : null,
  sent: {
    calendar_page_id: (link) => link?.pageId ?? null,
    calendar_event_id: (link) => link?.eventId ?? null,
  },
}

/** A list of what has fields of its own. */
export function entries<Entry extends object>(key: string, fields: Fields<Entry>): Field<Entry[]> {
  const { fromWire, toWirePatch } = translator(fields)
  return {
    read: (wire) => ((wire[key] ?? []) as Wire[]).map(fromWire),
    sent: { [key]: (list) => list.map(toWirePatch) },
  }
}

/** Only the server writes it. */
export const fromServer = <Value>({ read }: Field<Value>): Field<Value> => ({ read })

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
  const all = (Object.entries(fields) as [Name, Field<Row[Name]>][]).map(([name, field]) => ({
    name,
    ...field,
  }))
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
    written: new Map(sent.map(({ name, kind }) => [name, kind])),
    words: sent.filter(({ kind }) => kind === 'words').map(({ key }) => key),
  }
}

/** What every row has. */
const COMMON: Fields<Omit<RecordRow, 'isImported'>> = {
  id: { read: ({ id }) => asId(id) },
  createdAt: { read: ({ created_at }) => created_at as string },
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
