import { Type } from 'typebox'
import type { App } from '../context.ts'
import { logUnsent, TOO_MANY, UNSENT, type LinkMailer } from '../mail/linkMailer.ts'
import type { EmailChanges } from './emailChanges.ts'
import { confirmPage, changedPage, emailLink, expiredPage, sentPage, TAKEN } from './emailViews.ts'
import type { Limiter } from './limits.ts'
import { sendPage } from './pages/servePages.ts'

const Link = Type.Object({ token: Type.String({ maxLength: 100 }) })

interface Services {
  changes: EmailChanges
  linkMailer: LinkMailer
  mailLimiter: Limiter
}

/**
 * The page that opens from the mailed links. Mail programs may open links by themselves, so only its button has an
 * effect. With a mail server, the button behind the first link sends a second link to the new address, which may be
 * mistyped, and only the button behind that one changes the address.
 */
export function emailPage(app: App, { changes, linkMailer, mailLimiter }: Services) {
  const schema = { querystring: Link }
  const find = (token: string) => {
    const change = changes.find(token)
    return change && { ...change, token, sendsLink: linkMailer.hasMailServer && !change.isSecondLink }
  }

  app.get('/email.html', { schema }, async ({ query }, reply) => {
    const change = find(query.token)
    if (!change) return sendPage(reply, expiredPage(), 410)
    return sendPage(
      reply,
      change.sendsLink && change.hasSecondLink ? sentPage(change.email) : confirmPage(change),
    )
  })

  app.post('/email.html', { schema }, async ({ query }, reply) => {
    const change = find(query.token)
    if (!change) return sendPage(reply, expiredPage(), 410)
    const { accountId, email, sendsLink, hasSecondLink } = change
    const refuse = (status: number, problem: string) => sendPage(reply, confirmPage(change, problem), status)

    if (changes.isTaken(email)) return refuse(400, TAKEN)
    if (!sendsLink) {
      changes.confirm(accountId, email)
      return sendPage(reply, changedPage(email))
    }
    // Pressing the button twice must not send a second mail: its link would replace the one in the first.
    if (hasSecondLink) return sendPage(reply, sentPage(email))
    if (mailLimiter.take(email) > 0) return refuse(429, TOO_MANY)
    const next = changes.createSecondLink(accountId)
    const mail = {
      accountId,
      about: 'address',
      to: email,
      subject: 'Confirm your new email address',
    } as const
    try {
      await linkMailer.send(mail, emailLink(next), text)
    } catch (error) {
      logUnsent(error)
      changes.revokeSecondLink(next)
      return refuse(500, UNSENT)
    }
    return sendPage(reply, sentPage(email))
  })
}

const text = (link: string) => `Hello,

a Nuvra account is to get this email address. Open this link and press the button there to confirm it:

${link}

The link works once, and for an hour. If you did not ask for this, do nothing: the account keeps the address that it has.
`
