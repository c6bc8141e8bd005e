/*
 * Accepts a new email address from a signed-in person, and creates and mails the link with which
 * the change goes on. The checks run from the harmless to the revealing: form of the address,
 * equality with the current one, number of mails, and whether another account has it.
 */
import { Type } from 'typebox'
import type { Accounts } from '../../accounts/accounts.ts'
import { isEmail, INVALID_EMAIL, normalizeEmail } from '../../accounts/email.ts'
import type { EmailChanges } from '../../accounts/emailChanges.ts'
import { emailLink, TAKEN } from '../../accounts/emailViews.ts'
import type { Limiter } from '../../accounts/limits.ts'
import type { App } from '../../context.ts'
import { fieldRefusal, refusal } from '../../errors.ts'
import { logUnsent, TOO_MANY, UNSENT, type LinkMailer } from '../../mail/linkMailer.ts'

const Request = Type.Object({ new_email: Type.String({ maxLength: 1000 }) }, { additionalProperties: false })

interface Services {
  accounts: Accounts
  changes: EmailChanges
  linkMailer: LinkMailer
  mailLimiter: Limiter
}

/** Mails a link to the account's current address. The address does not change before that link is used. */
export function emailChangeRoute(app: App, { accounts, changes, linkMailer, mailLimiter }: Services) {
  const url = '/api/auth/email-change/request/'
  app.post(url, { schema: { body: Request } }, async ({ accountId, body }) => {
    // Normalized before anything else, so that spaces or capitals can neither hide that an address
    // is the current one nor that it is taken.
    const email = normalizeEmail(body.new_email)
    if (!isEmail(email)) throw fieldRefusal('new_email', INVALID_EMAIL)
    const current = accounts.get(accountId).email
    // Returns before the limiter is asked, so such a request does not use up a try.
    if (email === current) return { sent: false }
    // Comes first, since the next check reveals whether another account has the address.
    if (mailLimiter.take(accountId) > 0) throw refusal(429, TOO_MANY)
    if (accounts.byEmail(email)) throw fieldRefusal('new_email', TAKEN)

    const mail = {
      accountId,
      about: 'address',
      to: current,
      subject: 'Confirm your new email address',
    } as const
    try {
      await linkMailer.send(mail, emailLink(changes.createLink(accountId, email)), text)
    } catch (error) {
      logUnsent(error)
      // The try taken above is not given back, so mails that fail count towards the limit as well.
      throw refusal(500, UNSENT)
    }
    return { sent: true, detail: linkMailer.folderHint }
  })
}

/**
 * The new address is left out on purpose, as the mail must contain nothing that somebody has
 * typed; the page behind the link shows it.
 */
const text = (link: string) => `Hello,

your Nuvra account is to get another email address. Open this link to see which one, and press the button there to confirm it:

${link}

The link works once, and for an hour. If you did not ask for this, do nothing: your address stays as it is.
`
