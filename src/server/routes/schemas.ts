import { Type } from 'typebox'
import { LIMITS } from '../../shared/limits.ts'

export const Id = Type.Object({ id: Type.String() })
/** Made by the sender for one change. Sent again with the same key, the change counts once. */
export const IdempotencyKey = Type.Object({
  key: Type.Optional(Type.String({ minLength: 1, maxLength: 200 })),
})
/** A fingerprint of what is changed, as it was when the change was made. */
export const Precondition = Type.Object({ over: Type.Optional(Type.String()) })
/** The same for a row: `words` names the texts that count as well, since several windows may write in them. */
export const RowPrecondition = Type.Object({
  ...Precondition.properties,
  words: Type.Optional(Type.String()),
})
export const Ids = Type.Object({ ids: Type.Array(Type.String()) }, { additionalProperties: false })

export const AnyName = Type.String({ maxLength: LIMITS.name })
/** A name that can be seen. */
export const Name = Type.String({ pattern: '\\S', maxLength: LIMITS.name })
