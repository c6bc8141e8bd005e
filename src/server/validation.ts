import buildCompiler from '@fastify/ajv-compiler'
import type { FastifySchema, FastifySchemaCompiler } from 'fastify'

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

export const validatorCompiler: FastifySchemaCompiler<FastifySchema> = (route) =>
  (route.httpPart === 'body' ? compileBody : compileAddress)(route)
