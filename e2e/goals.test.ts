/*
 * Exercises the goals page, above all the drawing of a goal, which `steps` turns into plain names
 * that can be compared. `faults.delay` makes the server answer late, so that typing overlaps with
 * its answers. The object is shared with the server and outlives a test, so whoever sets a delay
 * returns it to 0. Most tests begin with `openGoal`, which stores one goal with three open steps
 * on a new page, so they don't depend on each other's goals.
 */
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Faults } from '../src/server/faults.ts'
import { stopAll, startAsNewUser, openNewPage, typeText } from './user'

const faults: Faults = {}
let page: Page

beforeAll(async () => {
  ;({ page } = await startAsNewUser({ faults }))
})

afterAll(stopAll)

const button = (name: string) => page.getByRole('button', { name, exact: true })
const goal = (name = 'Play the cello') => page.getByRole('region', { name, exact: true })
const panel = () => page.getByRole('complementary', { name: 'Goal details' })
/** Returns the names of the steps in the drawing. Completed ones end with a tick. */
const steps = () =>
  goal()
    .locator('[aria-pressed]')
    .evaluateAll((all) =>
      all.map((step) => `${step.textContent}${step.getAttribute('aria-pressed') === 'true' ? ' ✓' : ''}`),
    )
/**
 * Waiting for the goal keeps callers from reading the drawing before the data has arrived.
 */
const reload = async () => {
  await page.reload()
  await goal().waitFor()
}

const STEPS = ['Rent one', 'Find a teacher', 'Play a scale']

async function openGoal() {
  // A title doubles as the id of its step, so the entries of `STEPS` must differ from each other.
  const steps = STEPS.map((title) => ({ id: title, title, done: false, weight: null }))
  await openNewPage(page, 'goals', [{ title: 'Play the cello', steps }])
  await goal().waitFor()
}

test('a goal and its steps can be typed without a pause, even if the server is slow', async () => {
  await openNewPage(page, 'goals')
  await button('Add a new goal').click()
  // Set just before the goal is created, so the title and the steps are typed while earlier
  // requests are still unanswered.
  faults.delay = 300
  await button('Clear and start fresh').click()
  await typeText(page, 'Play the cello')
  await page.keyboard.press('Enter')
  await panel().getByLabel('Add a step').focus()
  for (const title of STEPS) {
    await page.keyboard.type(title)
    await page.keyboard.press('Enter')
  }
  // Compares the whole list, so a lost letter, a duplicate step or a changed order fails here.
  await expect.poll(() => steps()).toEqual(STEPS)
  await button('Done').click()
  await reload()
  faults.delay = 0
  // Read from a freshly loaded page, so the steps must have been stored and not just drawn.
  await expect.poll(() => steps()).toEqual(STEPS)
})

test("a step's name keeps every letter while late responses arrive, and one undo reverts the whole change", async () => {
  await openGoal()
  // A double click on this spot of the goal opens the panel with its details.
  await goal().dblclick({ position: { x: 500, y: 20 } })
  const name = panel().getByLabel('Step name').nth(1)
  await name.click()
  // The click put the cursor somewhere within the name, and the new word belongs in front.
  await page.keyboard.press('Home')
  // A letter is typed every 60 ms but answered after 120 ms or more, so an answer arrives when
  // about two further letters are in the field. If it replaced the text, those would be lost.
  faults.delay = 120
  await page.keyboard.type('Soon ', { delay: 60 })
  await expect.poll(() => name.inputValue()).toBe('Soon Find a teacher')
  await page.keyboard.press('Enter')
  faults.delay = 0
  // The five typed characters count as one change, so a single undo must bring the old name back.
  await page.keyboard.press('Control+z')
  await expect.poll(steps).toEqual(STEPS)
  await button('Done').click()
})

test('a step can be added, named and completed in the drawing', async () => {
  await openGoal()
  await goal().getByRole('button', { name: 'Add a step' }).press('Enter')
  await typeText(page, 'Play for a friend')
  await page.keyboard.press('Enter')
  // After Enter the new step itself has the focus. Without this wait the space could go into the
  // name field instead of completing the step.
  await goal().locator('[aria-pressed]:focus').waitFor()
  await page.keyboard.press('Space')
  await expect.poll(steps).toEqual([...STEPS, 'Play for a friend ✓'])
  await goal().getByText('In progress').waitFor()
  // One of four steps is done and none has a weight of its own, which makes 25%.
  await goal().getByText('25%').first().waitFor()

  // A double click on the state completes all four steps. The next one, on “Done”, must return to
  // the single tick from before and not clear them all.
  await goal().getByText('In progress').dblclick()
  await expect.poll(async () => (await steps()).filter((step) => step.endsWith('✓'))).toHaveLength(4)
  await goal().getByText('Done').dblclick()
  await expect.poll(steps).toEqual([...STEPS, 'Play for a friend ✓'])
})

test('the road map fits its card in every frame while the card gets narrower', async () => {
  await openGoal()
  const misfits = await page.evaluate(async () => {
    const road = document.querySelector<HTMLElement>('section[aria-label] .w-max')
    const card = road?.closest<HTMLElement>('.bg-card')
    // `null` differs from the empty list that is expected, so a drawing that isn't found fails the
    // test.
    if (!road || !card) return null
    // The promise's resolve function is itself the callback, so the wait ends when the next frame
    // begins.
    const frame = () => new Promise(requestAnimationFrame)
    // The last call of an observer in a frame sees the layout that the frame paints.
    let beside = NaN
    // Positive is a gap beside the road, negative means that it sticks out of the card.
    const observer = new ResizeObserver(() => (beside = card.clientWidth - road.offsetWidth))
    for (const element of [card, road]) observer.observe(element)
    // Lets the observer report the initial layout before the widths start to change.
    await frame()
    await frame()
    const full = card.offsetWidth
    const all: number[] = []
    // Twenty steps of 20 px make the card 400 px narrower in the end.
    for (let step = 1; step <= 20; step++) {
      card.style.width = `${full - 20 * step}px`
      // When this wait ends, the frame with the new width has been laid out and the observer has
      // stored its difference.
      await frame()
      // Differences of up to 2 px are accepted.
      if (Math.abs(beside) > 2) all.push(beside)
    }
    observer.disconnect()
    card.style.width = ''
    return all
  })
  expect(misfits).toEqual([])
})

test('a finished task completes its step, and undo reverts that, both without a reload', async () => {
  await openGoal()
  await button('Tasks').first().click()
  await button('New task').click()
  await button('Keep them').click()
  await typeText(page, 'Call the music shop')
  await page.keyboard.press('Enter')
  await button('Count this towards a goal').click()
  await button('Personal / Goals').click()
  await button('Play the cello').click()
  await button('Step of the goal, The whole goal').click()
  await button('Rent one').click()
  await button('Done').click()
  await page.getByLabel('Mark "Call the music shop" done').click()
  await button('Goals').first().click()
  // “Rent one” is the first step, so only index 0 matters. The page is switched by a click, which
  // keeps whatever state the window holds.
  await expect.poll(async () => (await steps())[0]).toBe('Rent one ✓')
  await button('Tasks').first().click()
  // The tasks must be on screen again before the undo is pressed.
  await page.getByLabel('Mark "Call the music shop" not done').waitFor()
  await page.keyboard.press('Control+z')
  await page.getByLabel('Mark "Call the music shop" done').waitFor()
  await button('Goals').first().click()
  // Without its tick the name stands alone, so the undo has reached the goal as well as the task.
  await expect.poll(async () => (await steps())[0]).toBe('Rent one')
})
