import { asDateOnly, dayOf } from '@/lib/dates'
import { asPercent } from '@/lib/percent'
import { STATUSES, type Status } from '@/lib/statuses'
import { formatBool, joinList, labelOf, matchOption, optionReader, parseBool, parsePercent } from './cells'
import { momentReader } from './moments'
import type { NoteUnreadable } from './report'
import type { CsvValue } from './text'

/** How the cells of a column are written and read. */
export interface CellKind<Value> {
  write: (value: Value) => CsvValue
  /**
   * Takes all cells of the column, since some, such as dates, are only clear together. Returns a function that reads
   * one cell; undefined leaves the field as it is.
   */
  read: (cells: readonly string[], noteUnreadable: NoteUnreadable) => (cell: string) => Value | undefined
  /** Adds what only the stored value contains, such as ids, to an imported one. */
  merge?: (value: Value, known: Value) => Value
}

export const text: CellKind<string> = { write: (value) => value, read: () => (cell) => cell }
export const textOrNull: CellKind<string | null> = {
  write: (value) => value,
  read: () => (cell) => cell || null,
}

/**
 * Cells that are read one by one. `parse` returns null for a cell that it cannot read. `empty` is the value of an empty
 * cell; if it is undefined, the field stays as it is.
 */
export const parsed = <Value>(
  what: string,
  parse: (cell: string) => Value | null,
  empty: Value | undefined,
  write: (value: Value) => CsvValue = (value) => value as CsvValue,
): CellKind<Value> => ({
  write,
  read: (_, noteUnreadable) => (cell) => (cell ? (parse(cell) ?? noteUnreadable(what)) : empty),
})

export const yesNo = parsed('answer', parseBool, false, formatBool)

export const percent = parsed<number | null>('number', parsePercent, null, (fraction) =>
  fraction === null ? null : `${asPercent(fraction)}%`,
)

/** One of the options that the page type defines. */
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

/** What other programs call the status "done". */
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

/** Options of the page's own vocabulary, such as its tags. */
export const labels = (options: readonly { id: string; label: string }[]): CellKind<string[]> => ({
  write: (ids) => joinList(ids.map((id) => labelOf(id, options))),
  read: () => optionReader(options),
})

/** A cell that is not a date is imported as it is, so that the user can correct it. */
const dated = <Empty extends null | undefined>(
  empty: Empty,
  valueOf: (cell: string, moment: string) => string,
) => ({
  write: (value: string | null) => value,
  read: (cells: readonly string[], noteUnreadable: NoteUnreadable) => {
    const read = momentReader(cells)
    return (cell: string) => {
      const moment = asDateOnly(cell) ?? read(cell)
      return moment ? valueOf(cell, moment) : cell ? noteUnreadable('date', cell) : empty
    }
  },
})

const onDay = (_: string, moment: string) => dayOf(moment)
export const day = dated(null, onDay)
/** A timestamp from the server stays exactly as it was exported. */
const asWritten = (cell: string, moment: string) => (asDateOnly(cell) ? cell : moment)
export const stamp = dated(null, asWritten)
/** For fields that always have a value: an empty cell changes nothing. */
export const fixedDay = dated(undefined, onDay)
export const fixedStamp = dated(undefined, asWritten)
