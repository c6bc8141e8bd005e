import { asset } from './assets.ts'
import { html, type Html } from './html.ts'

export const icon = (paths: Html, className = '') =>
  html`<svg class="icon ${className}" viewBox="0 0 24 24" aria-hidden="true">${paths}</svg>`
const ALERT = html`<circle cx="12" cy="12" r="10" /> <path d="M12 8v4M12 16h.01" />`
export const fault = (id: string, text: string | undefined) =>
  text && html`<p class="fault" id="${id}">${icon(ALERT)}<span>${text}</span></p>`

const BACK_HILL = 'M0 104C150 92 250 74 400 82S640 116 800 108 1050 70 1200 78'

/**
 * A clip path that hides the sun behind the back hill. `share` is how much of the window's height the hills take up.
 */
const skyAbove = (id: string, share: number) =>
  html`<clipPath id="${id}" clipPathUnits="objectBoundingBox">
    <path d="${BACK_HILL}V-9999H0Z" transform="translate(0 ${1 - share}) scale(${1 / 1200} ${share / 152})" />
  </clipPath>`

/** A complete HTML page with a card in front of the horizon. */
export function page(title: string, card: Html): string {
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

export const mark = html`<img class="mark" src="${asset('mark.svg')}" alt="" width="52" height="52" />`

/**
 * Shown by the script if the next card cannot be loaded. Every card with a form, or with a link to another card, needs
 * it.
 */
export const unreachable = html`<div role="alert">
  <div id="unreachable" hidden>${fault('', 'The server does not answer. Try again in a moment.')}</div>
</div>`
