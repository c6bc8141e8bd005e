import type { FastifyError, FastifyReply, FastifyRequest } from 'fastify'
import { DAMAGE } from './DataFault.ts'

/** An error that becomes the response, with this status and body. Handlers can throw it at any depth. */
export class Refusal extends Error {
  readonly statusCode: number
  readonly body: Readonly<Record<string, unknown>>

  constructor(statusCode: number, body: Readonly<Record<string, unknown>>) {
    super('refused')
    this.statusCode = statusCode
    this.body = body
  }
}

/** Refuses the request as a whole. The body is `{detail}`. */
export const refusal = (statusCode: number, detail: string) => new Refusal(statusCode, { detail })

/** Refuses one field of the request. The body is `{field: [message]}`. */
export const fieldRefusal = (field: string, message: string) => new Refusal(400, { [field]: [message] })

/** For data that was deleted, never existed or belongs to another account: the response does not reveal which. */
export const notFound = () => refusal(404, 'Not found.')

/** A 404 for a page or space that another window has probably deleted. Its message is shown to the user. */
export const noSuch = (what: 'page' | 'space') => refusal(404, `This ${what} has been deleted.`)

/** A 404 for a row or capture. If the row was moved, `moved` has its new id and page. */
export const rowNotFound = (moved?: { id: string; page: string }) =>
  new Refusal(404, { detail: 'This has been deleted.', moved })

/**
 * For a repeated request whose row was created by the first one and has been deleted since. It is not created again.
 */
export const deletedSince = () => refusal(410, 'This was saved, and has been deleted since.')

/** For a change with a precondition, if somebody else has changed the same data since. */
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

/** Returns how an error message names a row: by its title, or else by its place in the list. */
function nameOf(row: unknown, index: number): string {
  const { title, name } = (row ?? {}) as Record<string, unknown>
  const known = title ?? name
  return typeof known === 'string' && known.trim() ? `“${short(known.trim())}”` : `Row ${index + 1}`
}

/** Describes where in a field the invalid value is, for example `“Buy milk”, due date`. */
function placeIn(value: unknown, [first = '', ...rest]: readonly string[]): string {
  if (!Array.isArray(value) || rest.length === 0) return [first, ...rest].join('.')
  return `${nameOf(value[Number(first)], Number(first))}, ${rest.join('.').replaceAll('_', ' ')}`
}

/**
 * The response to an invalid body. The message belongs to a top-level field; for a value deeper inside, it begins with
 * the place of that value.
 */
function validationBody(fault: Fault, body: unknown): Record<string, unknown> {
  const path = fault.instancePath.split('/').slice(1)
  const property = fault.params.missingProperty ?? fault.params.additionalProperty
  if (typeof property === 'string') path.push(property)
  const [field, ...inner] = path
  if (field === undefined) return { detail: `The body is not valid. ${explain(fault)}` }
  if (inner.length === 0) return { [field]: [explain(fault)] }
  const value = (body as Record<string, unknown>)[field]
  return { [field]: [`${placeIn(value, inner)}: ${explain(fault)}`] }
}

const NO_ROOM = 'There is no room left on the disk.'
/** For write errors that SQLite does not report as a full disk. Most often a quota is used up. */
const NOT_WRITTEN = 'The disk takes nothing more. There may be no room left on it.'
const FAILED = 'Something went wrong on the server. Nothing was changed.'
/** Suggests an export first: the intact part of the data may be newer than any backup. */
const DAMAGED =
  'The file with your data is damaged. Export what you can still open, then close Nuvra and put a backup in its place.'

/** Messages for errors of the web framework, whose own messages may repeat parts of the request. */
const TRANSPORT: Record<number, string> = {
  400: 'The request could not be read.',
  413: 'This is too large to be saved.',
  415: 'The body must be JSON.',
}

export function sendError(error: FastifyError | Refusal, request: FastifyRequest, reply: FastifyReply) {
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
  // Logs the route's pattern instead of the address, and nothing of the body, to keep secrets and user data out of the
  // logs.
  console.error(`${request.method} ${request.routeOptions.url ?? '(no route)'} failed:`, error.stack)
  if (/^SQLITE_IOERR_(WRITE|SHMSIZE)$/.test(error.code)) return reply.code(507).send({ detail: NOT_WRITTEN })
  return reply.code(500).send({ detail: DAMAGE.test(error.code) ? DAMAGED : FAILED })
}
