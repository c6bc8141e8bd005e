import { Type } from 'typebox'
import { LIMITS } from '../../shared/limits.ts'

export const Id = Type.Object({ id: Type.String() })
/** The client creates a key for each change. If a request with the same key is repeated, the change is applied once. */
export const IdempotencyKey = Type.Object({
  key: Type.Optional(Type.String({ minLength: 1, maxLength: 200 })),
})
/** `over` is the fingerprint of the data that the change was made on. */
export const Precondition = Type.Object({ over: Type.Optional(Type.String()) })
/** `words` names the texts that are part of the fingerprint, since several windows may write in them. */
export const RowPrecondition = Type.Object({
  ...Precondition.properties,
  words: Type.Optional(Type.String()),
})
export const Ids = Type.Object({ ids: Type.Array(Type.String()) }, { additionalProperties: false })

export const AnyName = Type.String({ maxLength: LIMITS.name })
/** A name with at least one visible character. */
export const Name = Type.String({ pattern: '\\S', maxLength: LIMITS.name })
