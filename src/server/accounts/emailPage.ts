import { Type } from 'typebox'
import type { App } from '../context.ts'
import type { EmailChanges } from './emailChanges.ts'
import { fault, mark, page, unreachable } from './pages/page.ts'
import { html } from './pages/html.ts'
import { answerPage } from './pages/servePages.ts'

const Link = Type.Object({ token: Type.String({ maxLength: 100 }) })

/** The page's address within the server. */
export const emailLink = (token: string) => `email.html?${new URLSearchParams({ token }).toString()}`

/** What the mailed link opens. Mail programs follow links by themselves, so only its button changes anything. */
export function emailPage(app: App, changes: EmailChanges) {
  const schema = { querystring: Link }

  app.get('/email.html', { schema }, async ({ query: { token } }, reply) => {
    const email = changes.addressOf(token)
    return email === undefined
      ? answerPage(reply, endedPage(), 410)
      : answerPage(reply, askPage(token, email))
  })

  app.post('/email.html', { schema }, async ({ query: { token } }, reply) => {
    const email = changes.addressOf(token) ?? ''
    const result = changes.confirm(token)
    if (result === 'expired') return answerPage(reply, endedPage(), 410)
    if (result === 'taken') return answerPage(reply, askPage(token, email, TAKEN), 400)
    return answerPage(reply, changedPage(email))
  })
}

export const TAKEN = 'Another account has this address already.'

const askPage = (token: string, email: string, problem?: string) =>
  page(
    'Confirm your new address',
    html`${mark}
      <h1>Confirm your new address</h1>
      <p class="lead">From now on you sign in to Nuvra with <strong>${email}</strong>.</p>
      <form method="post" action="${emailLink(token)}">
        ${problem && html`<div role="alert">${fault('form-fault', problem)}</div>`}${unreachable}
        <button class="primary" type="submit">Use this address</button>
      </form>`,
  )

const changedPage = (email: string) =>
  page(
    'Your address has changed',
    html`${mark}
      <h1>Your address has changed</h1>
      <p class="lead">You now sign in with <strong>${email}</strong>. You can close this page.</p>`,
  )

const endedPage = () =>
  page(
    'This link has ended',
    html`${mark}
      <h1>This link has ended</h1>
      <p class="lead">
        It works once, and for an hour. You can ask for a new one in Nuvra’s settings, under “Account”.
      </p>`,
  )
