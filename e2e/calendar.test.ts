import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { addDays, localDay, weekdayOf } from '../src/shared/days.ts'
import { stopAll, startAsNewUser, openNewPage, typeText } from './user'

let page: Page

beforeAll(async () => {
  ;({ page } = await startAsNewUser())
})

afterAll(stopAll)

const HOUR = 56
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
const columns = () => page.locator('[data-column]')
const blocks = (name: string) => columns().locator('[data-event]', { hasText: name })
const panel = () => page.getByRole('complementary', { name: 'Event details' })
const title = () => panel().getByRole('textbox', { name: 'Event title' })

/** Opens a new calendar page with these events. */
async function openWeek(...events: object[]) {
  await openNewPage(page, 'calendar', events)
  await columns().first().waitFor()
}

/** An event on Saturday of this week, from 9 to 10. */
function market() {
  const today = localDay(new Date())
  const saturday = addDays(today, 5 - ((weekdayOf(today) + 6) % 7))
  return { title: 'Market', start_at: `${saturday}T09:00`, end_at: `${saturday}T10:00` }
}

/** Returns the middle of a column at this hour. */
async function pointAt(column: number, hour: number) {
  const box = await columns().nth(column).boundingBox()
  if (!box) throw new Error('The column is not on screen')
  return { x: box.x + box.width / 2, y: box.y + hour * HOUR }
}
type Point = Awaited<ReturnType<typeof pointAt>>

async function drag(from: Point, to: Point) {
  await page.mouse.move(from.x, from.y)
  await page.mouse.down()
  await page.mouse.move((from.x + to.x) / 2, (from.y + to.y) / 2)
  await page.mouse.move(to.x, to.y)
  await page.mouse.up()
}

test('an event can be drawn into the week, named, dragged to another day and made longer', async () => {
  await openWeek({ ...market(), is_sample: true })
  await drag(await pointAt(1, 9), await pointAt(1, 10.5))
  await button('Clear and start fresh').click()
  await title().fill('Kiln check')
  await page.keyboard.press('Enter')
  await button('Done').click()
  await button('Kiln check, 9 AM').waitFor()

  await drag(await pointAt(1, 9.5), await pointAt(3, 11.5))
  await button('Kiln check, 11 AM').waitFor()
  await expect.poll(() => columns().nth(3).locator('[data-event]').innerText()).toContain('11 AM – 12:30 PM')

  await drag(await pointAt(3, 12.45), await pointAt(3, 13.5))
  await columns().nth(3).getByText('11 AM – 1:30 PM').waitFor()
  await page.reload()
  await columns().nth(3).getByText('11 AM – 1:30 PM').waitFor()
})

test.each([
  ['week', 1440, 5],
  ['week', 1280, 0],
  ['day', 1280, 0],
])(
  'in the %s view, in a window %i px wide, a double click on free space creates one event',
  async (view, width, column) => {
    await openWeek()
    // The panel that opens makes the columns narrower and, in the smaller window, also moves them down.
    await page.setViewportSize({ width, height: 900 })
    if (view === 'day') {
      await page.keyboard.press('d')
      await columns().nth(1).waitFor({ state: 'detached' })
    }
    const { x, y } = await pointAt(column, 9)
    await page.mouse.dblclick(x, y, { delay: 30 })
    await typeText(page, 'Market')
    await page.keyboard.press('Enter')
    await button('Done').click()
    await page.waitForTimeout(300)
    await expect.poll(() => columns().locator('[data-event]').count()).toBe(1)
    await button('Market, 9 AM').waitFor()
  },
)

async function tap(point: Point) {
  const input = await page.context().newCDPSession(page)
  await input.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [point] })
  await input.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  await input.detach()
}

test('after a tap on free space, typing goes into the title, which the next tap saves', async () => {
  await openWeek()
  await tap(await pointAt(1, 9))
  await typeText(page, 'Kiln')
  await tap(await pointAt(1, 11))
  await button('Kiln, 9 AM').waitFor()
  await typeText(page, 'Clay')
  await page.keyboard.press('Enter')
  await button('Clay, 11 AM').waitFor()
})

test('a tap on free space does not answer the question that it opens', async () => {
  await openWeek({ ...market(), is_sample: true })
  await tap(await pointAt(1, 9))
  const clear = await button('Clear and start fresh').boundingBox()
  if (!clear) throw new Error('The question is not on screen')
  await page.keyboard.press('Escape')
  await button('Clear and start fresh').waitFor({ state: 'detached' })
  await tap({ x: clear.x + clear.width / 2, y: clear.y + clear.height / 2 })
  await button('Keep them').click()
  await columns().getByText('Untitled event').waitFor()
  await blocks('Market').waitFor()
})

