import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Faults } from '../src/server/faults.ts'
import { endUser, newUser, write } from './user'

/** A person maps out a goal, from its name to the last step. */

const faults: Faults = {}
let page: Page

beforeAll(async () => {
  ;({ page } = await newUser({ faults }))
})

afterAll(endUser)

const button = (name: string) => page.getByRole('button', { name, exact: true })
const goal = (name = 'Play the cello') => page.getByRole('region', { name, exact: true })
const panel = () => page.getByRole('complementary', { name: 'Goal details' })
/** The names of the drawn steps, those that are done with a tick. */
const steps = () =>
  goal()
    .locator('[aria-pressed]')
    .evaluateAll((all) =>
      all.map((step) => `${step.textContent}${step.getAttribute('aria-pressed') === 'true' ? ' ✓' : ''}`),
    )
const reload = async () => {
  await page.reload()
  await goal().waitFor()
}

test('a goal and its steps are typed one after the other, however slow the server is', async () => {
  await button('Goals').first().click()
  await button('Add a new goal').click()
  faults.delay = 300
  await button('Clear and start fresh').click()
  await write(page, 'Play the cello')
  await page.keyboard.press('Enter')
  await panel().getByLabel('Add a step').focus()
  for (const title of ['Rent one', 'Find a teacher', 'Play a scale']) {
    await page.keyboard.type(title)
    await page.keyboard.press('Enter')
  }
  await expect.poll(() => steps()).toEqual(['Rent one', 'Find a teacher', 'Play a scale'])
  await button('Done').click()
  await reload()
  faults.delay = 0
  await expect.poll(() => steps()).toEqual(['Rent one', 'Find a teacher', 'Play a scale'])
})

test('a name keeps every letter while late answers come in, and one undo takes the whole of it back', async () => {
  await goal().dblclick({ position: { x: 500, y: 20 } })
  const name = panel().getByLabel('Step name').nth(1)
  await name.click()
  await page.keyboard.press('Home')
  faults.delay = 120
  await page.keyboard.type('Soon ', { delay: 60 })
  await expect.poll(() => name.inputValue()).toBe('Soon Find a teacher')
  await page.keyboard.press('Enter')
  faults.delay = 0
  await page.keyboard.press('Control+z')
  await expect.poll(steps).toEqual(['Rent one', 'Find a teacher', 'Play a scale'])
  await button('Done').click()
})

test('a step added in the drawing is named there, and the keyboard goes on from it', async () => {
  await goal().getByRole('button', { name: 'Add a step' }).press('Enter')
  await write(page, 'Play for a friend')
  await page.keyboard.press('Enter')
  await goal().locator('[aria-pressed]:focus').waitFor()
  await page.keyboard.press('Space')
  await expect.poll(steps).toEqual(['Rent one', 'Find a teacher', 'Play a scale', 'Play for a friend ✓'])
  await goal().getByText('In progress').waitFor()
  await goal().getByText('25%').first().waitFor()

  await goal().getByText('In progress').dblclick()
  await expect.poll(async () => (await steps()).filter((step) => step.endsWith('✓'))).toHaveLength(4)
  await goal().getByText('Done').dblclick()
  await expect.poll(steps).toEqual(['Rent one', 'Find a teacher', 'Play a scale', 'Play for a friend ✓'])
})

test('the road map fits its card in every frame while that becomes narrower', async () => {
  const misfits = await page.evaluate(async () => {
    const road = document.querySelector<HTMLElement>('section[aria-label] .w-max')
    const card = road?.closest<HTMLElement>('.bg-card')
    if (!road || !card) return null
    const frame = () => new Promise(requestAnimationFrame)
    // What a frame paints is what the last of its observers sees.
    let beside = NaN
    const observer = new ResizeObserver(() => (beside = card.clientWidth - road.offsetWidth))
    for (const element of [card, road]) observer.observe(element)
    await frame()
    await frame()
    const full = card.offsetWidth
    const all: number[] = []
    for (let step = 1; step <= 20; step++) {
      card.style.width = `${full - 20 * step}px`
      await frame()
      if (Math.abs(beside) > 2) all.push(beside)
    }
    observer.disconnect()
    card.style.width = ''
    return all
  })
  expect(misfits).toEqual([])
})

test('finishing a task ticks its step until that is undone, which shows without a reload', async () => {
  await button('Tasks').first().click()
  await button('New task').click()
  await button('Keep them').click()
  await write(page, 'Call the music shop')
  await page.keyboard.press('Enter')
  await button('Count this towards a goal').click()
  await button('Personal / Goals').click()
  await button('Play the cello').click()
  await button('Step of the goal, The whole goal').click()
  await button('Rent one').click()
  await button('Done').click()
  await page.getByLabel('Mark "Call the music shop" done').click()
  await button('Goals').first().click()
  await expect.poll(async () => (await steps())[0]).toBe('Rent one ✓')
  await button('Tasks').first().click()
  await page.getByLabel('Mark "Call the music shop" not done').waitFor()
  await page.keyboard.press('Control+z')
  await page.getByLabel('Mark "Call the music shop" done').waitFor()
  await button('Goals').first().click()
  await expect.poll(async () => (await steps())[0]).toBe('Rent one')
})
