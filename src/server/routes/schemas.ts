import { Type } from 'typebox'

export const Id = Type.Object({ id: Type.String() })
/** Made by the sender for one change. Sent again with the same key, the change counts once. */
export const Key = Type.Object({ key: Type.Optional(Type.String({ minLength: 1, maxLength: 200 })) })
/** A fingerprint of what is changed, as it was when the change was made. */
export const Over = Type.Object({ over: Type.Optional(Type.String()) })
/** The same for a row: `words` names the texts that count as well, since several windows may write in them. */
export const OverRow = Type.Object({ ...Over.properties, words: Type.Optional(Type.String()) })
export const Ids = Type.Object({ ids: Type.Array(Type.String()) }, { additionalProperties: false })

/** What fits on screen is the interface's affair. */
const LONGEST_NAME = 1000
export const AnyName = Type.String({ maxLength: LONGEST_NAME })
/** A name that can be seen. */
export const Name = Type.String({ pattern: '\\S', maxLength: LONGEST_NAME })
