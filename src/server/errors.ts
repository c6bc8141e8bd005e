import type { FastifyError, FastifyReply, FastifyRequest } from 'fastify'
import { DAMAGE } from './DataFault.ts'

/** A request that is answered with a status and a reason instead of a result. Throw it anywhere in a handler. */
export class Refusal extends Error {
  readonly statusCode: number
  readonly body: Readonly<Record<string, unknown>>

  constructor(statusCode: number, body: Readonly<Record<string, unknown>>) {
    super('refused')
    this.statusCode = statusCode
    this.body = body
  }
}

/** `{detail}`: the request as a whole is refused. */
export const refusal = (statusCode: number, detail: string) => new Refusal(statusCode, { detail })

/** `{field: [message]}`: one field of the body is at fault. */
export const fieldRefusal = (field: string, message: string) => new Refusal(400, { [field]: [message] })

/** Gone, never there, or someone else's: all three look the same from outside. */
export const notFound = () => refusal(404, 'Not found.')

/** The same for whoever changes what another window has deleted. */
export const noSuch = (what: 'page' | 'space') => refusal(404, `This ${what} has been deleted.`)

/** The same for rows and captures. `moved`: what a row is now, and on which page. */
export const noLonger = (moved?: { id: string; page: string }) =>
  new Refusal(404, { detail: 'This has been deleted.', moved })

/** A new row that is sent again after it was deleted stays deleted. */
export const deletedSince = () => refusal(410, 'This was saved, and has been deleted since.')

/** Somebody else was faster than a change that says which state it was made on. */
export const conflict = () => refusal(412, 'Somebody has changed this since.')

type Fault = NonNullable<FastifyError['validation']>[number]

const KINDS: Record<string, string> = {
  string: 'a text',
  number: 'a number',
  integer: 'a whole number',
  boolean: 'true or false',
  array: 'a list',
  object: 'an object',
  null: 'null',
}

function explain({ keyword, params, message }: Fault): string {
  switch (keyword) {
    case 'required':
      return 'This field is required.'
    case 'additionalProperties':
      return 'This field is not known.'
    case 'type': {
      const kinds = String(params.type).split(',')
      return `This must be ${kinds.map((kind) => KINDS[kind] ?? kind).join(' or ')}.`
    }
    case 'maxLength':
      return `This may hold at most ${String(params.limit)} characters.`
    case 'minLength':
      return 'This may not be empty.'
    default:
      return `This ${message ?? 'is not valid'}.`
  }
}

const SHOWN = 40
const short = (text: string) => (text.length > SHOWN ? `${text.slice(0, SHOWN).trimEnd()}…` : text)

/** Names a row of a list as its owner knows it. */
function nameOf(row: unknown, place: number): string {
  const { title, name } = (row ?? {}) as Record<string, unknown>
  const known = title ?? name
  return typeof known === 'string' && known.trim() ? `“${short(known.trim())}”` : `Row ${place + 1}`
}

/** Where a fault lies inside a field. */
function placeIn(value: unknown, [first = '', ...rest]: readonly string[]): string {
  if (!Array.isArray(value) || rest.length === 0) return [first, ...rest].join('.')
  return `${nameOf(value[Number(first)], Number(first))}, ${rest.join('.').replaceAll('_', ' ')}`
}

/** The body's top-level field that is at fault, and why; a fault deeper inside names its place. */
function validationBody(fault: Fault, body: unknown): Record<string, unknown> {
  const path = fault.instancePath.split('/').slice(1)
  const own = fault.params.missingProperty ?? fault.params.additionalProperty
  if (typeof own === 'string') path.push(own)
  const [field, ...inner] = path
  if (field === undefined) return { detail: `The body is not valid. ${explain(fault)}` }
  if (inner.length === 0) return { [field]: [explain(fault)] }
  const value = (body as Record<string, unknown>)[field]
  return { [field]: [`${placeIn(value, inner)}: ${explain(fault)}`] }
}

const NO_ROOM = 'There is no room left on the disk.'
/** For whatever else keeps a disk from taking more, most often a quota that is used up. */
const NOT_WRITTEN = 'The disk takes nothing more. There may be no room left on it.'
const FAILED = 'Something went wrong on the server. Nothing was changed.'
/** Much of it may still be sound, and newer than any backup. */
const DAMAGED =
  'The file with your data is damaged. Export what you can still open, then close Nuvra and put a backup in its place.'

/** What the web framework itself refuses, in words that do not repeat anything of the request. */
const TRANSPORT: Record<number, string> = {
  400: 'The request could not be read.',
  413: 'This is too large to be saved.',
  415: 'The body must be JSON.',
}

export function answerError(error: FastifyError | Refusal, request: FastifyRequest, reply: FastifyReply) {
  if (error instanceof Refusal) return reply.code(error.statusCode).send(error.body)
  const fault = error.validation?.[0]
  if (fault) {
    const inBody = error.validationContext === 'body'
    return reply
      .code(400)
      .send(inBody ? validationBody(fault, request.body) : { detail: 'The address is not valid.' })
  }
  if (error.code === 'SQLITE_FULL') return reply.code(507).send({ detail: NO_ROOM })
  const status = error.statusCode ?? 500
  if (status < 500)
    return reply.code(status).send({ detail: TRANSPORT[status] ?? 'The request was refused.' })
  // The route's pattern, not the address, and nothing of the body: what users write and secrets stay out of logs.
  console.error(`${request.method} ${request.routeOptions.url ?? '(no route)'} failed:`, error.stack)
  if (/^SQLITE_IOERR_(WRITE|SHMSIZE)$/.test(error.code)) return reply.code(507).send({ detail: NOT_WRITTEN })
  return reply.code(500).send({ detail: DAMAGE.test(error.code) ? DAMAGED : FAILED })
}
