/** Whether a value is an object with fields, not an array. */
export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/**
 * Returns the value if it is a record, otherwise an empty one. For reading fields of stored or received data safely.
 */
export const asRecord = (value: unknown): Record<string, unknown> => (isRecord(value) ? value : {})
