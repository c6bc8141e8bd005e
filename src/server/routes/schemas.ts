import { Type } from 'typebox'

export const Id = Type.Object({ id: Type.String() })
export const Ids = Type.Object({ ids: Type.Array(Type.String()) }, { additionalProperties: false })

/** A name that can be seen; what fits on screen is the interface's affair. */
export const Name = Type.String({ pattern: '\\S', maxLength: 1000 })
