import { html } from './pages/html.ts'
import { fault, mark, page, unreachable } from './pages/page.ts'

/** The address of the page, relative to the server's. */
export const emailLink = (token: string) => `email.html?${new URLSearchParams({ token }).toString()}`

export const TAKEN = 'Another account has this address already.'

interface ConfirmView {
  token: string
  email: string
  /** Whether the button first sends another link, to the new address. */
  sendsLink: boolean
}

export const confirmPage = ({ token, email, sendsLink }: ConfirmView, problem?: string) =>
  page(
    'Confirm your new address',
    html`${mark}
      <h1>Confirm your new address</h1>
      <p class="lead">
        ${
          sendsLink
            ? html`One more link goes to <strong>${email}</strong>. Once you have used it, you sign in to
                Nuvra with that address.`
            : html`From now on you sign in to Nuvra with <strong>${email}</strong>.`
        }
      </p>
      <form method="post" action="${emailLink(token)}">
        ${problem && html`<div role="alert">${fault('form-fault', problem)}</div>`}${unreachable}
        <button class="primary" type="submit">${sendsLink ? 'Send link' : 'Use this address'}</button>
      </form>`,
  )

export const sentPage = (email: string) =>
  page(
    'Check your mail',
    html`${mark}
      <h1>Check your mail</h1>
      <p class="lead">
        A link to confirm your new address is on its way to <strong>${email}</strong>. It works once, and for
        an hour.
      </p>
      <hr />
      <p class="other">Nothing there? You can ask for a new one in Nuvra’s settings, under “Account”.</p>`,
  )

export const changedPage = (email: string) =>
  page(
    'Your address has changed',
    html`${mark}
      <h1>Your address has changed</h1>
      <p class="lead">You now sign in with <strong>${email}</strong>. You can close this page.</p>`,
  )

export const expiredPage = () =>
  page(
    'This link has ended',
    html`${mark}
      <h1>This link has ended</h1>
      <p class="lead">
        It works once, and for an hour. You can ask for a new one in Nuvra’s settings, under “Account”.
      </p>`,
  )
