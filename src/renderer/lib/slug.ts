import { randomId } from './ids'
import { formerOf, type NamedValue } from './settings/formerValues'

/** A text as part of an id: the letters and digits of every script, in lower case, all between them as one "-". */
export function slug(label: string): string {
  // Marks belong to their letters; alone they are what is left of a picture.
  const words = label
    .toLowerCase()
    .normalize()
    .match(/(?:[\p{L}\p{Nd}]\p{M}*)+/gu)
  return words?.join('-') ?? ''
}

/** Values of a vocabulary are one and the same when their labels are, ignoring case. */
export const sameLabel = (one: string, other: string) => labelKey(one) === labelKey(other)
const labelKey = (label: string) => label.trim().toLowerCase().normalize()

/** What has a name. Of one that comes from elsewhere there may be only the id that it got there. */
export const findNamed = <T>(name: string, items: readonly T[], labelOf: (item: T) => string) =>
  items.find((item) => sameLabel(labelOf(item), name)) ?? items.find((item) => slug(labelOf(item)) === name)

interface Item {
  id: string
  label?: string
}

/** Whether something has this id that is called otherwise by now. */
const isRenamed = (id: string, items: readonly Item[]) =>
  items.some((item) => item.id === id && item.label !== undefined && slug(item.label) !== id)

/**
 * The id of a vocabulary's new value: that of its name, numbered when another value has it. A value that was deleted
 * and is added again, also under the name that it had last, so finds the rows that still hold it, and one that came with
 * rows from elsewhere finds those. `kind` begins the id of a name without a letter or digit.
 */
export function vocabularyId(
  label: string,
  items: readonly Item[],
  kind: string,
  reserved: readonly string[] = [],
): string {
  const taken = new Set([...items.map(({ id }) => id), ...reserved])
  const former = formerOf(items).find((value) => sameLabel(value.label, label) && !taken.has(value.id))
  if (former) return former.id
  const base = slug(label) || `${kind}-${randomId('', 5)}`
  if (isRenamed(base, items) && !taken.has(label)) return label
  let id = base
  for (let number = 2; taken.has(id); number += 1) id = `${base}-${number}`
  return id
}

/**
 * Reads names that come from elsewhere, from a file or another page, against a vocabulary. One that it lacks is kept: as
 * the id that it would get there, or as it stands where something else has that id.
 */
export function vocabularyReader(items: readonly NamedValue[]): (label: string) => string {
  const known = [...items, ...formerOf(items)]
  return (label) => {
    const found = findNamed(label, known, (item) => item.label)
    if (found) return found.id
    const own = slug(label)
    const isFree = own !== '' && !known.some(({ id }) => id === own)
    const id = isFree ? own : isRenamed(label, known) ? vocabularyId(label, known, 'tag') : label
    known.push({ id, label })
    return id
  }
}

type ColumnNames = Readonly<Record<string, string | null | undefined>>

/** The id of a new custom property. `columnLabels`: the user's names of columns, which outlive them. */
export function propertyId(
  label: string,
  properties: readonly { id: string }[],
  columnLabels: ColumnNames = {},
): string {
  const ids = new Set(properties.map(({ id }) => `prop:${id}`))
  const former = Object.entries(columnLabels).findLast(
    ([column, name]) => column.startsWith('prop:') && !ids.has(column) && sameLabel(name ?? '', label),
  )
  return former?.[0].slice('prop:'.length) ?? vocabularyId(label, properties, 'prop')
}
