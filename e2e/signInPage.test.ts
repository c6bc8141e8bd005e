import type { Browser, BrowserContextOptions, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { App } from '../src/server/context.ts'
import type { Mail } from '../src/server/mail/mailer.ts'
import { newAttempt, PASSWORD, signUp, testServer } from '../src/server/testing.ts'
import { launchBrowser } from './browser'
import { accessibilityFaults } from './user'

/** Tests the server's sign-in page in a browser. */

let browser: Browser
let server: App
let address: string
const openedLinks: string[] = []
/** The text of the latest email. */
let lastMail = ''

beforeAll(async () => {
  const send = ({ text }: Mail) => {
    lastMail = text
    return Promise.resolve()
  }
  const mailer = { send, forget: () => undefined }
  ;[browser, server] = await Promise.all([launchBrowser(), testServer({ mailer })])
  // The address of the attempt is resolved against the one that the server got, with a port chosen
  // by the system.
  address = new URL(newAttempt().address, await server.listen({ host: '127.0.0.1', port: 0 })).href
  await signUp(server, 'taken@example.com')
})
afterAll(async () => {
  await browser.close()
  await server.close()
})

async function open(options: BrowserContextOptions = {}) {
  const context = await browser.newContext(options)
  // The first test reads the clipboard to check the copied code, which needs this permission.
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  const page = await context.newPage()
  // Notes each attempt to open the application. It listens before the page loads, so that none is
  // missed.
  page.on('request', (request) => {
    if (request.url().startsWith('nuvra:')) openedLinks.push(request.url())
  })
  await page.goto(address)
  return page
}

const email = (page: Page) => page.getByLabel('Email')
const password = (page: Page) => page.getByLabel('Password')
const heading = (page: Page, name: string) => page.getByRole('heading', { name }).waitFor()
const focused = (page: Page) => page.evaluate(() => document.activeElement?.id)

test('a new user keeps the typed text after each mistake, and gets an account', async () => {
  const page = await open()
  // On a busy machine, the field gets the focus a moment after the page has loaded.
  await expect.poll(() => focused(page)).toBe('email')
  await page.keyboard.type('taken@example.com')
  // The typed address has to come along to the next card. The focus then skips the filled field
  // and goes to the password.
  await page.getByRole('link', { name: 'Create an account' }).click()
  await heading(page, 'Create your account')
  await expect.poll(() => focused(page)).toBe('password')
  await page.keyboard.type('short')
  await page.keyboard.press('Enter')
  await page.getByText('Use at least 8 characters.').waitFor()
  // The refused text is selected, so typing replaces it.
  await page.keyboard.type(PASSWORD)
  await page.keyboard.press('Enter')
  await page.getByText('This address has an account already.').waitFor()
  // The refused address gets the focus and the password stays, so the next typing replaces only
  // the address.
  expect([await focused(page), await password(page).inputValue()]).toEqual(['email', PASSWORD])

  // Makes sending the form fail as if the server were gone. Once the route is removed, Enter alone
  // has to be enough, which shows that the focus and the typed text have survived.
  await page.route('**/auth.html*', (route) => route.abort())
  await page.keyboard.type('new@example.com')
  await page.keyboard.press('Enter')
  await page.getByText('The server does not answer.').waitFor()
  await page.unroute('**/auth.html*')
  await page.keyboard.press('Enter')

  await heading(page, 'Welcome to Nuvra')
  const code = await page.getByLabel('Copy this code').inputValue()
  // The link has to carry the same code that is offered for copying. The list is not emptied
  // between tests, so this exact match needs this test to be the first that completes a sign-up.
  await expect.poll(() => openedLinks).toEqual([`nuvra://sign-in?state=state-1&code=${code}`])
  // The browser may ask whether to open the application, and cover the page with that.
  await page.getByRole('button', { name: 'Copy' }).dispatchEvent('click')
  await page.getByRole('button', { name: 'Copied' }).waitFor()
  await expect.poll(() => page.evaluate(() => navigator.clipboard.readText())).toBe(code)
  await page.context().close()
})

test('the page works without scripts', async () => {
  const page = await open({ javaScriptEnabled: false })
  await email(page).fill('taken@example.com')
  await password(page).fill('wrong')
  await page.getByRole('button', { name: 'Sign in' }).click()
  await page.getByText('The email address or the password is wrong.').waitFor()
  // This button can do nothing without scripts, so it must not be shown.
  await expect.poll(() => page.getByRole('button', { name: 'Show characters' }).isVisible()).toBe(false)
  // Only the password is filled in again, so the answer of the server has to contain the address
  // that was typed before.
  await password(page).fill(PASSWORD)
  await page.getByRole('button', { name: 'Sign in' }).click()
  await expect.poll(() => page.getByLabel('Copy this code').inputValue()).toMatch(/^[A-Z0-9]{8}$/)
  // Without scripts the application is not opened by the page itself, so there has to be a link to
  // follow.
  await expect
    .poll(() => page.getByRole('link', { name: 'Open Nuvra' }).getAttribute('href'))
    .toMatch(/^nuvra:/)
  await page.context().close()
})

test.each(['light', 'dark'] as const)(
  'every card is accessible in the %s colour scheme',
  async (colorScheme) => {
    const page = await open({ colorScheme })
    // Gathers what the browser reports about the content security policy on the way through the
    // cards. It has to be empty at the end.
    const blocked: string[] = []
    page.on('console', (message) => {
      if (message.text().includes('Content Security Policy')) blocked.push(message.text())
    })
    const findings = () => accessibilityFaults(page, 'body')

    expect(await findings()).toEqual([])
    await page.getByRole('link', { name: 'Forgotten your password?' }).click()
    await heading(page, 'Forgotten your password?')
    expect(await findings()).toEqual([])
    await email(page).fill('taken@example.com')
    await page.keyboard.press('Enter')
    await heading(page, 'Check your mail')
    expect(await findings()).toEqual([])
    await page.getByRole('link', { name: 'Try again' }).click()
    await page.getByRole('link', { name: 'Sign in' }).click()
    await heading(page, 'Sign in to Nuvra')

    await page.getByRole('link', { name: 'Create an account' }).click()
    await heading(page, 'Create your account')
    // Sends the form without an address, so that the card is also checked while it shows a
    // mistake.
    await page.keyboard.press('Enter')
    await page.getByText('Enter your email address.').waitFor()
    expect(await findings()).toEqual([])
    // Both colour schemes use the same server, so each needs an address of its own. The second run
    // would otherwise be told that the account exists.
    await email(page).fill(`${colorScheme}@example.com`)
    await password(page).fill(PASSWORD)
    await page.keyboard.press('Enter')
    await heading(page, 'Welcome to Nuvra')
    expect(await findings()).toEqual([])
    expect(blocked).toEqual([])
    await page.context().close()
  },
)

test('a forgotten password can be replaced by keyboard alone', async () => {
  const page = await open()
  await expect.poll(() => focused(page)).toBe('email')
  await page.keyboard.type('taken@example.com')
  // The link for a forgotten password is the third stop after the email field.
  for (let stop = 0; stop < 3; stop++) await page.keyboard.press('Tab')
  await page.keyboard.press('Enter')
  await heading(page, 'Forgotten your password?')
  await expect.poll(() => focused(page)).toBe('email')
  // An earlier test has already asked for such a mail, and its text would satisfy the poll below
  // at once.
  lastMail = ''
  // Nothing is typed here, so the address has to have come along from the first card.
  await page.keyboard.press('Enter')
  await heading(page, 'Check your mail')
  await expect.poll(() => lastMail).toContain('password.html')

  // Takes the link from the mail up to the next space, including its query, and opens it on the
  // address of the test server.
  await page.goto(new URL(/password\.html\S+/.exec(lastMail)?.[0] ?? '', address).href)
  await expect.poll(() => focused(page)).toBe('password')
  // The new password equals the old one, so the shared account can still be used with PASSWORD.
  await page.keyboard.type(PASSWORD)
  await page.keyboard.press('Enter')
  await heading(page, 'Your password has changed')
  // The focus goes to the heading of the last card, and is not lost with the form.
  await expect.poll(() => page.evaluate(() => document.activeElement?.tagName)).toBe('H1')
  await page.context().close()
})
