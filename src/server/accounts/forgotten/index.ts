import { Type } from 'typebox'
import type { App } from '../../context.ts'
import { logUnsent, TOO_MANY, type LinkMailer } from '../../mail/linkMailer.ts'
import type { Accounts } from '../accounts.ts'
import { emailFault, normalizeEmail } from '../email.ts'
import type { Limiter, Tries } from '../limits.ts'
import { sendPage, FormText } from '../pages/servePages.ts'
import { hashPassword, passwordFault, type Cost } from '../passwords.ts'
import { Attempt, readAttempt } from '../signin/readAttempt.ts'
import type { Tokens } from '../tokens.ts'
import type { Resets } from './resets.ts'
import { requestPage, changedPage, expiredPage, newPasswordLink, newPasswordPage, sentPage } from './views.ts'

interface Services {
  accounts: Accounts
  resets: Resets
  tokens: Tokens
  tries: Tries
  cost: Cost
  linkMailer: LinkMailer
  mailLimiter: Limiter
}

/** The pages for a forgotten password: one mails a link, the other opens from that link and sets a new password. */
export function forgottenPages(app: App, services: Services) {
  const { accounts, resets, tokens, tries, cost, linkMailer, mailLimiter } = services

  async function sendLink(email: string) {
    const account = accounts.byEmail(email)
    if (!account) return
    const mail = {
      accountId: account.id,
      about: 'password',
      to: email,
      subject: 'Choose a new password',
    } as const
    await linkMailer.send(mail, newPasswordLink(resets.createLink(account.id)), text)
  }

  app.get('/forgotten.html', { schema: { querystring: Attempt } }, async ({ query }, reply) =>
    sendPage(reply, requestPage({ signInQuery: readAttempt(query)?.signInQuery ?? '' })),
  )

  const requestSchema = { querystring: Attempt, body: Type.Object({ email: FormText }) }
  app.post('/forgotten.html', { schema: requestSchema }, async ({ query, body, ip }, reply) => {
    const signInQuery = readAttempt(query)?.signInQuery ?? ''
    const typed = body.email.trim()
    const email = normalizeEmail(typed)
    const fault = emailFault(email)
    if (fault)
      return sendPage(reply, requestPage({ signInQuery, email: typed, faults: { email: fault } }), 400)
    const wait = tries.take(ip) ?? (mailLimiter.take(email) > 0 ? TOO_MANY : undefined)
    if (wait) return sendPage(reply, requestPage({ signInQuery, email: typed, faults: { form: wait } }), 429)
    // Runs after the response is sent, so that its time does not reveal whether the address has an account.
    setImmediate(() => void sendLink(email).catch(logUnsent))
    return sendPage(reply, sentPage(signInQuery, typed, linkMailer.folderHint))
  })

  const Link = Type.Object({ token: Type.String({ maxLength: 100 }) })
  app.get('/password.html', { schema: { querystring: Link } }, async ({ query: { token } }, reply) => {
    const account = resets.accountOf(token)
    return account
      ? sendPage(reply, newPasswordPage(token, account.email))
      : sendPage(reply, expiredPage(), 410)
  })

  const passwordSchema = { querystring: Link, body: Type.Object({ password: FormText }) }
  app.post('/password.html', { schema: passwordSchema }, async ({ query: { token }, body, ip }, reply) => {
    const { password } = body
    const email = resets.accountOf(token)?.email
    if (email === undefined) return sendPage(reply, expiredPage(), 410)
    const fault = password ? passwordFault(password, email) : 'Choose a password.'
    if (fault) return sendPage(reply, newPasswordPage(token, email, { password: fault }), 400)
    const wait = tries.take(ip)
    if (wait) return sendPage(reply, newPasswordPage(token, email, { form: wait }), 429)

    const account = resets.confirm(token, await hashPassword(password, cost))
    if (!account) return sendPage(reply, expiredPage(), 410)
    tokens.forget(account.id)
    tries.clearAll(account.email)
    tries.remember(account.id, ip)
    return sendPage(reply, changedPage())
  })
}

const text = (link: string) => `Hello,

somebody, most likely you, has forgotten the password of your Nuvra account. Open this link to choose a new one:

${link}

The link works once, and for an hour. If you did not ask for this, do nothing: your password stays as it is.
`
