/*
 * Walks through every tour that the Help menu offers and checks that each tip with a target is
 * placed beside that control. The expected titles and texts come from createTips, which runs in
 * the test itself, and are compared with what the browser shows. The page is opened again before
 * each test, so a tour starts from a fresh state.
 */
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { createTips } from '../src/renderer/app/tips/createTips'
import { stopAll, startAsNewUser, reopen } from './user'

let page: Page

beforeAll(async () => {
  ;({ page } = await startAsNewUser({ size: { width: 1280, height: 800 } }))
})
beforeEach(() => reopen(page))
afterAll(stopAll)

/**
 * A string has to match the whole name, a pattern only a part of it.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: typeof name === 'string' })
const openMenu = async (entry: string) => {
  await page.locator('[data-tour=account]').click()
  await page.getByRole('menuitem', { name: entry }).click()
}

/** Brings the target of a tip on screen, where it is not there by itself. */
const PREPARATIONS: Record<string, () => Promise<void>> = {
  '[data-tour=home]': () => page.getByRole('tab', { name: 'Main' }).click(),
  '[data-tour=space]': () => page.getByRole('tab', { name: 'Spaces' }).click(),
  Places: () => button(/^A long weekend/).click(),
}

test('every tip points at its control', async () => {
  const tip = page.getByRole('region', { name: 'Tip' })
  const tours = await openMenu('Help').then(() =>
    page.getByRole('dialog').locator('.grid').getByRole('button').allInnerTexts(),
  )
  await page.keyboard.press('Escape')
  // Keyed by title, because the heading of the open tip is all that tells which tour is running.
  // Each tour removes its title, so what is left at the end has no tour.
  const tips = new Map([...createTips('Ctrl', false).values()].map(({ title, points }) => [title, points]))

  for (const tour of tours) {
    await openMenu('Help')
    await page.getByRole('dialog').getByRole('button', { name: tour, exact: true }).click()
    const title = await tip.getByRole('heading').innerText()
    for (const { text, target } of tips.get(title) ?? []) {
      await tip.getByText(text).waitFor()
      if (target) {
        // Most targets need no preparation: without an entry nothing is called.
        await PREPARATIONS[target]?.()
        // A tip beside a control has a side. A tip in the corner has none.
        await expect
          .poll(() => tip.getAttribute('data-side'), { message: `${title}: ${target}` })
          .toMatch(/top|bottom/)
        expect(await page.locator('[data-name][style*=outline]').count(), 'tabs and pages pointed at').toBe(0)
      }
      // The same button moves on and, at the last tip, ends the tour, so both names are accepted.
      await tip.getByRole('button', { name: /^(Next|Done)$/ }).click()
    }
    tips.delete(title)
  }
  expect([...tips.keys()], 'tips without a tour').toEqual([])
})

test('on a phone the outline around the target of the welcome tip is completely visible', async () => {
  await openMenu('Help')
  await page.getByRole('dialog').getByRole('button', { name: 'Welcome to Nuvra' }).click()
  await page.setViewportSize({ width: 390, height: 800 })
  const room = await page.locator('[data-tour=phone-home][style*=outline]').evaluate((element) => {
    const { left, bottom } = element.getBoundingClientRect()
    // The outline is drawn outside the element, so its offset uses up part of the gap to the
    // window's edge. With 6 pixels at the left, 8 below and an offset of 3, the result is 3.
    return Math.min(left, innerHeight - bottom) - parseFloat(getComputedStyle(element).outlineOffset)
  })
  expect(room).toBeGreaterThanOrEqual(2)
  await button('Close tip').click()
  await page.setViewportSize({ width: 1280, height: 800 })
})
