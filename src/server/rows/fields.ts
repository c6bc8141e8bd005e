import { LIMITS } from '../../shared/limits.ts'

/** One field of a row: the schema of its values, and the value that it has if a request leaves it out. */
export interface Field {
  schema: Readonly<Record<string, unknown>>
  absent: unknown
}

const field = (schema: Record<string, unknown>, absent: unknown): Field => ({ schema, absent })

export const text = (absent = '') => field({ type: 'string', maxLength: LIMITS.line }, absent)
export const longText = () => field({ type: 'string', maxLength: LIMITS.text }, '')
/** For ids, days, times and colours. Their format is not checked, and they are returned as they were sent. */
export const textOrNull = () => field({ type: ['string', 'null'], maxLength: LIMITS.line }, null)
export const number = (absent = 0) => field({ type: 'number' }, absent)
export const numberOrNull = () => field({ type: ['number', 'null'] }, null)
export const minutes = () => field({ type: 'integer', minimum: 0 }, 0)
export const minorUnits = () => field({ type: 'integer' }, 0)
export const flag = () => field({ type: 'boolean' }, false)
export const texts = () => field({ type: 'array', items: { type: 'string', maxLength: LIMITS.line } }, [])
/** Also accepts numbers that are written as texts. */
export const numbers = () =>
  field({ type: 'array', items: { anyOf: [{ type: 'number' }, { type: 'string' }] } }, [])
export const records = () => field({ type: 'array', items: { type: 'object' } }, [])
export const record = (absent: object = {}) => field({ type: 'object' }, absent)
export const recordOrNull = () => field({ type: ['object', 'null'] }, null)
