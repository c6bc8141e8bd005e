import { Type } from 'typebox'
import type { Accounts } from '../../accounts/accounts.ts'
import { isEmail, readEmail } from '../../accounts/email.ts'
import type { EmailChanges } from '../../accounts/emailChanges.ts'
import { emailLink, TAKEN } from '../../accounts/emailPage.ts'
import type { Limiter } from '../../accounts/limits.ts'
import type { App } from '../../context.ts'
import { fieldRefusal, refusal } from '../../errors.ts'
import type { Mailer } from '../../mail/mailer.ts'

const Request = Type.Object({ new_email: Type.String({ maxLength: 1000 }) }, { additionalProperties: false })

interface Services {
  accounts: Accounts
  changes: EmailChanges
  mailer: Mailer
  asked: Limiter
  /** Of this server, for whoever reads the mail. */
  address: () => string
}

/** Mails a link to the account's present address; until that is followed nothing changes. */
export function emailChangeRoute(app: App, { accounts, changes, mailer, asked, address }: Services) {
  const url = '/api/auth/email-change/request/'
  app.post(url, { schema: { body: Request } }, async ({ accountId, body }, reply) => {
    const email = readEmail(body.new_email)
    if (!isEmail(email)) throw fieldRefusal('new_email', 'This is not an email address.')
    // Before anything is told about other accounts.
    if (asked.take(accountId) > 0) throw refusal(429, 'Too many tries. Try again in an hour.')
    if (accounts.byEmail(email)) throw fieldRefusal('new_email', TAKEN)

    const present = accounts.get(accountId).email
    const link = new URL(emailLink(changes.ask(accountId, email)), `${address()}/`).href
    try {
      await mailer.send({
        accountId,
        to: present,
        subject: 'Confirm your new email address',
        text: letter(present, email, link),
      })
    } catch (error) {
      console.error('A mail could not be sent:', error instanceof Error ? error.message : error)
      throw refusal(500, 'The mail could not be sent. Try again later.')
    }
    return reply.code(204).send()
  })
}

const letter = (present: string, email: string, link: string) => `Hello,

your Nuvra account is to move from ${present} to ${email}. Open this link and press the button there to confirm it:

${link}

The link works once, and for an hour. If you did not ask for this, do nothing: your address stays as it is.
`
