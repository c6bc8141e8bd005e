/** One field of a row: what may be sent for it, and what it holds when nothing is sent. */
export interface Field {
  schema: Readonly<Record<string, unknown>>
  absent: unknown
}

/** No text that a person types comes near these; one that does is a file pasted in the wrong place. */
const LINE = 10_000
const PAGE = 1_000_000

const field = (schema: Record<string, unknown>, absent: unknown): Field => ({ schema, absent })

export const text = (absent = '') => field({ type: 'string', maxLength: LINE }, absent)
export const longText = () => field({ type: 'string', maxLength: PAGE }, '')
/** An id, a day, a moment, a colour: whatever its form, it comes back as it was sent. */
export const textOrNull = () => field({ type: ['string', 'null'], maxLength: LINE }, null)
export const number = (absent = 0) => field({ type: 'number' }, absent)
export const numberOrNull = () => field({ type: ['number', 'null'] }, null)
export const minutes = () => field({ type: 'integer', minimum: 0 }, 0)
export const minorUnits = () => field({ type: 'integer' }, 0)
export const flag = () => field({ type: 'boolean' }, false)
export const texts = () => field({ type: 'array', items: { type: 'string', maxLength: LINE } }, [])
/** Lists of numbers may have been written as texts. */
export const numbers = () =>
  field({ type: 'array', items: { anyOf: [{ type: 'number' }, { type: 'string' }] } }, [])
export const records = () => field({ type: 'array', items: { type: 'object' } }, [])
export const record = (absent: object = {}) => field({ type: 'object' }, absent)
export const recordOrNull = () => field({ type: ['object', 'null'] }, null)
