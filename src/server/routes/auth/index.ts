/*
 * Registers the routes that start, renew and end a session, and those that read and rename the
 * signed-in account. A code and its verifier are exchanged for tokens, and the refresh token then
 * yields new access tokens until the session ends. The account routes take no id from the client
 * but rely on `accountId` being set on the request.
 */
import { Type } from 'typebox'
import { LIMITS } from '../../../shared/limits.ts'
import type { Accounts } from '../../accounts/accounts.ts'
import type { Codes } from '../../accounts/codes.ts'
import type { Limiter } from '../../accounts/limits.ts'
import type { Tokens } from '../../accounts/tokens.ts'
import type { App, ServerContext } from '../../context.ts'
import { refusal } from '../../errors.ts'

const Secret = Type.String({ maxLength: 1000 })
const Refresh = Type.Object({ refresh: Secret }, { additionalProperties: false })

interface Services {
  codes: Codes
  tokens: Tokens
  exchanges: Limiter
}

/** The routes that need no access token: their requests contain a code or a refresh token instead. */
export function sessionRoutes(app: App, { write }: ServerContext, { codes, tokens, exchanges }: Services) {
  const Exchange = Type.Object({ code: Secret, code_verifier: Secret }, { additionalProperties: false })

  app.post('/api/auth/desktop/token/', { schema: { body: Exchange } }, async ({ body, ip }) => {
    // Counted for each sender's address before the code is looked at. A successful exchange clears
    // the count, so only failed tries add up.
    if (exchanges.take(ip) > 0) throw refusal(429, 'Too many tries. Wait a few minutes.')
    const session = write(() => {
      const accountId = codes.redeem(body.code, body.code_verifier)
      // An invalid code leaves `write` as a plain `null`, and the refusal is thrown after `write`
      // has returned.
      return accountId === undefined ? null : { ...tokens.issue(accountId), account: accountId }
    })
    if (!session) throw refusal(400, 'That code is not valid.')
    exchanges.clear(ip)
    return session
  })

  app.post('/api/token/refresh/', { schema: { body: Refresh } }, async ({ body }) => {
    const access = tokens.renew(body.refresh)
    if (access === null) throw refusal(401, 'This session has ended. Sign in again.')
    return { access }
  })

  app.post('/api/auth/logout/', { schema: { body: Refresh } }, async ({ body }, reply) => {
    // A session that has already ended gets 204 too, so several windows may sign out one after the
    // other.
    write(() => tokens.revoke(body.refresh))
    return reply.code(204).send()
  })
}

export function accountRoutes(app: App, accounts: Accounts) {
  // Optional, so that one name can be changed without sending the other; the name that is left out
  // stays as it is.
  const name = Type.Optional(Type.String({ maxLength: LIMITS.person }))
  const Names = Type.Object({ first_name: name, last_name: name }, { additionalProperties: false })

  app.get('/api/auth/me/', async ({ accountId }) => accounts.get(accountId))

  app.patch('/api/auth/me/', { schema: { body: Names } }, async ({ accountId, body }) => {
    accounts.rename(accountId, body)
    return accounts.get(accountId)
  })
}
