import { fault, icon, mark, page, unreachable } from '../pages/page.ts'
import { html } from '../pages/html.ts'
import { MIN_PASSWORD } from '../passwords.ts'

export interface FormView {
  /** The address the form is sent to: this page with the attempt in it. */
  address: string
  /** A new account, or one that exists. */
  isNew: boolean
  email?: string | undefined
  faults?:
    { email?: string | undefined; password?: string | undefined; form?: string | undefined } | undefined
}

const EYE = html`<path
    d="M2.062 12.348a1 1 0 0 1 0-.696 10.75 10.75 0 0 1 19.876 0 1 1 0 0 1 0 .696 10.75 10.75 0 0 1-19.876 0"
  />
  <circle cx="12" cy="12" r="3" />`
const EYE_OFF = html`<path
    d="M10.733 5.076a10.744 10.744 0 0 1 11.205 6.575 1 1 0 0 1 0 .696 10.8 10.8 0 0 1-1.444 2.49"
  />
  <path d="M14.084 14.158a3 3 0 0 1-4.242-4.242" />
  <path d="M17.479 17.499a10.75 10.75 0 0 1-15.417-5.151 1 1 0 0 1 0-.696 10.75 10.75 0 0 1 4.446-5.143" />
  <path d="m2 2 20 20" />`
const COPY = html`<rect width="14" height="14" x="8" y="8" rx="2" />
  <path d="M4 16c-1.1 0-2-.9-2-2V4c0-1.1.9-2 2-2h10c1.1 0 2 .9 2 2" />`
const CHECK = html`<path d="M20 6 9 17l-5-5" />`

export function formPage({ address, isNew, email = '', faults = {} }: FormView): string {
  const title = isNew ? 'Create your account' : 'Sign in to Nuvra'
  return page(
    title,
    html`${mark}
      <h1>${title}</h1>
      <p class="lead">${isNew ? 'One account for all your machines.' : 'Your spaces are waiting.'}</p>
      <form method="post" action="${address}" novalidate>
        <input type="hidden" name="new" value="${isNew ? 'yes' : ''}" />
        ${faults.form && html`<div role="alert">${fault('form-fault', faults.form)}</div>`}
        <label for="email">Email</label>
        <input
          class="field"
          id="email"
          name="email"
          type="email"
          inputmode="email"
          autocomplete="username"
          autocapitalize="none"
          spellcheck="false"
          maxlength="254"
          value="${email}"
          ${faults.email && html`aria-invalid="true" aria-describedby="email-fault"`}
          ${!email && html`autofocus`}
        />
        ${fault('email-fault', faults.email)}
        <label for="password">Password</label>
        <div class="password">
          <input
            class="field"
            id="password"
            name="password"
            type="password"
            autocomplete="${isNew ? 'new-password' : 'current-password'}"
            ${
              faults.password
                ? html`aria-invalid="true" aria-describedby="password-fault"`
                : isNew && html`aria-describedby="password-hint"`
            }
            ${email && html`autofocus`}
          />
          <button class="reveal" type="button" aria-label="Show characters" aria-pressed="false">
            ${icon(EYE, 'when-off')}${icon(EYE_OFF, 'when-on')}
          </button>
        </div>
        ${fault('password-fault', faults.password)}
        ${isNew && !faults.password && html`<p class="hint" id="password-hint">At least ${MIN_PASSWORD} characters.</p>`}
        ${unreachable}
        <button class="primary" type="submit">${isNew ? 'Create account' : 'Sign in'}</button>
      </form>
      <hr />
      <p class="other">
        ${isNew ? 'Already have an account?' : 'New to Nuvra?'}
        <a id="other" href="${address}${isNew ? '' : '&new=yes'}"
          >${isNew ? 'Sign in' : 'Create an account'}</a
        >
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

/** Opened by hand, without an application that waits for it. */
export function strayPage(): string {
  return page(
    'Sign in',
    html`${mark}
      <h1>Start in Nuvra</h1>
      <p class="lead">Open Nuvra on this computer and choose “Sign in”. It brings you back here.</p>`,
  )
}
