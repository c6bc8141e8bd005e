/*
 * Runs the app against a test server inside this process, so that the tests can slow it down
 * through `faults` and change its data behind the app's back. They check that work survives a
 * closing tab or window, a slow server and a deleted page. The order matters: the first test
 * creates the account and the pages called “My …”, and later ones open those and look for names
 * that an earlier one gave. All pages share one browser context and therefore its cookies and
 * `localStorage`.
 */
import type { Browser, BrowserContext, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { App as Server } from '../src/server/context.ts'
import type { Faults } from '../src/server/faults.ts'
import { testServer } from '../src/server/testing.ts'
import { makeAccount, newHome, startApp, turnOffTips, type App } from './app'
import { launchBrowser } from './browser'
import { write } from './user'

const home = newHome()
const faults: Faults = {}
let browser: Browser
let context: BrowserContext
let server: Server
let app: App

beforeAll(async () => {
  server = await testServer({ faults })
  // Port 0 lets the system pick a free one. The address is known only afterwards, so the app has
  // to start after the server.
  const address = await server.listen({ host: '127.0.0.1', port: 0 })
  ;[browser, app] = await Promise.all([launchBrowser(), startApp(home.folder, { NUVRA_API_URL: address })])
  context = await browser.newContext()
})
afterAll(async () => {
  await browser.close()
  await app.end()
  await server.close()
  home.remove()
})

const TYPES = 'tasks habits goals calendar notes budget bookshelf focus dashboard trips'.split(' ')

test('the workspace that an older version kept here moves to a new account', async () => {
  const page = await context.newPage()
  await page.goto(app.address)
  // The function runs in the browser and can't see this file's constants, so the types are passed
  // as an argument.
  await page.evaluate((types) => {
    const pages = types.map((type) => ({
      id: type,
      typeId: type,
      name: `My ${type}`,
      locked: type === 'trips',
    }))
    // Written before the account exists, because the offer to copy a workspace is expected once it
    // has been made.
    localStorage.setItem('nuvra:spaces', JSON.stringify([{ id: 'home', name: 'Home', pages }]))
    localStorage.setItem('nuvra:tasks-settings:tasks', '{"fullWidth":true}')
  }, TYPES)
  await makeAccount(page)

  await page.getByRole('button', { name: 'Copy it over' }).click()
  // Ten pages are the ten entries of `TYPES`. The number of entries only has to have two digits or
  // more.
  await page.getByText(/^1 space, 10 pages and \d\d+ entries copied/).waitFor()
  await page.getByRole('button', { name: 'Open Nuvra' }).click()
  await turnOffTips(page)
  await page.getByRole('button', { name: 'My trips' }).first().waitFor()
  // The copied space stands alone, without one named “Personal” beside it.
  await expect.poll(() => page.getByText('Personal').count()).toBe(0)
  await page.close()
})

async function openTasks(): Promise<Page> {
  const page = await context.newPage()
  // Access comes from the context, which got it in the first test.
  await page.goto(new URL(app.address).origin)
  await page.getByRole('button', { name: 'My tasks', exact: true }).first().click()
  await page.getByRole('button', { name: 'Add a new task' }).waitFor()
  return page
}

/**
 * Leaves the name field open, so that the caller decides whether Enter completes the change.
 */
async function rename(page: Page, from: string, to: string) {
  await page.getByText(from, { exact: true }).click()
  await page.getByRole('textbox', { name: 'Name' }).fill(to)
}

test('what is typed when the tab closes is there again, however slow the server is', async () => {
  const page = await openTasks()
  // Set once the page has loaded, so only the changes are slow.
  faults.delay = 2_000
  await rename(page, 'Water the plants', 'Water the fern')
  await page.keyboard.press('Enter')
  // Renames the task again while the first change is still waiting for its answer.
  await rename(page, 'Water the fern', 'Water the fern on the landing')
  await page.keyboard.press('Enter')
  // No Enter follows. The tab closes with this name still in its field.
  await rename(page, 'Pay the power bill', 'Pay the bill')
  // With `runBeforeUnload` the call doesn't wait until the page is gone, so the event is awaited
  // as well.
  await Promise.all([page.waitForEvent('close'), page.close({ runBeforeUnload: true })])
  faults.delay = 0

  const next = await openTasks()
  await next.getByText('Water the fern on the landing', { exact: true }).waitFor()
  await next.getByText('Pay the bill', { exact: true }).waitFor()
  const unsent = () => Object.keys(localStorage).filter((key) => key.startsWith('nuvra:unsent-changes'))
  // The names may be shown from what the browser kept. Only the empty list tells that the server
  // has them.
  await expect.poll(() => next.evaluate(unsent)).toEqual([])
})

test('a new task that is answered while the desktop’s window closes has its half typed name at the next start', async () => {
  const page = await openTasks()
  faults.delay = 1_000
  await page.getByRole('button', { name: 'New task', exact: true }).click()
  await write(page, 'Buy oat mil')
  // As the window asks, which stays until all is saved and hears nothing afterwards.
  await page.evaluate(
    () =>
      new Promise((saved) => {
        // Listens before the other event is sent, because the answer could come while that is
        // being dispatched.
        addEventListener('nuvra-saved', saved, { once: true })
        dispatchEvent(new Event('pagehide', { cancelable: true }))
      }),
  )
  // Taken as soon as the page reports that it has saved, which is all that a closed window would
  // leave behind.
  const kept = await page.evaluate(() => Object.entries(localStorage) as [string, string][])
  faults.delay = 0
  await page.close()

  const next = await context.newPage()
  await next.addInitScript((stored) => {
    // The script runs on every load. Once the tab has stored something of its own, a further load
    // must not put the old copy back.
    if (sessionStorage.length > 0) return
    // The context still holds whatever the first page wrote after the copy was taken, and that
    // must not help the new page.
    localStorage.clear()
    for (const [key, text] of stored) localStorage.setItem(key, text)
  }, kept)
  await next.goto(new URL(app.address).origin)
  const name = next.getByLabel('Task name')
  await name.waitFor()
  await expect.poll(() => name.inputValue()).toBe('Buy oat mil')
  // The row itself has it: what only the tab keeps is lost where another window is closed later.
  await next.locator('.dt-title').getByText('Buy oat mil', { exact: true }).waitFor()
})

test('words for a page that was deleted while the window was closed are given back, and gone once they are discarded', async () => {
  const page = await openTasks()
  // Catches a request of the reloaded page to borrow its authorization for the deletion below. The
  // wait must begin before the reload.
  const asked = page.waitForRequest((request) => 'authorization' in request.headers())
  await page.reload()
  const { authorization } = (await asked).headers()
  await page.getByText('Pay the bill', { exact: true }).click({ button: 'right' })
  await page.getByRole('menuitem', { name: 'Open details' }).click()
  await page.getByRole('textbox', { name: 'Notes' }).click()
  await write(page, 'Ask Ben first')
  // Takes what follows the last slash, so an address that ends in “/abc” gives “/api/pages/abc/”.
  const url = `/api/pages/${/[^/]+$/.exec(page.url())?.[0] ?? ''}/`
  // From here the words can't leave this page, so closing it has to keep them in the browser.
  await page.route('**/api/**', (route) => route.abort())
  await Promise.all([page.waitForEvent('close'), page.close({ runBeforeUnload: true })])
  // Goes straight to the server, which the blocked page doesn't hear about.
  const deletion = await server.inject({ method: 'DELETE', url, headers: { authorization } })
  expect(deletion.statusCode).toBe(204)

  const next = await context.newPage()
  await next.goto(new URL(app.address).origin)
  const question = next.getByRole('dialog', { name: 'Your change could not be saved' })
  expect(await question.getByLabel('What you typed').inputValue()).toContain('Ask Ben first')
  await question.getByRole('button', { name: 'Discard' }).click()
  // Covers both storages whole, so a copy under any key would be found.
  const kept = () => JSON.stringify([localStorage, sessionStorage])
  await expect.poll(() => next.evaluate(kept)).not.toContain('Ask Ben first')
})
