/*
 * Drives focus sessions with a controlled clock, so that minutes and hours pass at once. The
 * server reads `faults`, which a test changes in place to have chosen requests refused. Page,
 * account and `faults` are shared, so each test gets a new focus page and the morning hour, and a
 * test that refuses requests or pauses the clock has to undo that before it ends.
 */
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { Faults } from '../src/server/faults.ts'
import { stopAll, startAsNewUser, openNewPage, typeText } from './user'

const faults: Faults = {}
let page: Page

beforeAll(async () => {
  ;({ page } = await startAsNewUser({
    size: { width: 1280, height: 800 },
    faults,
    // Puts the page's dates and timers under the control that the `page.clock` calls below rely
    // on.
    prepare: (page) => page.clock.install(),
  }))
})
beforeEach(async () => {
  // Early enough that the day does not end during a test.
  await page.clock.setSystemTime(new Date().setHours(9, 0))
  await openNewPage(page, 'focus')
})

afterAll(stopAll)

const button = (name: string) => page.getByRole('button', { name, exact: true })
const session = () => page.getByRole('dialog', { name: 'Focus session' })
const pill = () => page.getByTitle('Click to return to the session.')
const region = (name: string) => page.getByRole('region', { name })
const essay = () => region('Up next').getByRole('listitem').filter({ hasText: 'Essay on city trees' })

async function startSession() {
  await button('Start').click()
  // The dialog itself must have the focus, not only be visible, because callers press keys
  // straight afterwards.
  await session().and(page.locator(':focus')).waitFor()
}

test('a finished session is recorded once on its page and its task, even if the server refuses it at first', async () => {
  await button('Start a focus session for Essay on city trees').click()
  await page.getByRole('dialog').getByRole('button', { name: 'Start', exact: true }).click()
  await session().waitFor()
  await page.clock.fastForward('35:00')
  await page.reload()
  await session().getByText('Cycle 1 of 2').waitFor()

  // Refuses what is sent with POST and lets the other methods through, so the page can still load
  // its data.
  faults.refuse = (method) => (method === 'POST' ? 403 : undefined)
  await button('End session').click()
  await page.getByText('35m of focus will be recorded and added to the linked task.').waitFor()
  // The wait begins before the click, as the reply could otherwise pass unnoticed.
  const refused = page.waitForResponse((reply) => reply.status() === 403)
  // Two buttons have this name once the question is open. The last one confirms.
  await button('End session').last().click()
  await refused
  // Now the session itself is accepted and only the time for the task is refused. This separates
  // the two steps, so the next load has just the second one left to do.
  faults.refuse = (_, path) => (path.endsWith('/log-time/') ? 403 : undefined)
  const late = page.waitForResponse((reply) => reply.status() === 403)
  await page.reload()
  await late
  faults.refuse = undefined
  await page.reload()
  // The 35 minutes bring the task to 1h 35m. Had they been added twice, it would show 2h 10m.
  await essay().getByText('1h 35m / 3h').waitFor()

  // With nothing refused any more, one further load must not add the time again.
  await page.reload()
  await essay().getByText('1h 35m / 3h').waitFor()
  await expect.poll(() => region('Today’s focus').getByText('Essay on city trees').count()).toBe(1)
})

test('a session keeps the keyboard while it covers the window, and is minimised when something else is opened', async () => {
  await startSession()
  await page.keyboard.press('Space')
  await button('Continue').waitFor()
  // These ten minutes pass while the session is paused and must not count.
  await page.clock.fastForward('10:00')
  await session().getByLabel('Session title').click()
  await page.keyboard.type('Two words')
  await button('Continue').click()
  await page.keyboard.press('Control+b')
  // Twelve steps are meant to go round the session's controls. The body counts as inside, since
  // the focus rests there when no element has it.
  for (let stop = 0; stop < 12; stop++) {
    await page.keyboard.press('Tab')
    const within = (layer: Element) =>
      document.activeElement === document.body || layer.contains(document.activeElement)
    await expect.poll(() => session().evaluate(within)).toBe(true)
  }

  await page.keyboard.press('Escape')
  // At least 20 minutes are left. The test of the hidden window shows that the first phase is over
  // after 26 minutes, so ten counted minutes would have left 16 at most.
  await pill().getByText(/^2\d:/).waitFor()
  await page.getByText('Two words').waitFor()
  // Shows that Control+b did not reach the sidebar while the session covered it.
  await page.getByTitle('Hide sidebar').waitFor()
  await pill().click()

  await page.keyboard.press('Control+f')
  await typeText(page, 'Tasks')
  await page.keyboard.press('Enter')
  await page.getByRole('heading', { name: 'Tasks', exact: true, level: 1 }).waitFor()
  await pill().click()
  await button('Show your tabs').click()
  await session().getByRole('tab').first().click()
  await pill().waitFor()
})

test('the next phase begins in time in a hidden window, although the browser pauses its timers', async () => {
  await startSession()
  const phase = () =>
    page.evaluate(
      () => (JSON.parse(localStorage.getItem('nuvra:focus-session') ?? '{}') as { phase?: number }).phase,
    )
  await page.evaluate(() => Object.defineProperty(document, 'hidden', { value: true }))
  const now = await page.evaluate(() => Date.now())
  // Timers stop here, one minute into the session, while the first phase still runs.
  await page.clock.pauseAt(now + 60_000)
  await expect.poll(() => phase()).toBe(0)
  // Moves the date without firing timers, so the phase can only change through something that the
  // paused clock does not hold up.
  await page.clock.setSystemTime(now + 26 * 60_000)
  await expect.poll(phase).toBe(1)
  // The following test needs running timers again.
  await page.clock.resume()
})

test('a session that ends while the window is closed is recorded on the day on which it took place', async () => {
  await startSession()
  // From 9:00 this leads to 8:00 on the next day, so the session belongs to yesterday and today's
  // list must be empty.
  await page.clock.fastForward('23:00:00')
  await page.reload()
  await button('Focus').first().click()
  await region('This week').waitFor()
  await expect.poll(() => pill().count()).toBe(0)
  await page.getByText('Nothing logged yet today').waitFor()
})
