import type { FieldKind, WrittenFields } from '../merge/carryRow'
import type { RecordRow } from '../types'

/** The server's form of a row. */
export type Wire = Record<string, unknown>

/** Writes a wire key from a record field; a field without a map travels as it is. */
type SetField<Row> = <Field extends keyof Row>(
  key: string,
  field: Field,
  map?: (value: Row[Field] | null | undefined) => unknown,
) => void

/** An empty wire object and a setter that writes only what the patch names, empty and null values included. */
function patchBuilder<Row extends object>(patch: Partial<Row>): { wire: Wire; set: SetField<Row> } {
  const wire: Wire = {}
  return {
    wire,
    set(key, field, map) {
      if (field in patch) wire[key] = map ? map(patch[field]) : patch[field]
    },
  }
}

/** The keys that end every full wire form. */
function rowMeta({ isSample, createdAt }: Omit<RecordRow, 'id'>): Wire {
  return {
    ...(isSample === undefined ? {} : { is_sample: isSample }),
    ...(createdAt ? { created_at: createdAt } : {}),
  }
}

export interface WireForm<Row> {
  toWire: (row: Row) => Wire
  toWirePatch: (patch: Partial<Row>) => Wire
  fromWire: (wire: Wire) => Row
  written: WrittenFields<Row>
  /** The keys of the texts that several windows may write in. */
  words: readonly string[]
}

/** `fields` names every field that is sent; create, replace and patch send them alike. */
export function wireForm<Row extends RecordRow>(
  fields: (set: SetField<Row>) => void,
  fromWire: (wire: Wire) => Row,
): WireForm<Row> {
  const written = new Map<keyof Row, FieldKind>([['isSample', 'value']])
  const words: string[] = []
  fields((key, field, map) => {
    written.set(field, map === orMap ? 'map' : map === orWords ? 'words' : 'value')
    if (map === orWords) words.push(key)
  })
  return {
    fromWire,
    written,
    words,
    toWire(row) {
      const wire: Wire = {}
      fields((key, field, map) => {
        const value = map ? map(row[field]) : row[field]
        if (value !== undefined) wire[key] = value
      })
      return { ...wire, ...rowMeta(row) }
    },
    toWirePatch(patch) {
      const { wire, set } = patchBuilder(patch)
      fields(set)
      set('is_sample', 'isSample', Boolean)
      return wire
    },
  }
}

/** What a wire value is when it is missing or null. */
export const or = <T>(value: unknown, absent: T): T => (value ?? absent) as T

export const orNull = (value: unknown) => value ?? null
export const orText = (value: unknown) => value ?? ''
/** The same for a text that people write in, maybe in several windows at once. */
export const orWords = (value: unknown) => value ?? ''
export const orList = (value: unknown) => value ?? []
export const orMap = (value: unknown) => value ?? {}
export const orZero = (value: unknown) => value ?? 0

/** Ids are texts here, whatever the server makes them. */
export const asId = (value: unknown): string => String(value)
export const idOrNull = (value: unknown): string | null =>
  value === null || value === undefined ? null : asId(value)
