import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { App } from './app'
import { endUser, newUser, write } from './user'

/** Two windows of one browser, used in turn, and one that outlives an update. */

let app: App
let one: Page
let other: Page

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const names = (page: Page) => page.locator('[data-row-id] .dt-title').allInnerTexts()
const notes = (page: Page) => page.getByRole('complementary', { name: 'Task details' }).getByLabel('Notes')
/** Without a screen every page believes to be in front, so it has to be told. */
const comeToFront = (page: Page) => page.evaluate(() => dispatchEvent(new Event('focus')))

async function openWindow(): Promise<Page> {
  const page = await one.context().newPage()
  await page.goto(new URL(app.address).origin)
  return page
}

beforeAll(async () => {
  ;({ page: one, app } = await newUser({ size: { width: 1280, height: 800 } }))
  await button(one, 'Tasks').first().click()
  await button(one, 'Add a new task').click()
  await button(one, 'Clear and start fresh').click()
  await write(one, 'Pack')
  await one.keyboard.press('Enter')
  other = await openWindow()
  await other.locator('[data-row-id]').waitFor()
})
afterAll(endUser)

test('a window that comes to the front shows what the other one wrote, and is typed on in', async () => {
  await other.locator('[data-row-id]').hover()
  await button(other, 'Open Pack').click()
  await notes(other).click()
  await other.keyboard.type('Two pairs of ')
  await button(one, 'Add a new task').click()
  await write(one, 'Lock the door')
  await one.keyboard.press('Enter')
  await expect
    .poll(async () => {
      // The first look may come before the server has the name.
      await comeToFront(other)
      return names(other)
    })
    .toEqual(['Pack', 'Lock the door'])
  await other.keyboard.type('socks')
  await expect.poll(() => notes(other).inputValue()).toBe('Two pairs of socks')
})

test('each window keeps its place, and a new one goes on with what a closed one left half written', async () => {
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
    // The closing window may have written it, which another one reads when it comes to the front.
    await comeToFront(next)
    return notes(next).inputValue()
  }
  await expect.poll(text).toBe('Two pairs of socks')
})

test('a page whose code has gone with an update comes with the new build', async () => {
  await button(one, 'Home').first().click()
  await one.locator('[data-row-id]').first().waitFor({ state: 'detached' })
  await one.reload()
  await one.route(/TasksPage/, (route) => route.fulfill({ status: 404 }))
  await one.route(/\/$/, async (route) => {
    if (route.request().resourceType() !== 'fetch') return route.continue()
    const reply = await route.fetch()
    return route.fulfill({ response: reply, body: (await reply.text()).replace(/index-\w+/, 'index-newer') })
  })
  await Promise.all([one.waitForEvent('load'), button(one, 'Tasks').first().click()])
  // The page that has gone may still have been fetching.
  await one.unrouteAll({ behavior: 'ignoreErrors' })
  await one.locator('[data-row-id]').first().waitFor()
})
