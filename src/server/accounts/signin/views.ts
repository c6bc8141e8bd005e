import { emailField, passwordField } from '../pages/fields.ts'
import { html } from '../pages/html.ts'
import { fault, icon, mark, page, unreachable } from '../pages/page.ts'

export interface FormView {
  /** The query parameters of the sign-in attempt, which links pass on from page to page. */
  signInQuery: string
  /** Whether the form creates an account instead of signing in. */
  isNew: boolean
  email?: string | undefined
  faults?:
    { email?: string | undefined; password?: string | undefined; form?: string | undefined } | undefined
}

const COPY = html`<rect width="14" height="14" x="8" y="8" rx="2" />
  <path d="M4 16c-1.1 0-2-.9-2-2V4c0-1.1.9-2 2-2h10c1.1 0 2 .9 2 2" />`
const CHECK = html`<path d="M20 6 9 17l-5-5" />`

export function formPage({ signInQuery, isNew, email = '', faults = {} }: FormView): string {
  const address = `auth.html?${signInQuery}`
  const title = isNew ? 'Create your account' : 'Sign in to Nuvra'
  return page(
    title,
    html`${mark}
      <h1>${title}</h1>
      <p class="lead">${isNew ? 'One account for all your machines.' : 'Your spaces are waiting.'}</p>
      <form method="post" action="${address}" novalidate>
        <input type="hidden" name="new" value="${isNew ? 'yes' : ''}" />
        ${faults.form && html`<div role="alert">${fault('form-fault', faults.form)}</div>`}
        ${emailField(email, faults.email)}
        ${passwordField({ isNew, problem: faults.password, autofocus: email !== '' })}
        ${!isNew && html`<p class="hint"><a href="forgotten.html?${signInQuery}">Forgotten your password?</a></p>`}
        ${unreachable}
        <button class="primary" type="submit">${isNew ? 'Create account' : 'Sign in'}</button>
      </form>
      <hr />
      <p class="other">
        ${isNew ? 'Already have an account?' : 'New to Nuvra?'}
        <a href="${address}${isNew ? '' : '&new=yes'}">${isNew ? 'Sign in' : 'Create an account'}</a>
      </p>`,
  )
}

export function donePage(isNew: boolean, link: string, code: string): string {
  const title = isNew ? 'Welcome to Nuvra' : 'You’re signed in'
  return page(
    title,
    html`${mark}
      <h1>${title}</h1>
      <p class="lead">Nuvra is opening now. You can close this page.</p>
      <a class="primary" id="open" href="${link}">Open Nuvra</a>
      <p class="aside">Your browser may ask whether to open Nuvra.</p>
      <hr />
      <p class="other" id="code-label">Nothing happened? Copy this code and paste it into Nuvra.</p>
      <div class="code">
        <input class="field" id="code" value="${code}" readonly aria-labelledby="code-label" />
        <button class="secondary" type="button" id="copy">
          ${icon(COPY, 'when-off')}${icon(CHECK, 'when-on')}<span aria-live="polite">Copy</span>
        </button>
      </div>`,
  )
}

/** For users who open the page by hand, without a sign-in that the application has started. */
export function startInAppPage(): string {
  return page(
    'Sign in',
    html`${mark}
      <h1>Start in Nuvra</h1>
      <p class="lead">Open Nuvra on this computer and choose “Sign in”. It brings you back here.</p>`,
  )
}
