import buildCompiler from '@fastify/ajv-compiler'
import type { FastifySchema, FastifySchemaCompiler } from 'fastify'
import type { FastifyValidationResult } from 'fastify/types/schema.js'

const pool = buildCompiler()

/**
 * The usual compiler turns null into "" and drops fields it does not know, which suits addresses. What users write
 * must arrive as they wrote it, so bodies are checked and never changed, defaults apart.
 */
const compileAddress = pool({}, { customOptions: { coerceTypes: true, removeAdditional: true } })
const compileBody = pool(
  {},
  { customOptions: { coerceTypes: false, removeAdditional: false, useDefaults: true } },
)

/** Each check is compiled at its first use. All of them at once would take a third of the server's start. */
export const validatorCompiler: FastifySchemaCompiler<FastifySchema> = (route) => {
  let compiled: ReturnType<typeof compileBody> | undefined
  const check: FastifyValidationResult = (data: unknown) => {
    compiled ??= (route.httpPart === 'body' ? compileBody : compileAddress)(route)
    const sound = compiled(data) === true
    check.errors = compiled.errors ?? null
    return sound
  }
  return check
}

/** The database reads JSON a thousand levels deep. What goes beyond could be stored, and then its list never read. */
export const isTooDeep = (value: unknown, levels = 500): boolean =>
  typeof value === 'object' &&
  value !== null &&
  (levels === 0 || Object.values(value).some((inner) => isTooDeep(inner, levels - 1)))

const MOST_PARTS = 1_000_000
const PARTS = new Set(Buffer.from('[{,'))
const [QUOTE, BACKSLASH] = Buffer.from('"\\')

/** Whether a JSON text has more values and names than anybody needs: once parsed, they take many times its room. */
export function hasTooMuch(json: string): boolean {
  if (json.length <= MOST_PARTS) return false
  let parts = 0
  let isInText = false
  for (let at = 0; at < json.length; at++) {
    const sign = json.charCodeAt(at)
    if (sign === BACKSLASH) at++
    else if (sign === QUOTE) isInText = !isInText
    else if (!isInText && PARTS.has(sign)) parts++
  }
  return parts > MOST_PARTS
}
