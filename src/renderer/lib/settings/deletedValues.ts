import { asRecord } from '../asRecord'

/** A value that users define in a page's settings to sort rows by, such as a tag. Rows have its id. */
export interface NamedValue {
  id: string
  label: string
}

/**
 * The names that these lists have in the settings. Each page type has one of them, and `former` with the deleted
 * values.
 */
const LISTS = ['tags', 'categories', 'genres', 'calendars']

/** The deleted values by their list, since components that show a row get only the list itself. */
const deletedValues = new WeakMap<object, readonly NamedValue[]>()

export function noteDeletedValues(settings: unknown): void {
  const record = asRecord(settings)
  if (!Array.isArray(record['former'])) return
  // If the id is the same as the label, it can be shown instead.
  const former = (record['former'] as NamedValue[]).filter(
    ({ id, label }) => label.trim() && label.toLowerCase() !== id,
  )
  for (const name of LISTS) if (Array.isArray(record[name])) deletedValues.set(record[name], former)
}

/** Returns the values that were deleted from a list, with their last labels. */
export const deletedValuesOf = (values: object): readonly NamedValue[] => deletedValues.get(values) ?? []

/** Returns the deleted values of a list that changes from `before` to `after`, the last one first. */
export const deletedValuesAfter = <Value extends NamedValue>(
  before: readonly Value[],
  after: readonly Value[],
  former: readonly Value[],
): Value[] => [...before, ...former].filter(({ id }) => !after.some((value) => value.id === id))

/** Returns the label of a value, or the last label if the value was deleted. */
export const valueName = (values: readonly NamedValue[], id: string): string =>
  (values.find((value) => value.id === id) ?? deletedValuesOf(values).find((value) => value.id === id))
    ?.label ?? id
