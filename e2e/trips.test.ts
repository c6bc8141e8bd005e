import axe from 'axe-core'
import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { newHome, signUp, startApp, type App } from './app'
import { launchBrowser } from './browser'

const home = newHome()
let browser: Browser
let app: App
let page: Page

beforeAll(async () => {
  ;[browser, app] = await Promise.all([launchBrowser(), startApp(home.folder)])
  page = await browser.newPage({ viewport: { width: 1280, height: 800 }, reducedMotion: 'reduce' })
  await page.goto(app.address)
  await signUp(page)
  await page.getByRole('button', { name: 'Trips', exact: true }).first().click()
})

afterAll(async () => {
  await browser.close()
  await app.end()
  home.remove()
})

const field = (name: string) => page.getByRole('textbox', { name })

test('a word that is half typed into an example is there after a reload', async () => {
  await page.locator('[data-trip]').click()
  await field('Trip name').fill('Порту + Dou')
  await page.reload()
  await field('Trip name').waitFor()
  await expect.poll(() => field('Trip name').inputValue()).toBe('Порту + Dou')
})

test.each([1280, 390])('every section is accessible at %i px', async (width) => {
  await page.setViewportSize({ width, height: 800 })
  await page.evaluate(axe.source)
  for (const section of ['Plan', 'Places', 'Expenses', 'Packing', 'Notes']) {
    const tab = page.getByRole('tab', { name: section })
    await tab.click()
    await expect.poll(() => tab.getAttribute('aria-selected')).toBe('true')
    const found = await page.evaluate<{ violations: { id: string; nodes: { html: string }[] }[] }>(
      `axe.run(document.querySelector('main') ?? document)`,
    )
    expect(found.violations.map(({ id, nodes }) => `${section}, ${id}: ${nodes[0]?.html ?? ''}`)).toEqual([])
  }
})

test('Enter ends a name and answers no question; a trip opened from the end of a long one begins at its name', async () => {
  await page.setViewportSize({ width: 1280, height: 500 })
  await page.getByRole('tab', { name: 'Plan' }).click()
  await field('Trip name').fill('Porto')
  await page.keyboard.press('Enter')
  await page.getByRole('button', { name: 'Keep them' }).click()
  await page.getByRole('button', { name: 'New trip' }).click()
  await page.keyboard.type('Rome')
  await page.keyboard.press('Enter')
  await page.locator('[data-trip]', { hasText: 'Porto' }).click()
  await page.getByRole('region', { name: /^Day 4/ }).scrollIntoViewIfNeeded()
  await page.locator('[data-trip]', { hasText: 'Rome' }).click()
  await expect.poll(() => field('Trip name').inputValue()).toBe('Rome')
  await expect.poll(async () => (await field('Trip name').boundingBox())?.y).toBeGreaterThan(44)
})
