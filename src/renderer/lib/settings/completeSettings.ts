import { asRecord, isRecord } from '../asRecord'
import { entriesOf, flagOr, listOf, numberOr, textOr, type Reader } from '../readers'

const readValues = listOf((value) =>
  typeof value === 'string' || typeof value === 'number' ? value : undefined,
)
const readNamed = entriesOf<{ id: string; label: string }>({ label: textOr('') })

function complete(initial: unknown, stored: unknown, readList: Reader<unknown[]>): unknown {
  if (typeof initial === 'string') return textOr(initial)(stored)
  if (typeof initial === 'number') return numberOr(initial)(stored)
  if (typeof initial === 'boolean') return flagOr(initial)(stored)
  if (Array.isArray(initial)) return Array.isArray(stored) ? readList(stored) : initial
  if (isRecord(initial)) return completeAll(initial, stored, () => readValues)
  return typeof stored === 'object' || stored === undefined ? initial : stored
}

function completeAll(initial: object, stored: unknown, readerOf: (field: string) => Reader<unknown[]>) {
  const record = asRecord(stored)
  const fields = Object.entries(initial)
  return {
    ...record,
    ...Object.fromEntries(
      fields.map(([field, value]) => [field, complete(value, record[field], readerOf(field))]),
    ),
  }
}

/**
 * Completes the stored settings of a page with the defaults. A value of another type than its default is replaced. The
 * lists have entries with an id and a label, such as tags; only `columnOrder` and lists inside of objects have plain
 * values. A setting that is null by default is an id or a number.
 */
export const completeSettings = <Settings extends object>(initial: Settings, stored: unknown): Settings =>
  completeAll(initial, stored, (field) => (field === 'columnOrder' ? readValues : readNamed)) as Settings
