import { LIMITS } from '../../shared/limits.ts'

/** One field of a row: what may be sent for it, and what it holds when nothing is sent. */
export interface Field {
  schema: Readonly<Record<string, unknown>>
  absent: unknown
}

const field = (schema: Record<string, unknown>, absent: unknown): Field => ({ schema, absent })

export const text = (absent = '') => field({ type: 'string', maxLength: LIMITS.line }, absent)
export const longText = () => field({ type: 'string', maxLength: LIMITS.text }, '')
/** An id, a day, a moment, a colour: whatever its form, it comes back as it was sent. */
export const textOrNull = () => field({ type: ['string', 'null'], maxLength: LIMITS.line }, null)
export const number = (absent = 0) => field({ type: 'number' }, absent)
export const numberOrNull = () => field({ type: ['number', 'null'] }, null)
export const minutes = () => field({ type: 'integer', minimum: 0 }, 0)
export const minorUnits = () => field({ type: 'integer' }, 0)
export const flag = () => field({ type: 'boolean' }, false)
export const texts = () => field({ type: 'array', items: { type: 'string', maxLength: LIMITS.line } }, [])
/** Lists of numbers may have been written as texts. */
export const numbers = () =>
  field({ type: 'array', items: { anyOf: [{ type: 'number' }, { type: 'string' }] } }, [])
export const records = () => field({ type: 'array', items: { type: 'object' } }, [])
export const record = (absent: object = {}) => field({ type: 'object' }, absent)
export const recordOrNull = () => field({ type: ['object', 'null'] }, null)
