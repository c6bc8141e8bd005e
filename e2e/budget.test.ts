import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { endUser, newUser, write } from './user'

/** A person writes down a month's money and looks where it went. */

let page: Page

beforeAll(async () => {
  ;({ page } = await newUser())
})

afterAll(endUser)

const button = (name: string) => page.getByRole('button', { name, exact: true })
const column = (label: string) => page.locator(`[data-row-id] [data-label="${label}"]`).allInnerTexts()
const amount = () => page.getByRole('textbox', { name: 'Amount' })

test('income and expenses are typed in the ledger and in the panel, to the last cent', async () => {
  await button('Budget').first().click()
  await button('New transaction').click()
  await button('Clear and start fresh').click()
  await write(page, 'Salary')
  await amount().fill('€2,400.10')
  await page.getByText('Income', { exact: true }).click()
  await button('Done').click()

  await button('Add a new transaction').click()
  await write(page, 'Shop')
  await page.keyboard.press('Enter')
  await page.locator('[data-label="Amount"]').last().click()
  await page.keyboard.press('Control+a')
  await page.keyboard.type('0.20')
  await page.keyboard.press('Enter')
  await expect.poll(() => column('Balance after')).toEqual(['$2,400.10', '$2,399.90'])
})

test('the way to the categories is written whole below their list', async () => {
  await page.locator('[data-label="Category"]').last().click()
  const isCut = await button('Edit categories and limits in page settings').evaluate((link) =>
    [link, ...link.children].some(
      ({ clientWidth, scrollWidth }) => clientWidth > 0 && scrollWidth > clientWidth,
    ),
  )
  expect(isCut).toBe(false)
  await page.keyboard.press('Escape')
})

test('an amount that is half typed is there again after a reload', async () => {
  await page.getByText('Shop').hover()
  await button('Open Shop').click()
  await amount().fill('60.')
  await page.reload()
  await expect.poll(() => amount().inputValue()).toBe('60.')
  await amount().press('5')
  await button('Done').click()
  await expect.poll(() => column('Balance after')).toEqual(['$2,400.10', '$2,339.60'])
})

test('the chart tells the exact figures of the day under the pointer', async () => {
  await page.getByRole('tab', { name: 'Statistics' }).click()
  const chart = page.getByRole('img', { name: /^Cumulative/ })
  await chart.scrollIntoViewIfNeeded()
  const readOut = async (share: number) => {
    const { width = 0 } = (await chart.boundingBox()) ?? {}
    await chart.hover({ position: { x: width * share, y: 100 } })
    return (await page.locator('figure div[aria-hidden]').allInnerTexts()).join()
  }
  await expect.poll(() => readOut(0.99)).toMatch(/In, so far\s+\$2,400\.10\s+Out, so far\s+\$60\.50/)
  await expect.poll(() => readOut(0.005)).toContain(' 1, ')
})
