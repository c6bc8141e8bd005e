import { asRecord } from '../asRecord'

/** What people name in a page's settings to file its rows under, such as a tag; the rows hold its id. */
export interface NamedValue {
  id: string
  label: string
}

/** What the page types call their lists of them. What was deleted from one stands beside it as `former`. */
const LISTS = ['tags', 'categories', 'genres', 'calendars']

/** Goes along with the list itself: whoever shows a row is given that alone. */
const known = new WeakMap<object, readonly NamedValue[]>()

export function noteFormer(settings: unknown): void {
  const record = asRecord(settings)
  if (!Array.isArray(record['former'])) return
  // An id that reads like the name says it already.
  const former = (record['former'] as NamedValue[]).filter(
    ({ id, label }) => label.trim() && label.toLowerCase() !== id,
  )
  for (const name of LISTS) if (Array.isArray(record[name])) known.set(record[name], former)
}

/** The values that were deleted from a list of a page's settings, under the names that they had last. */
export const formerOf = (values: object): readonly NamedValue[] => known.get(values) ?? []

/** The same once `after` takes the place of the list `before`; the last one comes first. */
export const formerAfter = <Value extends NamedValue>(
  before: readonly Value[],
  after: readonly Value[],
  former: readonly Value[],
): Value[] => [...before, ...former].filter(({ id }) => !after.some((value) => value.id === id))

/** What a value is called, or was last. */
export const valueName = (values: readonly NamedValue[], id: string): string =>
  (values.find((value) => value.id === id) ?? formerOf(values).find((value) => value.id === id))?.label ?? id
