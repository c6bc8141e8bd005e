/** Whether a patch changes the row; null and a missing value are the same. */
export function differs(patch: object, row: object): boolean {
  const now = row as Record<string, unknown>
  return Object.entries(patch).some(([key, value]) => (value ?? null) !== (now[key] ?? null))
}
