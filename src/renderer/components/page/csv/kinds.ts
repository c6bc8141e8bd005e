import { asDateOnly, dayOf } from '@/lib/dates'
import { asPercent } from '@/lib/percent'
import { STATUSES, type Status } from '@/lib/statuses'
import { formatBool, joinList, labelOf, matchOption, optionReader, parseBool, parsePercent } from './cells'
import { momentReader } from './moments'
import type { Miss } from './report'
import type { CsvValue } from './text'

/** How the cells of a column hold one field. */
export interface CellKind<Value> {
  write: (value: Value) => CsvValue
  /** Gets the whole column, which may tell what its cells mean. Undefined leaves the field as it is. */
  read: (cells: readonly string[], miss: Miss) => (cell: string) => Value | undefined
  /** What the file says, with what only the page knows of it. */
  join?: (value: Value, known: Value) => Value
}

export const text: CellKind<string> = { write: (value) => value, read: () => (cell) => cell }
export const textOrNull: CellKind<string | null> = {
  write: (value) => value,
  read: () => (cell) => cell || null,
}

/** Cells that are read one by one; null for one that says nothing of the kind. Without `empty` an empty one says nothing. */
export const parsed = <Value>(
  what: string,
  parse: (cell: string) => Value | null,
  empty: Value | undefined,
  write: (value: Value) => CsvValue = (value) => value as CsvValue,
): CellKind<Value> => ({
  write,
  read: (_, miss) => (cell) => (cell ? (parse(cell) ?? miss(what)) : empty),
})

export const yesNo = parsed('answer', parseBool, false, formatBool)

export const percent = parsed<number | null>('number', parsePercent, null, (fraction) =>
  fraction === null ? null : `${asPercent(fraction)}%`,
)

/** One of the choices that the page type offers. */
export const choice = <Id extends string, Empty extends Id | null = null>(
  what: string,
  options: readonly { id: Id; label: string }[],
  empty?: Empty,
): CellKind<Id | Empty> =>
  parsed<Id | Empty>(
    what,
    (cell) => matchOption(cell, options),
    empty,
    (id) => labelOf(id, options),
  )

/** How other programs call what is done. */
const DONE = new Set(['completed', 'complete', 'closed'])

export const status = parsed<Status>(
  'status',
  (cell) => {
    const isDone = DONE.has(cell.toLowerCase()) || parseBool(cell)
    return matchOption(cell, STATUSES) ?? (isDone === null ? null : isDone ? 'done' : 'todo')
  },
  'todo',
  (id) => labelOf(id, STATUSES),
)

/** Values of the page's own vocabulary. */
export const labels = (options: readonly { id: string; label: string }[]): CellKind<string[]> => ({
  write: (ids) => joinList(ids.map((id) => labelOf(id, options))),
  read: () => optionReader(options),
})

/** What cannot be read as a day stays, for the user to see and correct. */
const dated = <Empty extends null | undefined>(
  empty: Empty,
  valueOf: (cell: string, moment: string) => string,
) => ({
  write: (value: string | null) => value,
  read: (cells: readonly string[], miss: Miss) => {
    const read = momentReader(cells)
    return (cell: string) => {
      const moment = asDateOnly(cell) ?? read(cell)
      return moment ? valueOf(cell, moment) : cell ? miss('date', cell) : empty
    }
  },
})

const onDay = (_: string, moment: string) => dayOf(moment)
export const day = dated(null, onDay)
/** What the server wrote comes back to the letter. */
const asWritten = (cell: string, moment: string) => (asDateOnly(cell) ? cell : moment)
export const stamp = dated(null, asWritten)
/** The same for rows that always have one: an empty cell changes nothing. */
export const fixedDay = dated(undefined, onDay)
export const fixedStamp = dated(undefined, asWritten)
