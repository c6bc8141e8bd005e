import { MIN_PASSWORD } from '../passwords.ts'
import { html } from './html.ts'
import { fault, icon } from './page.ts'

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

export const emailField = (email: string, problem: string | undefined) =>
  html`<label for="email">Email</label>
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
      ${problem && html`aria-invalid="true" aria-describedby="email-fault"`}
      ${!email && html`autofocus`}
    />
    ${fault('email-fault', problem)}`

interface PasswordField {
  label?: string
  /** Whether the user chooses a new password instead of entering an existing one. */
  isNew: boolean
  problem: string | undefined
  autofocus: boolean
}

export const passwordField = ({ label = 'Password', isNew, problem, autofocus }: PasswordField) =>
  html`<label for="password">${label}</label>
    <div class="password">
      <input
        class="field"
        id="password"
        name="password"
        type="password"
        autocomplete="${isNew ? 'new-password' : 'current-password'}"
        ${
          problem
            ? html`aria-invalid="true" aria-describedby="password-fault"`
            : isNew && html`aria-describedby="password-hint"`
        }
        ${autofocus && html`autofocus`}
      />
      <button class="reveal" type="button" aria-label="Show characters" aria-pressed="false">
        ${icon(EYE, 'when-off')}${icon(EYE_OFF, 'when-on')}
      </button>
    </div>
    ${fault('password-fault', problem)}
    ${isNew && !problem && html`<p class="hint" id="password-hint">At least ${MIN_PASSWORD} characters.</p>`}`
