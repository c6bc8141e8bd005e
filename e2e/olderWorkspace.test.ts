/*
 * Puts a workspace straight into the browser's local storage, then creates an account and accepts
 * the offer to copy that workspace over. The storage has to be filled before the account is
 * created, and the page has to be on the app's address by then, since local storage belongs to an
 * origin.
 */
import { expect, test } from 'vitest'
import { createAccount, createHome, startApp, turnOffTips } from './app'
import { launchBrowser } from './browser'

const TYPES = 'tasks habits goals calendar notes budget bookshelf focus dashboard trips'.split(' ')

test('a workspace that an older version has stored in the browser can be copied to a new account', async () => {
  const home = await createHome()
  const [browser, app] = await Promise.all([launchBrowser(), startApp(home.folder)])
  const page = await browser.newPage()
  try {
    await page.goto(app.address)
    // This function runs inside the page and cannot see the constants of the test, so the types
    // are handed over as an argument.
    await page.evaluate((types) => {
      const pages = types.map((type) => ({
        id: type,
        typeId: type,
        name: `My ${type}`,
        locked: type === 'trips',
      }))
      localStorage.setItem('nuvra:spaces', JSON.stringify([{ id: 'home', name: 'Home', pages }]))
      localStorage.setItem('nuvra:tasks-settings:tasks', '{"fullWidth":true}')
    }, TYPES)
    await createAccount(page)

    await page.getByRole('button', { name: 'Copy it over' }).click()
    // The ten pages are one for each entry of TYPES.
    await page.getByText(/^1 space, 10 pages and \d\d+ entries copied/).waitFor()
    await page.getByRole('button', { name: 'Open Nuvra' }).click()
    await turnOffTips(page)
    await page.getByRole('button', { name: 'My trips' }).first().waitFor()
    await expect.poll(() => page.getByText('Personal').count()).toBe(0)
  } finally {
    // The home folder goes last, after the app that was started in it has stopped.
    await browser.close()
    await app.stop()
    home.remove()
  }
})
