import { asRecord, isRecord } from './asRecord'

/**
 * Converts a stored or received value of any type to the type that the interface expects. A missing or wrong value gets
 * a default. A correct one stays the same object, so that it can be compared and sent back as it was.
 */
export type Reader<Value> = (value: unknown) => Value

export const textOr =
  <Absent extends string | null | undefined>(absent: Absent): Reader<string | Absent> =>
  (value) =>
    typeof value === 'string' ? value : typeof value === 'number' ? String(value) : absent

/** Also reads numbers that are written as texts. */
export const numberOr =
  <Absent extends number | null | undefined>(absent: Absent): Reader<number | Absent> =>
  (value) => {
    const number = typeof value === 'string' && value.trim() !== '' ? Number(value) : value
    return typeof number === 'number' && Number.isFinite(number) ? number : absent
  }

export const flagOr =
  (absent: boolean): Reader<boolean> =>
  (value) =>
    typeof value === 'boolean' ? value : absent

/** For a part that may be missing. */
export const optional =
  <Value>(read: Reader<Value>): Reader<Value | undefined> =>
  (value) =>
    value === undefined ? undefined : read(value)

/** A reader that returns undefined drops the entry. */
export const listOf =
  <Entry>(read: (value: unknown, index: number) => Entry | undefined): Reader<Entry[]> =>
  (value) => {
    if (!Array.isArray(value)) return []
    const list = value.map(read)
    const isCorrect = list.every((entry, index) => entry !== undefined && entry === value[index])
    return isCorrect ? (value as Entry[]) : list.filter((entry) => entry !== undefined)
  }

export const textList = listOf(textOr(undefined))

type Readers<Value> = { readonly [Name in keyof Value]-?: Reader<Value[Name]> }

/** Parts without a reader stay as they are: another version may know them. */
export const record = <Value extends object>(readers: Readers<Value>): Reader<Value> => {
  const parts = Object.entries<Reader<unknown>>(readers)
  return (value) => {
    const given = asRecord(value)
    let corrected: Record<string, unknown> | undefined
    // A loop, since it runs for every row of a page.
    for (const [name, read] of parts) {
      const part = read(given[name])
      if (part !== given[name]) (corrected ??= { ...given })[name] = part
    }
    return (corrected ?? given) as Value
  }
}

export const recordOrNull = <Value extends object>(readers: Readers<Value>): Reader<Value | null> => {
  const read = record(readers)
  return (value) => (isRecord(value) ? read(value) : null)
}

/** A list of records with ids. An entry without an id gets its index as its id. */
export const entriesOf = <Entry extends { id: string }>(
  readers: Readers<Omit<Entry, 'id'>>,
): Reader<Entry[]> => {
  const read = record<Omit<Entry, 'id'>>(readers)
  return listOf((value, index) => {
    if (!isRecord(value)) return undefined
    const entry = read(value) as Entry
    const id = textOr('')(value['id']) || String(index)
    return id === value['id'] ? entry : { ...entry, id }
  })
}
