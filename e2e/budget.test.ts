import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { localDay } from '../src/shared/days.ts'
import { stopAll, startAsNewUser, openNewPage, typeText } from './user'

const date = localDay(new Date())
const SALARY = { name: 'Salary', kind: 'income', amount_minor: 240_010, date }
const SHOP = { name: 'Shop', amount_minor: 20, date }

let page: Page

beforeAll(async () => {
  ;({ page } = await startAsNewUser())
})

afterAll(stopAll)

const button = (name: string) => page.getByRole('button', { name, exact: true })
const column = (label: string) => page.locator(`[data-row-id] [data-label="${label}"]`).allInnerTexts()
const amount = () => page.getByRole('textbox', { name: 'Amount' })

test('income and expenses can be typed in the table and in the panel, exact to the cent', async () => {
  await openNewPage(page, 'budget')
  await button('New transaction').click()
  await button('Clear and start fresh').click()
  await typeText(page, 'Salary')
  await amount().fill('€2,400.10')
  await page.getByText('Income', { exact: true }).click()
  await button('Done').click()

  await button('Add a new transaction').click()
  await typeText(page, 'Shop')
  await page.keyboard.press('Enter')
  await page.locator('[data-label="Amount"]').last().click()
  await page.keyboard.press('Control+a')
  await page.keyboard.type('0.20')
  await page.keyboard.press('Enter')
  await expect.poll(() => column('Balance after')).toEqual(['$2,400.10', '$2,399.90'])
})

test('the link to the category settings is not cut off', async () => {
  await openNewPage(page, 'budget', [SHOP])
  await page.locator('[data-label="Category"]').last().click()
  const isCut = await button('Edit categories and limits in page settings').evaluate((link) =>
    [link, ...link.children].some(
      ({ clientWidth, scrollWidth }) => clientWidth > 0 && scrollWidth > clientWidth,
    ),
  )
  expect(isCut).toBe(false)
  await page.keyboard.press('Escape')
})

test('a half typed amount is still there after a reload', async () => {
  await openNewPage(page, 'budget', [SALARY, SHOP])
  await page.getByText('Shop').hover()
  await button('Open Shop').click()
  await amount().fill('60.')
  await page.reload()
  await expect.poll(() => amount().inputValue()).toBe('60.')
  await amount().press('5')
  await button('Done').click()
  await expect.poll(() => column('Balance after')).toEqual(['$2,400.10', '$2,339.60'])
})

test('the chart shows the exact figures of the day under the pointer', async () => {
  await openNewPage(page, 'budget', [SALARY, { ...SHOP, amount_minor: 6_050 }])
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
