/*
 * Gives a change a short name and collects the text typed in it, which `typedWords` finds by the
 * kinds in `written`. Removals, moves and additions have no text.
 */
import type { CollectionOptions } from '../options'
import { typedWords } from '../merge/typedWords'
import { titleOf } from '../rows'
import type { ChangeSummary } from '../sending/outbox'
import type { RecordRow } from '../types'
import type { RowChange } from './rowChange'

export function summarizeChange<Row extends RecordRow>(
  change: RowChange<Row>,
  { noun, written }: Pick<CollectionOptions<Row>, 'noun' | 'written'>,
): ChangeSummary {
  const named = (title = '') => (title ? `“${title}”` : `Untitled ${noun}`)
  const textOf = (before: unknown, after: unknown) => typedWords(before, after, written).join('\n')
  switch (change.kind) {
    case 'create':
      return { name: `New ${noun}`, text: textOf({}, change.row) }
    case 'edit':
      return { name: named(change.title), text: textOf(change.before, change.after) }
    case 'remove':
      return { name: `Deleting ${named(titleOf(change.before))}`, text: '' }
    case 'move':
      return { name: `Moving ${named(titleOf(change.row))}`, text: '' }
    case 'add':
      return { name: `Time for a ${noun}`, text: '' }
    case 'list': {
      // Rows are compared as objects, not by id: an edited copy counts as changed.
      const [old, next] = [new Set(change.before), new Set(change.after)]
      const changed = change.after.filter((row) => !old.has(row))
      const others = change.before.filter((row) => !next.has(row))
      // An edited row is in both lists, so distinct ids are counted: replacing `paint` by its
      // edited copy gives 1.
      const count = new Set([...changed, ...others].map(({ id }) => id)).size
      const [row] = [...changed, ...others]
      // No row was added, edited or removed, so only the order can differ.
      if (!row) return { name: `The order of the ${noun}s`, text: '' }
      const what = count === 1 ? named(titleOf(row)) : `${count} ${noun}s`
      // It is a deletion only if `after` has no new or edited row.
      return { name: changed.length > 0 ? what : `Deleting ${what}`, text: textOf(change.before, changed) }
    }
  }
}
