/**
 * Returns a short hash of the lists and maps that a patch changes, and of the texts named in `words`, as they were when
 * the patch was made. Undefined when it changes none of them: plain values are simply overwritten.
 */
export function fingerprint(
  row: Readonly<Record<string, unknown>>,
  patch: object,
  words: readonly string[] = [],
): string | undefined {
  const nested = Object.keys(patch)
    .sort()
    .map((key) => (words.includes(key) ? [row[key] ?? ''] : row[key]))
    .filter((value) => typeof value === 'object' && value !== null)
  return nested.length === 0 ? undefined : fingerprintOf(nested)
}

/**
 * Returns the query string for a patch of a row, with a fingerprint of the state that the patch was made on. If
 * somebody has changed the same data since, the server refuses the patch.
 */
export function rowPrecondition(
  row: Readonly<Record<string, unknown>>,
  patch: object,
  words: readonly string[],
): string {
  const changedTexts = words.filter((key) => key in patch)
  const hash = fingerprint(row, patch, changedTexts)
  if (hash === undefined) return ''
  return changedTexts.length > 0 ? `?over=${hash}&words=${changedTexts.join()}` : `?over=${hash}`
}

/**
 * Returns a short hash of `data`. The order of keys counts, so client and server only get the same hash if both have
 * parsed the same JSON text.
 */
export function fingerprintOf(data: unknown): string {
  const text = JSON.stringify(data)
  // Two hashes of 32 bits each, since `Math.imul` cannot multiply larger numbers.
  let [high, low] = [0xdeadbeef, 0x41c6ce57]
  for (let at = 0; at < text.length; at++) {
    const code = text.charCodeAt(at)
    high = Math.imul(high ^ code, 2654435761)
    low = Math.imul(low ^ code, 1597334677)
  }
  return (high >>> 0).toString(36) + (low >>> 0).toString(36)
}

/** Like `fingerprint`, for the page settings that a patch replaces. Settings that do not exist yet count as null. */
export const settingsFingerprint = (settings: Readonly<Record<string, unknown>>, patch: object) =>
  fingerprintOf(
    Object.keys(patch)
      .sort()
      .map((feature) => settings[feature] ?? null),
  )

type Fields = Readonly<Record<string, unknown>>

/**
 * The fingerprint of some fields of a row. It does not depend on what the server adds to the row, so the client can
 * also compute it for a row that it has not just read.
 */
export const fieldsFingerprint = (row: Fields, fields: readonly string[]) =>
  fingerprintOf(fields.map((field) => row[field] ?? null))

/**
 * The fingerprint of what a change to a list depends on: which rows there are, their order, and the `fields` of those
 * that it changes or deletes (`touched`, in the order of the list).
 */
export const listFingerprint = (
  ids: readonly string[],
  touched: readonly Fields[],
  fields: readonly string[],
) => fingerprintOf([ids, touched.map((row) => fieldsFingerprint(row, fields))])
