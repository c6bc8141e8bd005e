/*
 * Lets signed-in people delete their own account: it first checks the password or the phrase, then
 * has the mailer, the accounts and the tokens drop what they hold for that id. Each refusal is
 * thrown before the first removal, so a refused request deletes nothing.
 */
import { Type } from 'typebox'
import type { Accounts } from '../../accounts/accounts.ts'
import type { Tries } from '../../accounts/limits.ts'
import { isPassword, type Cost } from '../../accounts/passwords.ts'
import type { Tokens } from '../../accounts/tokens.ts'
import type { App } from '../../context.ts'
import { fieldRefusal, refusal } from '../../errors.ts'
import type { Mailer } from '../../mail/mailer.ts'

const PHRASE = 'delete my account'

/**
 * A field that is left out arrives as an empty string, so a missing password is refused like a
 * wrong one.
 */
const text = (maxLength: number) => Type.String({ maxLength, default: '' })
const choices = Type.Array(Type.String({ maxLength: 40 }), { maxItems: 40, default: [] })
const Request = Type.Object(
  {
    password: text(1000),
    confirm: text(100),
    reasons: choices,
    detail: text(1000),
    disliked: choices,
    replacement: text(100),
  },
  { additionalProperties: false },
)

interface Services {
  accounts: Accounts
  tokens: Tokens
  tries: Tries
  cost: Cost
  mailer: Mailer
}

/** Deletes an account for good. Requires its password or, if it has none, the phrase. */
export function deletionRoute(app: App, { accounts, tokens, tries, cost, mailer }: Services) {
  const url = '/api/auth/delete-account/'
  app.post(url, { schema: { body: Request } }, async ({ accountId, body, ip }, reply) => {
    // `feedback` is handed on to be kept, so the password and the phrase must be taken out of it
    // here.
    const { password, confirm, ...feedback } = body
    const { email, has_password } = accounts.get(accountId)
    if (has_password) {
      // The try is counted before the slow comparison, so requests that run at the same time
      // cannot all pass on the same count.
      const wait = tries.take(ip, email)
      if (wait) throw refusal(429, wait)
      if (!(await isPassword(password, accounts.byEmail(email)?.password, cost))) {
        throw fieldRefusal('password', 'That is not your password.')
      }
      tries.clear(ip, email)
    } else if (confirm.trim().toLowerCase() !== PHRASE) {
      throw fieldRefusal('confirm', `Type “${PHRASE}”.`)
    }
    mailer.forget(accountId)
    accounts.remove(accountId, feedback)
    tokens.forget(accountId)
    return reply.code(204).send()
  })
}
