/*
 * Kills a browser while two of its pages hold changes that never reached the server, then starts
 * browser and app again on the same home folder and expects the changes to arrive. The browser
 * profile and the app's data both lie under that folder, so they carry the state from one launch
 * to the next. `browser` and `app` are reassigned halfway, so `afterAll` ends whichever pair is
 * current. Requests are cut off for single pages, which leaves the pages that are opened after the
 * restart connected.
 */
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { createHome, signUp, startApp, type App } from './app'
import { launchPersistentBrowser, type PersistentBrowser } from './browser'
import { typeText } from './user'

const home = await createHome()
let app: App
let browser: PersistentBrowser

const launch = () => launchPersistentBrowser(join(home.folder, 'browser'))
const disconnect = (page: Page) => page.route('**/api/**', (route) => route.abort())

beforeAll(async () => {
  ;[browser, app] = await Promise.all([launch(), startApp(home.folder)])
})
afterAll(async () => {
  await browser.crash()
  await app.stop()
  // Comes last because the browser profile is inside this folder.
  home.remove()
})

async function openPage(name: string): Promise<Page> {
  const page = await browser.context.newPage()
  // Tips would cover what the test clicks. After a crash, the browser may have forgotten that they are turned off.
  const tips = page.getByRole('button', { name: 'Turn off tips' })
  await page.addLocatorHandler(tips, () => tips.click())
  // The bare origin gives no access by itself. It relies on the cookie that an earlier visit to
  // `app.address` left in this context.
  await page.goto(new URL(app.address).origin)
  await page.getByRole('button', { name, exact: true }).first().click()
  return page
}

/**
 * Pages of one origin share `localStorage`, so an empty list means that no page has a change
 * waiting.
 */
const unsent = (page: Page) =>
  page.evaluate(() => Object.keys(localStorage).filter((key) => key.startsWith('nuvra:unsent-changes')))

test('what was written while the server was unreachable is there after the browser has crashed', async () => {
  const first = await browser.context.newPage()
  await first.goto(app.address)
  await signUp(first)

  const notes = await openPage('Notes')
  await notes.getByRole('heading', { name: 'Portfolio site' }).waitFor()
  await notes.evaluate('location.hash += "/n/new"')
  await notes.getByRole('textbox', { name: 'Title', exact: true }).waitFor()
  await disconnect(notes)
  await typeText(notes, 'Plans')
  await notes.locator('textarea:not(header *)').first().click()

  const tasks = await openPage('Tasks')
  await tasks.getByText('Water the plants', { exact: true }).waitFor()
  await disconnect(tasks)
  await tasks.getByText('Water the plants', { exact: true }).click()
  await tasks.getByRole('textbox', { name: 'Name' }).fill('Water the fern')
  await tasks.keyboard.press('Enter')
  await tasks.getByRole('table').getByText('Pay the power bill', { exact: true }).click({ button: 'right' })
  await tasks.getByRole('menuitem', { name: 'Open details' }).click()
  await tasks.getByRole('textbox', { name: 'Notes' }).click()
  await typeText(tasks, 'Ask Ben first')

  // Typing takes longer than changes are retried, so the user is told that they could not be saved.
  const words = Array.from({ length: 40 }, (_, index) => `word${index}`)
  await notes.bringToFront()
  for (const word of words) {
    await notes.keyboard.type(`${word} `)
    // The pauses alone add up to 40 × 300 ms = 12 s.
    await sleep(300)
  }
  await tasks.getByRole('dialog', { name: 'Your change could not be saved' }).waitFor()
  await sleep(1500)
  await browser.crash()

  // `localStorage` belongs to an origin, so the kept changes are found only if the app comes back
  // under the same one.
  await app.stop()
  ;[browser, app] = await Promise.all([launch(), startApp(home.folder)])
  // The browser may have lost the cookie that gives access.
  await (await browser.context.newPage()).goto(app.address)
  const next = await openPage('Notes')
  await next.getByRole('heading', { name: 'Plans' }).click()
  const text = () => next.locator('textarea:not(header *)').first().inputValue()
  // Each word was typed with a space after it, so the expected text ends in a space too.
  await expect.poll(text).toBe(`${words.join(' ')} `)
  const others = await openPage('Tasks')
  await others.getByText('Water the fern', { exact: true }).waitFor()
  await others.getByRole('table').getByText('Pay the power bill', { exact: true }).click({ button: 'right' })
  await others.getByRole('menuitem', { name: 'Open details' }).click()
  // The task has notes already. The typed words must follow their end directly, and nothing may
  // come after them.
  await expect
    .poll(() => others.getByRole('textbox', { name: 'Notes' }).inputValue())
    .toMatch(/letter\.Ask Ben first$/)
  // The texts above could still come from the browser's own storage. The empty list shows that
  // nothing is left waiting there.
  await expect.poll(() => unsent(others)).toEqual([])
})
