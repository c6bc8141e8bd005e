/*
 * Tests the habit table in its week and month views. Cells are found through `day`, which counts
 * backwards from the last cell of a row, and their state is read from their labels with `name`.
 * Each test gets a new habits page in the shared window, so ticks and the chosen view of one test
 * don't reach the next.
 */
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { accessibilityFaults, stopAll, startAsNewUser, openNewPage } from './user'

let page: Page

beforeAll(async () => {
  ;({ page } = await startAsNewUser({ size: { width: 1100, height: 700 } }))
})
beforeEach(() => openNewPage(page, 'habits'))

afterAll(stopAll)

/** Returns a day of a habit. 0 is the newest. */
const day = (habit: string, ago = 0) =>
  page
    .locator('[data-row-id]')
    .filter({ hasText: habit })
    .locator('[data-day]')
    .nth(-1 - ago)
const name = (habit: string, ago = 0) => day(habit, ago).getAttribute('aria-label')
/**
 * Rounds to whole pixels, so that fractions don't count as movement. An element without a box
 * yields 0, 0.
 */
const positionOf = async (selector: string) => {
  const { x = 0, y = 0 } = (await page.locator(selector).first().boundingBox()) ?? {}
  return [Math.round(x), Math.round(y)]
}

async function showMonth() {
  // The button bears the name of the current view, so this works only while the week is shown, as
  // it is on a new page.
  await page.getByRole('button', { name: 'Week', exact: true }).click()
  await page.getByRole('button', { name: /^Month/ }).click()
}

test('days that are ticked just before a reload stay ticked', async () => {
  // A label with “3 of 8” gives 3. Without a match the result is `NaN`, which equals no expected
  // number, so polling goes on.
  const count = async () => Number(/(\d+) of 8/.exec((await name('Drink water')) ?? '')?.[1])
  const before = await count()
  await day('Drink water').click()
  await page.getByRole('button', { name: 'Keep them' }).click()
  await expect.poll(count).toBe(before + 1)
  // Clicks from within the page, on the cell that can be reached with Tab, without the checks and
  // waits of a Playwright click. Together with the next click it leaves changes very close to the
  // reload.
  await page.evaluate(`document.querySelector('[aria-label^="Drink water"][tabindex="0"]').click()`)
  await day('Walk before breakfast').click()
  // Deliberately follows without waiting for anything to be saved.
  await page.reload()
  await day('Drink water').waitFor()
  // Habits without an icon of their own show this one.
  await expect.poll(() => page.locator('.dt-name .lucide-circle-dashed').count()).toBe(0)
  // Two clicks on this habit: a count of 3 before must be 5 now.
  await expect.poll(count).toBe(before + 2)
  await expect.poll(() => name('Walk before breakfast')).toMatch(/done$/)
})

test('each of two quick clicks on an arrow turns a page', async () => {
  // Two pages back have to take two pages forward. If one of the clicks were lost, the button
  // would be disabled after the first step already.
  await page.getByRole('button', { name: 'Earlier days' }).dblclick({ delay: 30 })
  const later = page.getByRole('button', { name: 'Later days' })
  await later.click()
  expect(await later.isDisabled()).toBe(false)
  await later.click()
  expect(await later.isDisabled()).toBe(true)
})

test('the month view begins at today, and its header and its names stay in place while it scrolls', async () => {
  await showMonth()
  const streak = page.getByRole('columnheader', { name: 'Streak' })
  // The window is 1100 px wide, so the column after the days begins inside it only if the table is
  // scrolled to its end.
  await expect.poll(async () => (await streak.boundingBox())?.x).toBeLessThan(1100)

  // The header must hold still in both directions. The names in the rows move up and down with
  // them, so only their horizontal place is compared.
  const positions = [await positionOf('.dt-head.dt-name'), (await positionOf('.dt-row .dt-name'))[0]]
  // First left and down, then a little up again.
  for (const distance of ['-200, 120', '0, -60']) {
    await page.evaluate(`document.querySelector('.dt-scroller').scrollBy(${distance})`)
    // Measured soon after scrolling, so that a late correction would be noticed.
    await page.waitForTimeout(50)
    expect([await positionOf('.dt-head.dt-name'), (await positionOf('.dt-row .dt-name'))[0]]).toEqual(
      positions,
    )
    await page.waitForTimeout(200)
  }

  await day('Read').focus()
  // From day 0, 29 presses lead to day 29, the oldest of 30.
  for (let step = 0; step < 29; step += 1) await page.keyboard.press('ArrowLeft')
  await expect
    .poll(() => day('Read', 29).evaluate((cell) => cell === cell.ownerDocument.activeElement))
    .toBe(true)
  const names = await page.locator('.dt-head.dt-name').boundingBox()
  // The focused day must begin where the column of names ends, or it would be hidden beneath it.
  await expect
    .poll(async () => (await day('Read', 29).boundingBox())?.x)
    .toBeGreaterThanOrEqual((names?.x ?? 0) + (names?.width ?? 0))
})

test.each(['Tracker', 'Statistics'])('%s is accessible', async (view) => {
  await showMonth()
  await page.getByRole('tab', { name: view, exact: true }).click()
  expect(await accessibilityFaults(page)).toEqual([])
})
