import { randomId } from './ids'

/** A text as part of an id: its Latin letters and digits in lower case, everything between them as one "-". */
export function slug(label: string): string {
  return label
    .trim()
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '')
}

/**
 * The id of a vocabulary's value. One name always gives one id, so a value that was deleted and is added again
 * finds the rows that still hold it. `kind` begins the id of a name without a letter or digit ("tag", "cal").
 */
export function vocabularyId(label: string, kind: string): string {
  return slug(label) || `${kind}-${randomId('', 5)}`
}

/** The id of a custom property: that of its name, numbered when another property has it. */
export function propertyId(label: string, properties: readonly { id: string }[], kind = 'prop'): string {
  const base = vocabularyId(label, kind)
  const taken = new Set(properties.map(({ id }) => id))
  let id = base
  for (let number = 2; taken.has(id); number += 1) id = `${base}-${number}`
  return id
}