test('dragging to the edge scrolls the grid, and a change of view cancels the drag', async () => {
  await openWeek(market())
  const view = await page
    .locator('[data-column]')
    .first()
    .evaluateHandle((column) => column.closest('.overflow-auto'))
  const offset = () => view.evaluate((box) => box?.scrollTop ?? 0)
  const before = await offset()
  const start = await pointAt(5, 9.5)
  await page.mouse.move(start.x, start.y)
  await page.mouse.down()
  await page.mouse.move(start.x, 890)
  await expect.poll(offset).toBeGreaterThan(before + 100)
  await page.keyboard.press('m')
  await columns().first().waitFor({ state: 'detached' })
  await page.mouse.up()
  await button('Market, 9 AM').waitFor()
  await page.keyboard.press('w')
  await blocks('Market').waitFor()
})

test('an event can be opened, moved to another day and deleted by keyboard alone', async () => {
  await openWeek(market())
  await page.keyboard.press('m')
  await columns().first().waitFor({ state: 'detached' })
  await button('Market, 9 AM').focus()
  await page.keyboard.press('Enter')
  const day = panel().getByRole('button', { name: /^Start day/ })
  const before = await day.innerText()
  await day.focus()
  await page.keyboard.press('Enter')
  await page.locator('[data-day]:focus').waitFor()
  await page.keyboard.press('ArrowLeft')
  await page.keyboard.press('Enter')
  await expect.poll(() => day.innerText()).not.toBe(before)
  await expect
    .poll(() =>
      panel()
        .getByRole('button', { name: /^End day/ })
        .innerText(),
    )
    .toBe(await day.innerText())
  // The list of days restores the focus as it closes.
  await expect.poll(() => day.evaluate((field) => field === document.activeElement)).toBe(true)
  await page.keyboard.press('Escape')
  await panel().waitFor({ state: 'detached' })

  await page.keyboard.press('w')
  await blocks('Market').focus()
  await page.keyboard.press('Enter')
  await panel().getByRole('textbox', { name: 'Start time' }).fill('10 PM')
  // The list of times closes on blur, and must not take the next key.
  await page.keyboard.press('Tab')
  await page.keyboard.press('Escape')
  await panel().waitFor({ state: 'detached' })
  await expect.poll(isFullyVisible).toBe(true)
  await page.keyboard.press('Control+z')
  await button('Market, 9 AM').waitFor()

  await page.keyboard.press('Delete')
  await button('Delete').press('Enter')
  await blocks('Market').waitFor({ state: 'detached' })
  await page.keyboard.press('Control+z')
  await blocks('Market').waitFor()
  await expect.poll(() => columns().nth(4).locator('[data-event]').count()).toBe(1)
})

const isFullyVisible = () =>
  blocks('Market').evaluate((event) => {
    const { x, top, bottom, width } = event.getBoundingClientRect()
    const elementAt = (y: number) => document.elementFromPoint(x + width / 2, y)?.closest('[data-event]')
    return elementAt(top + 2) === event && elementAt(bottom - 2) === event
  })
async function findMarket() {
  await page.keyboard.press('Control+f')
  await page.getByRole('combobox').fill('market')
  await page.getByRole('option', { name: /^Market/ }).click()
}

test('an event that the search finds, or that is clicked at its end, is scrolled into view completely', async () => {
  await openWeek(market())
  const column = await columns().first().elementHandle()
  const scroll = (top: number) =>
    column.evaluate((element, to) => element.closest('.overflow-auto')?.scrollTo(0, to), top)
  await scroll(9999)
  await expect.poll(isFullyVisible).toBe(false)
  await findMarket()
  await expect.poll(isFullyVisible).toBe(true)
  await scroll(9.4 * HOUR)
  await expect.poll(isFullyVisible).toBe(false)
  await blocks('Market').dblclick({ position: { x: 20, y: HOUR - 12 } })
  await expect.poll(isFullyVisible).toBe(true)
})

test('a narrow week begins with today, and the search scrolls to another day', async () => {
  await openWeek(market())
  await page.setViewportSize({ width: 390, height: 844 })
  await page.keyboard.press('d')
  await page.keyboard.press('w')
  const week = await columns().nth(6).elementHandle()
  const scrollLeft = (left?: number) =>
    week.evaluate((column, to) => {
      const grid = column.closest('.overflow-auto')
      if (grid && to !== undefined) grid.scrollLeft = to
      return grid?.scrollLeft
    }, left)
  // Late in the week, the grid can't scroll far enough to begin with today.
  const past = Math.min((new Date().getDay() + 6) % 7, 3.5)
  await expect.poll(async () => Math.abs(((await scrollLeft()) ?? 0) - past * 84)).toBeLessThan(20)
  await scrollLeft(0)
  await expect.poll(isFullyVisible).toBe(false)
  await findMarket()
  const sheet = page.getByRole('dialog', { name: 'Event details' })
  await sheet.waitFor()
  await button('Close details').click()
  await sheet.waitFor({ state: 'detached' })
  await expect.poll(isFullyVisible).toBe(true)
})
