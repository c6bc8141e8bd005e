import { Type } from 'typebox'
import type { App } from '../context.ts'
import { noteUnsent, TOO_MANY, UNSENT, type Letters } from '../mail/letters.ts'
import type { EmailChanges } from './emailChanges.ts'
import { askPage, changedPage, emailLink, endedPage, sentPage, TAKEN } from './emailViews.ts'
import type { Limiter } from './limits.ts'
import { answerPage } from './pages/servePages.ts'

const Link = Type.Object({ token: Type.String({ maxLength: 100 }) })

interface Services {
  changes: EmailChanges
  letters: Letters
  asked: Limiter
}

/**
 * The page that opens from the mailed links. Mail programs may open links by themselves, so only its button has an
 * effect. With a mail server, the button behind the first link sends a second link to the new address, which may be
 * mistyped, and only the button behind that one changes the address.
 */
export function emailPage(app: App, { changes, letters, asked }: Services) {
  const schema = { querystring: Link }
  const find = (token: string) => {
    const change = changes.find(token)
    return change && { ...change, token, sendsLink: letters.areMailed && !change.isProven }
  }

  app.get('/email.html', { schema }, async ({ query }, reply) => {
    const change = find(query.token)
    if (!change) return answerPage(reply, endedPage(), 410)
    return answerPage(reply, change.sendsLink && change.isSent ? sentPage(change.email) : askPage(change))
  })

  app.post('/email.html', { schema }, async ({ query }, reply) => {
    const change = find(query.token)
    if (!change) return answerPage(reply, endedPage(), 410)
    const { accountId, email, sendsLink, isSent } = change
    const refuse = (status: number, problem: string) => answerPage(reply, askPage(change, problem), status)

    if (changes.isTaken(email)) return refuse(400, TAKEN)
    if (!sendsLink) {
      changes.confirm(accountId, email)
      return answerPage(reply, changedPage(email))
    }
    // Pressing the button twice must not send a second mail: its link would replace the one in the first.
    if (isSent) return answerPage(reply, sentPage(email))
    if (asked.take(email) > 0) return refuse(429, TOO_MANY)
    const next = changes.askThere(accountId)
    const letter = {
      accountId,
      about: 'address',
      to: email,
      subject: 'Confirm your new email address',
    } as const
    try {
      await letters.send(letter, emailLink(next), text)
    } catch (error) {
      noteUnsent(error)
      changes.withdraw(next)
      return refuse(500, UNSENT)
    }
    return answerPage(reply, sentPage(email))
  })
}

const text = (link: string) => `Hello,

a Nuvra account is to get this email address. Open this link and press the button there to confirm it:

${link}

The link works once, and for an hour. If you did not ask for this, do nothing: the account keeps the address that it has.
`
