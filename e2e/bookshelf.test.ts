import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { fakeCatalogue } from '../test/fakeCatalogue.ts'
import { accessibilityFaults, stopAll, startAsNewUser, openNewPage, typeText } from './user'

let catalogue: Awaited<ReturnType<typeof fakeCatalogue>>
let page: Page

beforeAll(async () => {
  catalogue = await fakeCatalogue()
  const { address } = catalogue
  const env = { NUVRA_CATALOGUE_URL: address, NUVRA_COVERS_URL: address }
  ;({ page } = await startAsNewUser({ size: { width: 1280, height: 900 }, env }))
})

afterAll(async () => {
  await stopAll()
  catalogue.end()
})

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
const panel = () => page.getByRole('complementary', { name: 'Book details' })
const kiln = () => page.locator('[data-row-id]').filter({ hasText: 'The Quiet Kiln' })

/** Adds a book with its details from the catalogue, and leaves its panel open. */
async function addKiln() {
  await openNewPage(page, 'bookshelf')
  await button('New book').click()
  await button('Keep them').click()
  await panel().getByLabel('Title').fill('the quiet kiln')
  await button('Find').click()
  await button(/Fills author, publisher, length, genre and cover$/).click()
  await panel().locator('img').waitFor()
}

test('a new book gets its details and its cover from the catalogue, and keeps them after a reload', async () => {
  await addKiln()
  await expect.poll(() => panel().getByLabel('Publisher').inputValue()).toBe('Harbour Press')
  await expect.poll(() => panel().getByLabel('Length').inputValue()).toBe('304')
  await panel().getByLabel('Title').fill('The Quiet Kiln')
  await button('Done').click()
  await kiln().locator('img').waitFor()
  await page.reload()
  await kiln().locator('img').waitFor()
})

test('logged reading moves the bookmark, and quotes are added to a note', async () => {
  const author = 'Ada Moreau, Tomas Ek'
  await openNewPage(page, 'bookshelf', [{ title: 'The Quiet Kiln', author, length: 304 }])
  await kiln().getByRole('button', { name: 'The Quiet Kiln' }).first().dblclick()
  await panel().getByRole('button', { name: 'Log', exact: true }).click()
  await page.getByLabel('How much did you read?').fill('76')
  await page.getByText('Leaves you at 76 of 304 pages · 25%').waitFor()
  await page.keyboard.press('Enter')
  await expect.poll(() => panel().getByLabel('On page').inputValue()).toBe('76')

  await button('Kept in this book only').click()
  await button('Personal / Notes').click()
  await button('Add a quote').click()
  await typeText(page, 'Clay waits.')
  await page.keyboard.press('Control+Enter')
  await button('Open the note these quotes go to').click()
  await page.getByText('— The Quiet Kiln, Ada Moreau, Tomas Ek').waitFor()
})

test.each(['Shelf', 'Table'])('%s is accessible', async (view) => {
  await addKiln()
  await page.getByRole('tab', { name: view, exact: true }).click()
  await kiln().waitFor()
  expect(await accessibilityFaults(page, 'main, [data-panel]')).toEqual([])
})
