import { emailField, passwordField } from '../pages/fields.ts'
import { html } from '../pages/html.ts'
import { fault, mark, page, unreachable } from '../pages/page.ts'

interface RequestView {
  /** The query parameters of the pending sign-in, which links pass on from page to page. Empty without one. */
  signInQuery: string
  email?: string
  faults?: { email?: string | undefined; form?: string | undefined }
}

const address = (file: string, signInQuery: string) => (signInQuery ? `${file}?${signInQuery}` : file)

export function requestPage({ signInQuery, email = '', faults = {} }: RequestView): string {
  return page(
    'Forgotten your password?',
    html`${mark}
      <h1>Forgotten your password?</h1>
      <p class="lead">A link in your mail lets you choose a new one.</p>
      <form method="post" action="${address('forgotten.html', signInQuery)}" novalidate>
        ${faults.form && html`<div role="alert">${fault('form-fault', faults.form)}</div>`}
        ${emailField(email, faults.email)}${unreachable}
        <button class="primary" type="submit">Send link</button>
      </form>
      ${
        signInQuery &&
        html`<hr />
          <p class="other">Remembered it? <a href="auth.html?${signInQuery}">Sign in</a></p>`
      }`,
  )
}

/** Looks the same whether or not the address has an account. */
export function sentPage(signInQuery: string, email: string, folderHint: string | undefined): string {
  return page(
    'Check your mail',
    html`${mark}
      <h1>Check your mail</h1>
      <p class="lead">
        If <strong>${email}</strong> has an account, a link to choose a new password is on its way there. It
        works once, and for an hour.
      </p>
      ${folderHint && html`<p class="lead">${folderHint}</p>`} ${unreachable}
      <hr />
      <p class="other">Nothing there? <a href="${address('forgotten.html', signInQuery)}">Try again</a></p>`,
  )
}

export const newPasswordLink = (token: string) => `password.html?${new URLSearchParams({ token }).toString()}`

export function newPasswordPage(
  token: string,
  email: string,
  faults: { password?: string; form?: string } = {},
) {
  return page(
    'Choose a new password',
    html`${mark}
      <h1>Choose a new password</h1>
      <p class="lead">For <strong>${email}</strong>. It signs you out on all your devices.</p>
      <form method="post" action="${newPasswordLink(token)}" novalidate>
        ${faults.form && html`<div role="alert">${fault('form-fault', faults.form)}</div>`}
        <!-- For password managers. -->
        <input type="email" value="${email}" autocomplete="username" readonly hidden />
        ${passwordField({ label: 'New password', isNew: true, problem: faults.password, autofocus: true })}
        ${unreachable}
        <button class="primary" type="submit">Change password</button>
      </form>`,
  )
}

export const changedPage = () =>
  page(
    'Your password has changed',
    html`${mark}
      <h1>Your password has changed</h1>
      <p class="lead">Go back to Nuvra and sign in with the new one. You can close this page.</p>`,
  )

export const expiredPage = () =>
  page(
    'This link has ended',
    html`${mark}
      <h1>This link has ended</h1>
      <p class="lead">It works once, and for an hour.</p>
      ${unreachable}
      <a class="primary" href="forgotten.html">Get a new one</a>`,
  )
