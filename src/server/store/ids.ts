import { randomBytes } from 'node:crypto'

/**
 * Random, so that no id is used twice. The client stores data under the ids of pages, and a new page, or one on another
 * server, must not get the data of a deleted one.
 */
export const newId = (): string => randomBytes(9).toString('hex')
