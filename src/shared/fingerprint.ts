/**
 * A short hash of the lists, maps and `words` texts that a patch changes, as they were when it was made. Undefined when
 * it changes none of them: plain values are simply overwritten.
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

/** Adds to the address of a patch over which state of a row it was made; the server refuses it over another one. */
export function rowPrecondition(
  row: Readonly<Record<string, unknown>>,
  patch: object,
  words: readonly string[],
): string {
  const written = words.filter((key) => key in patch)
  const seen = fingerprint(row, patch, written)
  if (seen === undefined) return ''
  return written.length > 0 ? `?over=${seen}&words=${written.join()}` : `?over=${seen}`
}

/** Tells two states of the same data apart, which both sides have read from the same text. */
export function fingerprintOf(data: unknown): string {
  const text = JSON.stringify(data)
  // Two halves, since the language multiplies 32 bits at a time.
  let [high, low] = [0xdeadbeef, 0x41c6ce57]
  for (let at = 0; at < text.length; at++) {
    const code = text.charCodeAt(at)
    high = Math.imul(high ^ code, 2654435761)
    low = Math.imul(low ^ code, 1597334677)
  }
  return (high >>> 0).toString(36) + (low >>> 0).toString(36)
}

/** The same for those records of a page's settings that a patch replaces, also where there are none yet. */
export const settingsFingerprint = (settings: Readonly<Record<string, unknown>>, patch: object) =>
  fingerprintOf(
    Object.keys(patch)
      .sort()
      .map((feature) => settings[feature] ?? null),
  )
