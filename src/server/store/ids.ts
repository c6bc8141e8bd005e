import { randomBytes } from 'node:crypto'

/**
 * Random, so that an id is never given twice: the interface keeps records of its own under page ids,
 * and those must not come back to life on a later page or another server.
 */
export const newId = (): string => randomBytes(9).toString('hex')
