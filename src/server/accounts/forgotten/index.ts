import { Type } from 'typebox'
import type { App } from '../../context.ts'
import { noteUnsent, TOO_MANY, type Letters } from '../../mail/letters.ts'
import type { Accounts } from '../accounts.ts'
import { emailFault, readEmail } from '../email.ts'
import type { Limiter, Tries } from '../limits.ts'
import { answerPage, Typed } from '../pages/servePages.ts'
import { hashPassword, passwordFault, type Cost } from '../passwords.ts'
import { Attempt, readAttempt } from '../signin/readAttempt.ts'
import type { Tokens } from '../tokens.ts'
import type { Resets } from './resets.ts'
import { askPage, changedPage, endedPage, newPasswordLink, newPasswordPage, sentPage } from './views.ts'

interface Services {
  accounts: Accounts
  resets: Resets
  tokens: Tokens
  tries: Tries
  cost: Cost
  letters: Letters
  asked: Limiter
}

/** The pages for a forgotten password: one mails a link, the other opens from that link and sets a new password. */
export function forgottenPages(app: App, services: Services) {
  const { accounts, resets, tokens, tries, cost, letters, asked } = services

  async function sendLink(email: string) {
    const account = accounts.byEmail(email)
    if (!account) return
    const letter = {
      accountId: account.id,
      about: 'password',
      to: email,
      subject: 'Choose a new password',
    } as const
    await letters.send(letter, newPasswordLink(resets.ask(account.id)), text)
  }

  app.get('/forgotten.html', { schema: { querystring: Attempt } }, async ({ query }, reply) =>
    answerPage(reply, askPage({ fields: readAttempt(query)?.fields ?? '' })),
  )

  const ask = { querystring: Attempt, body: Type.Object({ email: Typed }) }
  app.post('/forgotten.html', { schema: ask }, async ({ query, body, ip }, reply) => {
    const fields = readAttempt(query)?.fields ?? ''
    const typed = body.email.trim()
    const email = readEmail(typed)
    const fault = emailFault(email)
    if (fault) return answerPage(reply, askPage({ fields, email: typed, faults: { email: fault } }), 400)
    const wait = tries.take(ip) ?? (asked.take(email) > 0 ? TOO_MANY : undefined)
    if (wait) return answerPage(reply, askPage({ fields, email: typed, faults: { form: wait } }), 429)
    // Runs after the response is sent, so that its time does not reveal whether the address has an account.
    setImmediate(() => void sendLink(email).catch(noteUnsent))
    return answerPage(reply, sentPage(fields, typed, letters.place))
  })

  const Link = Type.Object({ token: Type.String({ maxLength: 100 }) })
  app.get('/password.html', { schema: { querystring: Link } }, async ({ query: { token } }, reply) => {
    const account = resets.accountOf(token)
    return account
      ? answerPage(reply, newPasswordPage(token, account.email))
      : answerPage(reply, endedPage(), 410)
  })

  const choose = { querystring: Link, body: Type.Object({ password: Typed }) }
  app.post('/password.html', { schema: choose }, async ({ query: { token }, body, ip }, reply) => {
    const { password } = body
    const email = resets.accountOf(token)?.email
    if (email === undefined) return answerPage(reply, endedPage(), 410)
    const fault = password ? passwordFault(password, email) : 'Choose a password.'
    if (fault) return answerPage(reply, newPasswordPage(token, email, { password: fault }), 400)
    const wait = tries.take(ip)
    if (wait) return answerPage(reply, newPasswordPage(token, email, { form: wait }), 429)

    const account = resets.confirm(token, await hashPassword(password, cost))
    if (!account) return answerPage(reply, endedPage(), 410)
    tokens.forget(account.id)
    tries.clearAll(account.email)
    tries.remember(account.id, ip)
    return answerPage(reply, changedPage())
  })
}

const text = (link: string) => `Hello,

somebody, most likely you, has forgotten the password of your Nuvra account. Open this link to choose a new one:

${link}

The link works once, and for an hour. If you did not ask for this, do nothing: your password stays as it is.
`
