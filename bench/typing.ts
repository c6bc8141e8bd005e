import type { Page } from 'playwright-core'
import { createHome, startApp } from '../e2e/app.ts'
import { launchBrowser } from '../e2e/browser.ts'
import { readRows } from './tools/readRows.ts'
import { report } from './tools/report.ts'
import { signUpWithRows, type RowSet } from './tools/rows.ts'

const BLOCKS = 1000
const TYPES = ['text', 'text', 'heading', 'bullet', 'numbered', 'todo', 'quote']

const longNote: RowSet = {
  type: 'notes',
  path: '/api/notes/',
  list: 'notes',
  count: 1,
  row: () => ({
    title: 'Everything',
    sheets: [
      {
        id: 'sh-1',
        name: 'Sheet 1',
        blocks: Array.from({ length: BLOCKS }, (_, index) => ({
          id: `b-${index}`,
          type: TYPES[index % TYPES.length],
          text: `${index}: wedging, then a pinch pot, and tea in the yard before anybody throws on a wheel.`,
        })),
      },
    ],
  }),
}

const TEXT = 'Forty kilos of white clay wait under the long table, and eight aprons hang beside the door. '

/** Returns the time from each key press to the frame that shows its letter, in ms, in ascending order. */
async function measureTyping(page: Page): Promise<number[]> {
  await page.evaluate(`{
    window.times = []
    let pressed = 0
    addEventListener('keydown', (event) => (pressed = event.timeStamp), true)
    addEventListener('input', () => {
      const start = pressed
      requestAnimationFrame(() => {
        // This message arrives after the frame was painted.
        const { port1, port2 } = new MessageChannel()
        port1.onmessage = () => window.times.push(performance.now() - start)
        port2.postMessage(null)
      })
    }, true)
  }`)
  for (const letter of TEXT.repeat(3)) {
    await page.keyboard.type(letter)
    await page.waitForTimeout(30 + Math.random() * 40)
  }
  return page.evaluate<number[]>('window.times.sort((a, b) => a - b)')
}

/** Returns the time from pressing Ctrl+Q on the home screen until a new capture accepts typing, in ms. */
async function measureCapture(page: Page): Promise<number> {
  await page.evaluate(`location.hash = '/'`)
  await page.waitForTimeout(1500)
  const ready = page.evaluate<number>(`new Promise((resolve) => {
    let pressed = 0
    addEventListener('keydown', (event) => (pressed ||= event.timeStamp), true)
    const check = () => {
      if (!document.activeElement.matches('main textarea')) return requestAnimationFrame(check)
      requestAnimationFrame(() => resolve(performance.now() - pressed))
    }
    check()
  })`)
  await page.keyboard.press('Control+Q')
  return ready
}

const home = await createHome()
const [app, browser] = await Promise.all([startApp(home.folder), launchBrowser()])
try {
  const page = await browser.newPage({ viewport: { width: 1280, height: 800 } })
  await page.goto(app.address)
  const [pageId] = await signUpWithRows(page, [longNote])
  const [row] = await readRows<{ id: string }>(page, '**/api/notes/?page=*', () =>
    page.evaluate(`location.hash = '/p/${pageId}/n/new'`),
  )
  await page.evaluate(`location.hash = '/p/${pageId}/n/${row?.id}'`)
  await page
    .locator('textarea')
    .nth(BLOCKS / 2)
    .click()
  const times = await measureTyping(page)
  const within = (share: number) => `${(times[Math.floor(times.length * share)] ?? NaN).toFixed(1)} ms`
  report(
    `a key in a note of ${BLOCKS} blocks is on screen`,
    `after ${within(0.5)}, 95 % within ${within(0.95)}`,
  )
  await page.reload()
  const [first, again] = [await measureCapture(page), await measureCapture(page)]
  report(
    'a new capture takes keys',
    `${Math.round(first)} ms after Ctrl+Q, again after ${Math.round(again)} ms`,
  )
} finally {
  await browser.close()
  await app.stop()
  home.remove()
}
