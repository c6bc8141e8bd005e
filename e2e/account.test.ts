import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { stopAll, startAsNewUser } from './user'

let home: string
let page: Page

beforeAll(async () => {
  ;({ page, home } = await startAsNewUser({ size: { width: 1280, height: 800 } }))
})
afterAll(stopAll)

const button = (name: string) => page.getByRole('button', { name, exact: true })

test('an account gets a new email address by mail, and its deletion signs the user out although the response is lost', async () => {
  await page.locator('[data-tour=account]').click()
  await page.getByRole('menuitem', { name: 'Settings' }).click()
  await button('Account').click()
  await button('Change').click()
  await page.getByLabel('New email address').fill('grace@example.org')
  await page.keyboard.press('Enter')
  await page.getByText('Check ada@example.org for a link').waitFor()

  const folder = join(home, '.local/share/nuvra/mail')
  const mail = readFileSync(join(folder, readdirSync(folder)[0] ?? ''), 'utf8')
  const tab = await page.context().newPage()
  await tab.goto(/http:\S+/.exec(mail)?.[0] ?? '')
  await tab.getByRole('button', { name: 'Use this address' }).click()
  await tab.getByText('You now sign in with grace@example.org').waitFor()
  await tab.close()
  await page.bringToFront()
  await page.evaluate(() => dispatchEvent(new Event('focus')))
  await page.getByText('grace@example.org', { exact: true }).waitFor()

  await page.getByPlaceholder('delete my account').fill('delete my account')
  await page.keyboard.press('Enter')
  await page.getByLabel('Enter your password').fill('correct horse battery 9')
  await page.keyboard.press('Enter')
  await button('Skip to the end').click()
  // The response is lost.
  await page.route('**/delete-account/', async (route) => {
    await route.fetch()
    await route.abort()
  })
  await button('Delete my account').click()
  const code = page.getByPlaceholder('ABCD1234')
  // The closing dialog restores the focus, and could take it away from a field that is clicked this early.
  const typed = async () => {
    await code.click()
    await page.keyboard.type('WXYZ')
    return code.inputValue()
  }
  await expect.poll(typed).toContain('WXYZ')
})
