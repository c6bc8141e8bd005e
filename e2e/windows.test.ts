/*
 * Checks how windows of one browser context keep up with each other when one changes, closes or
 * cannot reach the server, and how a window copes with a script that is gone. One user is signed
 * in for the whole run. Before a test, `one` gets a new Tasks page with the single row "Pack", and
 * `other` is then opened on the same origin, sharing its local storage. Tests act in one window
 * and poll the other, dispatching a focus event where a real switch of windows would refresh it.
 */
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { App } from './app'
import { stopAll, startAsNewUser, openNewPage, typeText } from './user'

/** Tests two windows of one browser, and a window that is still open after an update. */

let app: App
let one: Page
let other: Page

/**
 * A plain string would match any part of a name, so "Home" would also find "Home and garden".
 */
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const names = (page: Page) => page.locator('[data-row-id] .dt-title').allInnerTexts()
const notes = (page: Page) => page.getByRole('complementary', { name: 'Task details' }).getByLabel('Notes')
/** A headless browser treats every window as focused, so the test has to dispatch this event. */
const comeToFront = (page: Page) => page.evaluate(() => dispatchEvent(new Event('focus')))

/**
 * Loads the bare origin without a route, so Nuvra itself has to choose the page that the new
 * window shows.
 */
async function openWindow(): Promise<Page> {
  const page = await one.context().newPage()
  await page.goto(new URL(app.address).origin)
  return page
}

beforeAll(async () => {
  ;({ page: one, app } = await startAsNewUser({ size: { width: 1280, height: 800 } }))
})
// `openNewPage` ends in `reopen`, which closes the other pages of the context. `other` must
// therefore be opened after it.
beforeEach(async () => {
  await openNewPage(one, 'tasks', [{ title: 'Pack' }])
  await one.locator('[data-row-id]').waitFor()
  other = await openWindow()
  await other.locator('[data-row-id]').waitFor()
})
afterAll(stopAll)

/**
 * Needs exactly one row on the page, since `hover` throws when its locator matches several.
 */
async function writeNotes(page: Page, text: string) {
  await page.locator('[data-row-id]').hover()
  await button(page, 'Open Pack').click()
  await notes(page).click()
  await page.keyboard.type(text)
}

test('a window that comes to the front shows the changes of the other one, and typing continues in it', async () => {
  await writeNotes(other, 'Two pairs of ')
  await button(one, 'Add a new task').click()
  await typeText(one, 'Lock the door')
  await one.keyboard.press('Enter')
  await expect
    .poll(async () => {
      // At first, the server may not have the new name yet.
      await comeToFront(other)
      return names(other)
    })
    .toEqual(['Pack', 'Lock the door'])
  // No click comes before this, so the word lands in the notes only if the refresh kept the focus
  // and the caret there.
  await other.keyboard.type('socks')
  await expect.poll(() => notes(other).inputValue()).toBe('Two pairs of socks')
})

test('each window keeps its own page, and a new one shows the text that a closed one left half typed', async () => {
  await writeNotes(other, 'Two pairs of socks')
  await button(one, 'Home').first().click()
  await other.reload()
  await expect.poll(() => notes(other).inputValue()).toBe('Two pairs of socks')
  await other.close()
  await button(one, 'Notes').first().click()
  await button(one, 'Tasks').first().click()
  const next = await openWindow()
  await next.locator('[data-row-id]').first().hover()
  await button(next, 'Open Pack').click()
  const text = async () => {
    // The closing window may have saved the text. Other windows read it when they come to the front.
    await comeToFront(next)
    return notes(next).inputValue()
  }
  await expect.poll(text).toBe('Two pairs of socks')
})

test('a window shows the new name of a space at once when the window that renamed it could not send it', async () => {
  const closing = await openWindow()
  await closing.route('**/api/**', (route) => route.abort())
  await button(closing, 'Personal').first().click({ button: 'right' })
  await closing.getByRole('menuitem', { name: 'Rename' }).click()
  await closing.getByRole('textbox', { name: 'Rename Personal' }).fill('Home and garden')
  await closing.keyboard.press('Enter')
  // With `runBeforeUnload`, `close` does not wait for the page to go, hence the wait for the
  // event.
  await Promise.all([closing.waitForEvent('close'), closing.close({ runBeforeUnload: true })])
  await button(one, 'Home and garden').first().waitFor()
})

test('a page whose code has gone with an update comes with the new build', async () => {
  await button(one, 'Home').first().click()
  await one.locator('[data-row-id]').first().waitFor({ state: 'detached' })
  // Drops the Tasks code that this document has already loaded. Otherwise the 404 below would
  // never be met.
  await one.reload()
  await one.route(/TasksPage/, (route) => route.fulfill({ status: 404 }))
  // Changes what a script fetches from the root, while a navigation still gets the real HTML. The
  // replaced name makes the build look newer.
  await one.route(/\/$/, async (route) => {
    if (route.request().resourceType() !== 'fetch') return route.continue()
    const reply = await route.fetch()
    return route.fulfill({ response: reply, body: (await reply.text()).replace(/index-\w+/, 'index-newer') })
  })
  await Promise.all([one.waitForEvent('load'), button(one, 'Tasks').first().click()])
  // The previous document may still be fetching something.
  await one.unrouteAll({ behavior: 'ignoreErrors' })
  await one.locator('[data-row-id]').first().waitFor()
})
