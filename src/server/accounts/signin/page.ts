import { MIN_PASSWORD } from '../passwords.ts'
import { asset } from './assets.ts'
import { html, type Html } from './html.ts'

export interface FormView {
  /** The address the form is sent to: this page with the attempt in it. */
  address: string
  /** A new account, or one that exists. */
  isNew: boolean
  email?: string | undefined
  faults?:
    { email?: string | undefined; password?: string | undefined; form?: string | undefined } | undefined
}

const icon = (paths: Html, className = '') =>
  html`<svg class="icon ${className}" viewBox="0 0 24 24" aria-hidden="true">${paths}</svg>`
const ALERT = html`<circle cx="12" cy="12" r="10" /> <path d="M12 8v4M12 16h.01" />`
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

const fault = (id: string, text: string | undefined) =>
  text && html`<p class="fault" id="${id}">${icon(ALERT)}<span>${text}</span></p>`

const BACK_HILL = 'M0 104C150 92 250 74 400 82S640 116 800 108 1050 70 1200 78'

/** What the sun can be seen in, when the hills take a share of the window's height: it sets behind the back hill. */
const skyAbove = (id: string, share: number) =>
  html`<clipPath id="${id}" clipPathUnits="objectBoundingBox">
    <path d="${BACK_HILL}V-9999H0Z" transform="translate(0 ${1 - share}) scale(${1 / 1200} ${share / 152})" />
  </clipPath>`

function page(title: string, card: Html): string {
  return html`<!doctype html>
    <html lang="en">
      <head>
        <meta charset="utf-8" />
        <title>${title} · Nuvra</title>
        <meta name="viewport" content="width=device-width, initial-scale=1" />
        <meta name="color-scheme" content="light dark" />
        <link rel="icon" href="${asset('mark.svg')}" />
        <link rel="preload" as="font" type="font/woff2" crossorigin href="${asset('inter.woff2')}" />
        <link rel="preload" as="font" type="font/woff2" crossorigin href="${asset('hanken.woff2')}" />
        <link rel="stylesheet" href="${asset('page.css')}" />
        <script src="${asset('page.js')}" defer></script>
      </head>
      <body>
        <div class="horizon" aria-hidden="true">
          <div class="glow"></div>
          <div class="sky"><div class="sun"></div></div>
          <svg class="hills" viewBox="0 0 1200 152" preserveAspectRatio="none">
            ${skyAbove('sky', 0.48)}${skyAbove('narrow-sky', 0.3)}
            <path d="${BACK_HILL}V152H0Z" fill-opacity=".2" />
            <path d="M0 126C190 112 330 120 520 130S900 140 1200 112V152H0Z" fill-opacity=".27" />
          </svg>
        </div>
        <main class="card" id="card">${card}</main>
      </body>
    </html>`.text
}

const mark = html`<img class="mark" src="${asset('mark.svg')}" alt="" width="52" height="52" />`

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
        <div role="alert">
          <div id="unreachable" hidden>
            ${fault('', 'The server does not answer. Try again in a moment.')}
          </div>
        </div>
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
