import { isRecord } from '@/lib/asRecord'
import type { WrittenFields } from '../fieldKinds'
import { isEqual } from '../rows'

/**
 * The names of what an edit changes: its fields, or the entries that differ in a map or list, such as one day of a habit.
 * Two edits without a common part can be sent in any order.
 */
export const editedParts = <Row extends object>(
  before: Partial<Row>,
  after: Partial<Row>,
  written: WrittenFields<Row>,
): string[] =>
  (Object.keys(after) as (keyof Row & string)[]).flatMap((field) => {
    const isMap = written[field] === 'map' || written[field] === 'texts'
    const [old, now] = [entriesOf(before[field], isMap), entriesOf(after[field], isMap)]
    const changed = [...new Map([...old, ...now]).keys()].filter(
      (key) => !isEqual(old.get(key), now.get(key)),
    )
    return changed.length > 0 ? changed.map((key) => `${field} ${key}`) : field
  })

function entriesOf(value: unknown, isMap: boolean): Map<string, unknown> {
  if (Array.isArray(value))
    return new Map(
      value.map((entry: unknown) => [
        isRecord(entry) && typeof entry['id'] === 'string' ? entry['id'] : JSON.stringify(entry),
        entry,
      ]),
    )
  return new Map(isMap && isRecord(value) ? Object.entries(value) : [])
}
