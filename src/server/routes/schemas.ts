import { Type } from 'typebox'

export const Id = Type.Object({ id: Type.String() })
/** Made by the sender for one change. Sent again with the same key, the change counts once. */
export const Key = Type.Object({ key: Type.Optional(Type.String({ minLength: 1, maxLength: 200 })) })
export const Ids = Type.Object({ ids: Type.Array(Type.String()) }, { additionalProperties: false })

/** A name that can be seen; what fits on screen is the interface's affair. */
export const Name = Type.String({ pattern: '\\S', maxLength: 1000 })
