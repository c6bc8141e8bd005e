import type { FastifyReply, FastifyRequest } from 'fastify'
import { refusal } from '../errors.ts'
import type { Tokens } from './tokens.ts'

/** Runs before the body is read, so that only signed-in accounts can make the server parse one. */
export const authenticate =
  (tokens: Tokens) => (request: FastifyRequest, _reply: FastifyReply, done: (error?: Error) => void) => {
    const [scheme, token] = request.headers.authorization?.split(' ') ?? []
    const accountId = scheme === 'Bearer' && token ? tokens.accountOf(token) : undefined
    if (accountId === undefined) {
      done(refusal(401, 'Sign in to continue.'))
      return
    }
    request.accountId = accountId
    done()
  }
