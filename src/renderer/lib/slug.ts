import { randomId } from './randomId'
import { deletedValuesOf, type NamedValue } from './settings/deletedValues'

/**
 * Turns a text into an id: the letters and digits of any script in lower case, and a "-" for everything between them.
 */
export function slug(label: string): string {
  // A combining mark counts only after a letter or digit. On its own, it is left over from an emoji.
  const words = label
    .toLowerCase()
    .normalize()
    .match(/(?:[\p{L}\p{Nd}]\p{M}*)+/gu)
  return words?.join('-') ?? ''
}

/** Whether two labels name the same value of a vocabulary. Case is ignored. */
export const sameLabel = (one: string, other: string) => labelKey(one) === labelKey(other)
const labelKey = (label: string) => label.trim().toLowerCase().normalize()

/**
 * Finds an item by its name. A name from another page may be an id that was made from the label, so these are compared
 * as well.
 */
export const findByName = <T>(name: string, items: readonly T[], labelOf: (item: T) => string) =>
  items.find((item) => sameLabel(labelOf(item), name)) ?? items.find((item) => slug(labelOf(item)) === name)

interface Item {
  id: string
  label?: string
}

/** Whether an item has this id but has been renamed since. */
const isRenamed = (id: string, items: readonly Item[]) =>
  items.some((item) => item.id === id && item.label !== undefined && slug(item.label) !== id)

/**
 * Returns the id for a new value of a vocabulary: the slug of its label, numbered if another value has that id.
 *
 * Rows may still have the id of a deleted value. If the new value has the label that the deleted one had last, it gets
 * the same id and applies to these rows again. Rows from elsewhere may also have the label itself as an id (see
 * `vocabularyReader`), which is then used. `kind` is the prefix for labels without a letter or digit.
 */
export function vocabularyId(
  label: string,
  items: readonly Item[],
  kind: string,
  reserved: readonly string[] = [],
): string {
  const taken = new Set([...items.map(({ id }) => id), ...reserved])
  const deleted = deletedValuesOf(items).find(
    (value) => sameLabel(value.label, label) && !taken.has(value.id),
  )
  if (deleted) return deleted.id
  const base = slug(label) || `${kind}-${randomId('', 5)}`
  if (isRenamed(base, items) && !taken.has(label)) return label
  let id = base
  for (let number = 2; taken.has(id); number += 1) id = `${base}-${number}`
  return id
}

/**
 * Returns a function that turns labels from a file or another page into ids of a vocabulary. A label that the
 * vocabulary lacks gets the id that it would have there. If another value has that id, the label itself is the id.
 */
export function vocabularyReader(items: readonly NamedValue[]): (label: string) => string {
  const known = [...items, ...deletedValuesOf(items)]
  return (label) => {
    const found = findByName(label, known, (item) => item.label)
    if (found) return found.id
    const own = slug(label)
    const isFree = own !== '' && !known.some(({ id }) => id === own)
    const id = isFree ? own : isRenamed(label, known) ? vocabularyId(label, known, 'tag') : label
    known.push({ id, label })
    return id
  }
}

type ColumnNames = Readonly<Record<string, string | null | undefined>>

/**
 * Returns the id for a new custom property. `columnLabels` still has the names of deleted columns: a property that gets
 * the name of one also gets its id.
 */
export function propertyId(
  label: string,
  properties: readonly { id: string }[],
  columnLabels: ColumnNames = {},
): string {
  const ids = new Set(properties.map(({ id }) => `prop:${id}`))
  const deletedColumn = Object.entries(columnLabels).findLast(
    ([column, name]) => column.startsWith('prop:') && !ids.has(column) && sameLabel(name ?? '', label),
  )
  return deletedColumn?.[0].slice('prop:'.length) ?? vocabularyId(label, properties, 'prop')
}
