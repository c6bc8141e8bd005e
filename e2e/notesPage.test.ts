/*
 * Drives the wall of notes in a browser, on one page that all the tests share. Setup imports 300
 * notes from a CSV file once, and before each test the window size is reset and the wall is
 * scrolled back to its top. The tests look up notes by their number, so they depend on how the
 * imported rows are numbered and on note 7 being the only pinned one.
 */
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { stopAll, startAsNewUser } from './user'

let page: Page

beforeAll(async () => {
  ;({ page } = await startAsNewUser())
  await button('Notes').first().click()
  await button('New note').waitFor()
  // The content is quoted because it contains line breaks, which would otherwise end the row. Its
  // two headings are what the first test later sees as "2 sheets".
  const rows = Array.from(
    { length: 300 },
    (_, index) => `Note ${index},"# Eins\n\n- a\n\n# Zwei",${index === 7 ? 'yes' : ''}`,
  )
  await page.locator('input[type=file][accept*=csv]').setInputFiles({
    name: 'notes.csv',
    mimeType: 'text/csv',
    buffer: Buffer.from(`Title,Content,Pinned\n${rows.join('\n')}`),
  })
  await button('Keep them').click()
  await page.getByText('300 notes', { exact: true }).waitFor()
})

beforeEach(async () => {
  await page.setViewportSize({ width: 1440, height: 900 })
  await button('Notes').first().click()
  await button('New note').waitFor()
  await page.locator('main').evaluate((main) => (main.scrollTop = 0))
})

afterAll(stopAll)

const button = (name: string) => page.getByRole('button', { name, exact: true })
const titles = () => page.locator('[data-note] h2').allTextContents()
const focused = () => page.evaluate<string | null>(`document.activeElement.getAttribute('aria-label')`)

test('a wall of many notes renders only the visible ones', async () => {
  // Note 7 is the eighth row of the file, and comes first only because it is pinned.
  await expect.poll(async () => (await titles())[0]).toBe('Note 7')
  expect((await titles()).length).toBeLessThan(20)
  await expect.poll(() => page.locator('[data-note]').first().textContent()).toContain('2 sheets')
})

test('a note far down stays in place when the wall gets fewer columns', async () => {
  await page.locator('main').evaluate((main) => (main.scrollTop = 9000))
  const inView = page.locator('[data-note] > button').nth(8)
  // Two digits mean that cards from further down have replaced those from the top.
  await expect.poll(() => inView.getAttribute('aria-label')).toMatch(/Note \d\d/)
  // The card is pinned down by its label here, because the ninth card in the page can be another
  // note after a resize.
  const card = button((await inView.getAttribute('aria-label')) ?? '')
  const top = () => card.evaluate((note) => Math.round(note.getBoundingClientRect().top))
  await card.focus()
  const before = await top()
  for (const width of [1000, 1440]) {
    await page.setViewportSize({ width, height: 900 })
    await expect.poll(async () => Math.abs((await top()) - before)).toBeLessThan(3)
  }
})

test.each([1440, 390])('Tab moves along the wall and Enter opens a note at %i px', async (width) => {
  await page.setViewportSize({ width, height: 800 })
  await button('Note 7').focus()
  const order = []
  // Each card takes two stops, itself and its Actions button, so 24 presses pass 12 cards.
  for (let step = 0; step < 24; step += 1) {
    await page.keyboard.press('Tab')
    const name = await focused()
    if (!name?.startsWith('Actions')) order.push(name)
  }
  // Note 7 is where the focus starts, so it is left out: index 6 gives Note 6, index 7 gives Note
  // 8, and index 11 gives Note 12.
  expect(order).toEqual(Array.from({ length: 12 }, (_, index) => `Note ${index < 7 ? index : index + 1}`))
  await expect
    .poll(() => button('Note 12').evaluate((card) => card.getBoundingClientRect().top >= 0))
    .toBe(true)
  await page.keyboard.press('Enter')
  await expect.poll(() => page.getByLabel('Title', { exact: true }).inputValue()).toBe('Note 12')
})
