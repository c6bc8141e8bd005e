import buildCompiler from '@fastify/ajv-compiler'
import type { FastifySchema, FastifySchemaCompiler } from 'fastify'
import type { FastifyValidationResult } from 'fastify/types/schema.js'

const pool = buildCompiler()

/**
 * The default compiler turns null into "" and drops unknown fields, which is fine for addresses. Bodies contain what
 * users have written, so they are checked but not changed, apart from defaults.
 */
const compileAddress = pool({}, { customOptions: { coerceTypes: true, removeAdditional: true } })
const compileBody = pool(
  {},
  { customOptions: { coerceTypes: false, removeAdditional: false, useDefaults: true } },
)

/**
 * Compiles each validator when it is first used. Compiling all of them would take up a third of the server's start
 * time.
 */
export const validatorCompiler: FastifySchemaCompiler<FastifySchema> = (route) => {
  let compiled: ReturnType<typeof compileBody> | undefined
  const check: FastifyValidationResult = (data: unknown) => {
    compiled ??= (route.httpPart === 'body' ? compileBody : compileAddress)(route)
    const isValid = compiled(data) === true
    check.errors = compiled.errors ?? null
    return isValid
  }
  return check
}

/** SQLite reads at most 1000 levels of JSON. A deeper value could be stored, but its list could never be read again. */
export const isTooDeep = (value: unknown, levels = 500): boolean =>
  typeof value === 'object' &&
  value !== null &&
  (levels === 0 || Object.values(value).some((inner) => isTooDeep(inner, levels - 1)))

const MAX_PARTS = 1_000_000
const PARTS = new Set(Buffer.from('[{,'))
const [QUOTE, BACKSLASH] = Buffer.from('"\\')

/**
 * Whether a JSON text has so many values that parsing it would take too much memory, many times the size of the text.
 */
export function hasTooMuch(json: string): boolean {
  if (json.length <= MAX_PARTS) return false
  let parts = 0
  let isInText = false
  for (let at = 0; at < json.length; at++) {
    const code = json.charCodeAt(at)
    if (code === BACKSLASH) at++
    else if (code === QUOTE) isInText = !isInText
    else if (!isInText && PARTS.has(code)) parts++
  }
  return parts > MAX_PARTS
}
