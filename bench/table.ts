/*
 * Measures a page of 10,000 tasks in a browser: opening it twice, scrolling it at two speeds and
 * editing one title. Times are taken by scripts inside the window, so the round trips between this
 * process and the browser don't count. The order matters: `scroll` and `edit` work on the table
 * that the second `open` leaves on screen.
 */
import type { Page } from 'playwright-core'
import { newHome, startApp } from '../e2e/app.ts'
import { launchBrowser } from '../e2e/browser.ts'
import { report } from './tools/report.ts'
import { signUpWithTasks } from './tools/tasks.ts'

const ROWS = 10_000
const FRAMES = 300

/** From the change of address to the frame that shows rows, in ms. */
async function open(page: Page, id: string): Promise<number> {
  await page.evaluate('location.hash = "/"')
  // Rows left from the previous visit would end the measurement at once, so they have to be gone
  // first.
  await page.locator('.dt-row').first().waitFor({ state: 'detached' })
  await page.waitForTimeout(500)
  // Once a row is found, one more frame is awaited, so that the frame with the row has been drawn.
  return page.evaluate<number>(`new Promise((resolve) => {
    const start = performance.now()
    const look = () => {
      if (!document.querySelector('.dt-row')) return requestAnimationFrame(look)
      requestAnimationFrame(() => resolve(performance.now() - start))
    }
    location.hash = '/p/${id}'
    look()
  })`)
}

/** The time within which 95 of 100 frames come while the table scrolls `step` px a frame. */
async function scroll(page: Page, step: number): Promise<number> {
  // Scrolls down for the first half of the frames and up for the second, so a run from the top
  // ends at the top.
  const times = await page.evaluate<number[]>(`new Promise((resolve) => {
    const box = document.querySelector('.dt-scroller')
    const times = []
    let last = performance.now()
    const frame = () => {
      const now = performance.now()
      times.push(now - last)
      last = now
      if (times.length === ${FRAMES}) return resolve(times)
      box.scrollTop += times.length < ${FRAMES / 2} ? ${step} : -${step}
      requestAnimationFrame(frame)
    }
    requestAnimationFrame(frame)
  })`)
  // Of 300 sorted times this is index 285, so 14 frames took as long or longer.
  return times.sort((a, b) => a - b)[Math.floor(times.length * 0.95)] ?? 0
}

/** From the key that ends an edit to the frame that shows it, in ms, and the bytes that the server answers to it. */
async function edit(page: Page): Promise<{ time: number; bytes: number }> {
  await page.locator('.dt-name').nth(3).click()
  await page.keyboard.type('!')
  let bytes = 0
  // Added after typing, so responses that finished earlier are left out. Any request that finishes
  // from here on counts, whether or not the edit caused it.
  page.on('requestfinished', (request) => {
    void request.sizes().then(({ responseBodySize }) => (bytes += responseBodySize))
  })
  const time = await page.evaluate<number>(`new Promise((resolve) => {
    const start = performance.now()
    const field = document.activeElement
    field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
    const look = () => {
      const shown = [...document.querySelectorAll('.dt-title')].some((title) => title.textContent.endsWith('!'))
      requestAnimationFrame(shown ? () => resolve(performance.now() - start) : look)
    }
    look()
  })`)
  // Leaves time for the responses to arrive and for their sizes to be added to `bytes`, which is
  // read only afterwards.
  await page.waitForTimeout(2000)
  return { time, bytes }
}

const home = newHome()
const [app, browser] = await Promise.all([startApp(home.folder), launchBrowser()])
try {
  const page = await browser.newPage({ viewport: { width: 1280, height: 800 } })
  await page.goto(app.address)
  const id = await signUpWithTasks(page, ROWS)
  const first = await open(page, id)
  const again = await open(page, id)
  report('a page of 10,000 tasks opens', `${Math.round(first)} ms, again in ${Math.round(again)} ms`)
  for (const step of [100, 500]) {
    const time = await scroll(page, step)
    report(`scrolling it ${step} px a frame`, `95 % of frames within ${time.toFixed(1)} ms`)
  }
  const { time, bytes } = await edit(page)
  report('an edit is on screen', `after ${Math.round(time)} ms; the server answers ${bytes} bytes`)
} finally {
  await browser.close()
  await app.end()
  home.remove()
}
