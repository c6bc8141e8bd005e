import { randomId } from './ids'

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

/**
 * The id of a vocabulary's new value: that of its name, numbered when another value has it. A value that was deleted
 * and is added again so finds the rows that still hold it. `kind` begins the id of a name without a letter or digit.
 */
export function vocabularyId(label: string, items: readonly { id: string }[], kind: string): string {
  const base = slug(label) || `${kind}-${randomId('', 5)}`
  const taken = new Set(items.map(({ id }) => id))
  let id = base
  for (let number = 2; taken.has(id); number += 1) id = `${base}-${number}`
  return id
}

/** The id of a new custom property. */
export const propertyId = (label: string, properties: readonly { id: string }[]) =>
  vocabularyId(label, properties, 'prop')
