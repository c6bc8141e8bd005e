/*
 * Checks that an error in one component leaves the rest of the window usable. Scripts are
 * rewritten on their way to the browser, so that a chosen text throws when it is evaluated while
 * `window.broken` equals it. The tests share one page and run in order, and some leave `broken`
 * set, so each of them names its own text before it opens the part that should fail.
 */
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, test } from 'vitest'
import { startAsNewUser, stopAll } from './user'

/** Each of these texts is used by one component only. */
const TEXTS = [
  'Estimated effort',
  'New space',
  'No tasks yet',
  'Open on',
  'Plan item',
  'Search',
  'Session title',
  'Toggle sidebar',
]

/** Lets a component throw an error while `window.broken` is its text. */
const makeBreakable = (page: Page) =>
  page.route('**/assets/*.js', async (route) => {
    const response = await route.fetch()
    const code = await response.text()
    // Matches a whole template literal that follows a colon or a comma. The lookbehind leaves that
    // character out of the match, so it survives the replacement.
    const breakable = new RegExp(`(?<=[:,])\`(${TEXTS.join('|')})\``, 'g')
    // `$&` is the match with its backticks, so it can stand in the code as a literal. A property
    // value `New space` becomes a condition that throws or yields the same text. The arrow
    // function is needed because `throw` is a statement and cannot stand inside an expression.
    const body = code.replace(breakable, '(window.broken === $& ? (() => { throw Error($&) })() : $&)')
    // Status and headers come from the real response, and only the body is replaced.
    await route.fulfill({ response, body })
  })

let page: Page
/**
 * Setting the text changes nothing on screen. The error comes when a component next evaluates it.
 * A reload discards the global.
 */
const breakPart = (text: string) => page.evaluate((text) => Object.assign(globalThis, { broken: text }), text)
const button = (name: string) => page.getByRole('button', { name, exact: true }).first()

beforeAll(async () => {
  ;({ page } = await startAsNewUser({ prepare: makeBreakable }))
})
afterAll(stopAll)

test('a broken page leaves the sidebar and the tabs usable, and is tried again when it is opened again', async () => {
  await breakPart('No tasks yet')
  await button('Tasks').click()
  await page.getByRole('heading', { name: '“Tasks” can’t be shown' }).waitFor()
  // The broken page stays behind in its own tab while another page is opened beside it.
  await button('New tab').click()
  await button('Habits').click()
  await page.getByText('Drink water').waitFor()
  await breakPart('')
  await page.getByRole('tab', { name: 'Tasks' }).click()
  await page.getByText('Water the plants').waitFor()
})

test('a broken sidebar comes back with its button after its message was closed', async () => {
  await breakPart('New space')
  // This click makes the sidebar render the part that holds the text, and only then does it fail.
  await page.getByRole('tab', { name: 'Spaces' }).click()
  await page.getByRole('heading', { name: 'The sidebar can’t be shown' }).waitFor()
  await button('Close message').click()
  await breakPart('')
  await page.keyboard.press('Control+b')
  await page.keyboard.press('Control+b')
  await page.getByRole('tab', { name: 'Spaces' }).waitFor()
})

test('a broken trip leaves the list of trips usable', async () => {
  const trip = page.getByRole('button', { name: /^A long weekend in Porto/ })
  await button('Trips').click()
  await breakPart('Plan item')
  await trip.click()
  await page.getByText('The details of this trip can’t be shown.').waitFor()
  await breakPart('')
  // The list has to be there still before the details are tried again.
  await trip.waitFor()
  await button('Try again').click()
  await page.getByText('Nothing planned.').first().waitFor()
})

// Each row gives the text to break, the message that takes its place, the button that removes the
// message, and the way to the component. `open` runs after the text is set, so the component fails
// the first time it appears.
test.each([
  {
    part: 'Estimated effort',
    message: 'The details of this task can’t be shown.',
    close: 'Close details',
    open: async () => {
      await button('Tasks').click()
      const row = page.locator('[data-row-id]').filter({ hasText: 'Water the plants' })
      await row.hover()
      await row.getByRole('button', { name: /^Open/ }).click()
    },
  },
  {
    part: 'Search',
    message: 'The search can’t be shown',
    close: 'Close',
    open: () => page.keyboard.press('Control+f'),
  },
  {
    part: 'Open on',
    message: 'These settings can’t be shown.',
    close: 'Close settings',
    open: async () => {
      await page.getByRole('button', { name: 'ada' }).click()
      await page.getByRole('menuitem', { name: 'Settings' }).click()
      await button('General').click()
    },
  },
  {
    part: 'Session title',
    message: 'The focus session can’t be shown',
    close: 'Back to the page',
    open: async () => {
      await button('Focus').click()
      await button('Start').click()
    },
  },
])(
  'an error in the component with the text $part leaves the page usable',
  async ({ part, message, close, open }) => {
    await breakPart(part)
    await open()
    await page.getByText(message).waitFor()
    await button(close).click()
    // Waits until the message has left the document, so that it cannot merely be covered by the
    // page.
    await page.getByText(message).waitFor({ state: 'detached' })
    await button('Tasks').click()
    await page.getByText('Water the plants').waitFor()
  },
)

test('a broken frame offers to reload the window', async () => {
  await button('Tasks').click()
  await page.getByText('Water the plants').waitFor()
  // The frame renders while the page loads, too early for `breakPart`, and a global would not
  // outlive the reload anyway. An init script runs before the page's own scripts on each load, and
  // `sessionStorage` survives a reload.
  await page.addInitScript(`globalThis.broken = sessionStorage.getItem('broken')`)
  await page.evaluate(`sessionStorage.setItem('broken', 'Toggle sidebar')`)
  await page.reload()
  await page.getByRole('heading', { name: 'Nuvra can’t be shown' }).waitFor()
  // Has to happen before the button is clicked. On the next load the init script then reads
  // `null`, which equals none of the texts.
  await page.evaluate(`sessionStorage.removeItem('broken')`)
  await button('Reload').click()
  await page.getByText('Water the plants').waitFor()
})
