/*
 * Checks that typed text outlives the window it was typed in, when the server is slow or the page
 * was deleted. The tests close the shared page, so the setup opens another one in the same browser
 * context, which keeps the login and localStorage. The server reads its delay from the shared
 * faults object.
 */
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { Faults } from '../src/server/faults.ts'
import type { App } from './app'
import { stopAll, startAsNewUser, openNewPage, restClient, typeText } from './user'

const faults: Faults = {}
let app: App
let page: Page

async function openWindow(): Promise<Page> {
  const next = await page.context().newPage()
  await next.goto(new URL(app.address).origin)
  return next
}

beforeAll(async () => {
  ;({ app, page } = await startAsNewUser({ faults }))
})
beforeEach(async () => {
  // A closed page still gives access to its context, which is how openWindow makes the next one.
  if (page.isClosed()) page = await openWindow()
  await openNewPage(page, 'tasks', [{ title: 'Water the plants' }, { title: 'Pay the power bill' }])
  await page.getByRole('button', { name: 'Add a new task' }).waitFor()
})
afterAll(stopAll)

/**
 * Leaves the field open without Enter. Callers press it themselves, or leave it out to keep the
 * text half typed.
 */
async function rename(from: string, to: string) {
  await page.getByText(from, { exact: true }).click()
  await page.getByRole('textbox', { name: 'Name' }).fill(to)
}

test('text that is typed right before the tab closes is saved, even if the server is slow', async () => {
  // Long enough that the changes are still on their way when the tab closes.
  faults.delay = 2_000
  await rename('Water the plants', 'Water the fern')
  await page.keyboard.press('Enter')
  await rename('Water the fern', 'Water the fern on the landing')
  await page.keyboard.press('Enter')
  await rename('Pay the power bill', 'Pay the bill')
  // With runBeforeUnload the page runs its unload handlers, but close() then does not wait for the
  // end, hence the wait for the event.
  await Promise.all([page.waitForEvent('close'), page.close({ runBeforeUnload: true })])
  faults.delay = 0

  const next = await openWindow()
  await next.getByText('Water the fern on the landing', { exact: true }).waitFor()
  await next.getByText('Pay the bill', { exact: true }).waitFor()
  const unsent = () => Object.keys(localStorage).filter((key) => key.startsWith('nuvra:unsent-changes'))
  // No entry may be left: the new window has to send what the closed one could not.
  await expect.poll(() => next.evaluate(unsent)).toEqual([])
})

test('a half typed name is still there at the next start when its task was created while the desktop window closed', async () => {
  faults.delay = 1_000
  await page.getByRole('button', { name: 'New task', exact: true }).click()
  await typeText(page, 'Buy oat mil')
  // The desktop window closes like this: it stays open until everything is saved, and runs no code after that.
  await page.evaluate(
    () =>
      new Promise((saved) => {
        // The listener comes first, or an event sent during the dispatch below would be missed.
        addEventListener('nuvra-saved', saved, { once: true })
        dispatchEvent(new Event('pagehide', { cancelable: true }))
      }),
  )
  // Keeps the storage as it was at the moment of saving. Whatever the page writes later does not
  // count, as the next window starts from this copy.
  const stored = await page.evaluate(() => Object.entries(localStorage) as [string, string][])
  faults.delay = 0
  await page.close()

  const next = await page.context().newPage()
  await next.addInitScript((stored) => {
    // The script runs at every load of this window. Once the session has entries, the copy is not
    // put back over newer data.
    if (sessionStorage.length > 0) return
    localStorage.clear()
    for (const [key, text] of stored) localStorage.setItem(key, text)
  }, stored)
  await next.goto(new URL(app.address).origin)
  const name = next.getByLabel('Task name')
  await name.waitFor()
  await expect.poll(() => name.inputValue()).toBe('Buy oat mil')
  // The row itself must have the name: text that only this tab stores is lost if another window closes later.
  await next.locator('.dt-title').getByText('Buy oat mil', { exact: true }).waitFor()
})

test('text for a page that was deleted in the meantime is shown to the user, and deleted once it is discarded', async () => {
  // Created while the page is still open, since the deletion is sent after it has closed.
  const send = await restClient(page)
  await page.getByText('Pay the power bill', { exact: true }).click({ button: 'right' })
  await page.getByRole('menuitem', { name: 'Open details' }).click()
  await page.getByRole('textbox', { name: 'Notes' }).click()
  await typeText(page, 'Ask Ben first')
  // The last part of the address is the id of the page: an address that ends in /abc gives
  // /api/pages/abc/.
  const url = `/api/pages/${/[^/]+$/.exec(page.url())?.[0] ?? ''}/`
  // Keeps the note from reaching the server, so that it exists only in the browser when the tab
  // closes. The route belongs to this page and does not affect the next window.
  await page.route('**/api/**', (route) => route.abort())
  await Promise.all([page.waitForEvent('close'), page.close({ runBeforeUnload: true })])
  await send('DELETE', url)

  const next = await openWindow()
  const dialog = next.getByRole('dialog', { name: 'Your change could not be saved' })
  expect(await dialog.getByLabel('What you typed').inputValue()).toContain('Ask Ben first')
  await dialog.getByRole('button', { name: 'Discard' }).click()
  // Looks through both storages, so that the discarded text is left in neither.
  const stored = () => JSON.stringify([localStorage, sessionStorage])
  await expect.poll(() => next.evaluate(stored)).not.toContain('Ask Ben first')
})
