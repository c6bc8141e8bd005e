/** An object with fields, and no list. */
export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/** Whatever was stored or sent, so that its fields can be read: anything else has none. */
export const asRecord = (value: unknown): Record<string, unknown> => (isRecord(value) ? value : {})
