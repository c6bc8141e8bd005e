import type { Page } from 'playwright-core'
import { createHome, startApp } from '../e2e/app.ts'
import { launchBrowser } from '../e2e/browser.ts'
import { readRows } from './tools/readRows.ts'
import { report } from './tools/report.ts'
import {
  books,
  dashboard,
  events,
  goals,
  habits,
  notes,
  signUpWithRows,
  tasks,
  transactions,
  trips,
  type RowSet,
} from './tools/rows.ts'

interface PageBenchmark {
  /** Describes the page in the report. */
  name: string
  rows: RowSet
  /** Selects an element that appears when the page has opened. */
  content: string
  /** Selects the element that scrolls. Without it, scrolling is not measured. */
  scroller?: string
  scrollsSideways?: boolean
  /** Prepares the page before it is measured, for example by choosing a view. */
  prepare?: (page: Page) => Promise<void>
  /** Selects the cells of which one is edited. Without it, no edit is measured. */
  cells?: string
  /** Selects the elements that show the result of the edit. By default, these are the cells themselves. */
  effects?: string
  /** Keys to press, each by the name of the view that it shows. */
  keys?: Readonly<Record<string, string>>
  /** Selects the element that the pointer drags. */
  dragged?: string
}

const FRAMES = 300
const TABLE = { content: '.dt-row', scroller: '.dt-scroller', cells: '.dt-name' }

const press =
  (...names: string[]) =>
  async (page: Page) => {
    for (const name of names) await page.getByText(name, { exact: true }).click()
  }

/**
 * Adds two widgets to the dashboard. Then reloads the window elsewhere, so that the rows of all widgets have to be read
 * again.
 */
async function addWidgets(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Dashboard settings' }).click()
  for (const name of ['Notes', 'Budget'])
    await page.getByRole('dialog').getByRole('button', { name, exact: true }).click()
  await page.evaluate('location.hash = "/"')
  await page.reload()
}

/** Stores a cover of the usual size for each book that should have one. */
async function storeCovers(page: Page): Promise<void> {
  const rows = await readRows<{ id: string; has_cover: boolean }>(page, '**/api/books/?*', () =>
    page.reload(),
  )
  const ids = rows.filter((book) => book.has_cover).map(({ id }) => id)
  await page.evaluate(`{
    const canvas = Object.assign(document.createElement('canvas'), { width: 400, height: 600 })
    const context = canvas.getContext('2d')
    for (let line = 0; line < 600; line += 4) {
      context.fillStyle = \`hsl(\${line / 2} 50% \${30 + (line % 31)}%)\`
      context.fillRect(0, line, 400 - (line % 97), 4)
    }
    const picture = canvas.toDataURL('image/jpeg', 0.82)
    for (const id of ${JSON.stringify(ids)}) localStorage.setItem('nuvra:book-cover:' + id, picture)
  }`)
  await page.reload()
}

const HABITS = '100 habits with a year of logs'
const GOALS = '500 goals of ten steps'
const BOOKS = '2,000 books with 50 covers'
const TRIP = 'button.shadow-card'

/** One entry for each page type, or for each of its views. */
const PAGES: readonly PageBenchmark[] = [
  { name: '10,000 tasks', rows: tasks(10_000), ...TABLE },
  {
    name: '10,000 transactions',
    rows: transactions(10_000),
    ...TABLE,
    cells: '.dt-cell[data-label="Amount"]',
    effects: '.dt-cell[data-label="Balance after"]',
  },
  { name: HABITS, rows: habits(100), ...TABLE, scrollsSideways: true, prepare: press('Week', 'Month') },
  { name: `${HABITS} in a table`, rows: habits(100), ...TABLE, prepare: press('Table') },
  {
    name: `${HABITS} in statistics`,
    rows: habits(100),
    content: 'svg[aria-label^=Daily]',
    prepare: press('Statistics', 'A year'),
  },
  {
    name: '2,000 events',
    rows: events(2000),
    content: '[data-event]',
    keys: { 'the month': 'm', 'the week': 'w', 'the month again': 'm', 'the week again': 'w' },
    dragged: '[data-column] [data-event]',
  },
  { name: GOALS, rows: goals(500), content: 'main [aria-label^="Learn song"]', scroller: 'main' },
  { name: '1,000 notes', rows: notes(1000), content: '[data-note]', scroller: 'main' },
  { name: '500 trips', rows: trips(500), content: TRIP, scroller: `[data-lenis-prevent]:has(${TRIP})` },
  { name: BOOKS, rows: books(2000), content: 'article[data-row-id]', scroller: 'main', prepare: storeCovers },
  { name: `${GOALS} in a table`, rows: goals(500), ...TABLE, prepare: press('Table') },
  {
    name: `${BOOKS} in a table`,
    rows: books(2000),
    ...TABLE,
    async prepare(page) {
      await storeCovers(page)
      await press('Table')(page)
    },
  },
  {
    name: 'six widgets on all of these',
    rows: dashboard,
    content: 'main:not(:has(.skeleton)) [aria-label^=Budget]',
    prepare: addWidgets,
  },
  {
    name: 'their statistics',
    rows: dashboard,
    content: 'main:not(:has(.skeleton)) [aria-label=Focus]',
    prepare: press('Statistics'),
  },
]

/** Returns the time from opening a page to the frame that shows its content, in ms. */
async function open(page: Page, id: string, content: string): Promise<number> {
  await page.evaluate('location.hash = "/"')
  await page.locator(content).first().waitFor({ state: 'detached' })
  await page.waitForTimeout(500)
  return page.evaluate<number>(`new Promise((resolve) => {
    const start = performance.now()
    const check = () => {
      if (!document.querySelector('${content}')) return requestAnimationFrame(check)
      requestAnimationFrame(() => resolve(performance.now() - start))
    }
    location.hash = '/p/${id}'
    check()
  })`)
}

/**
 * Returns the time in ms within which 95 % of frames follow the previous one. `frames` are the times at which they
 * began.
 */
function pace(frames: readonly number[]): number {
  const times = frames.slice(1).map((time, index) => time - (frames[index] ?? 0))
  return times.sort((a, b) => a - b)[Math.floor(times.length * 0.95)] ?? NaN
}

/** Returns the `pace` of frames while the page scrolls by `step` pixels in each frame. */
async function scroll(page: Page, scroller: string, step: number, property = 'scrollTop'): Promise<number> {
  return pace(
    await page.evaluate<number[]>(`new Promise((resolve) => {
    const box = document.querySelector('${scroller}')
    const frames = []
    const frame = (now) => {
      if (frames.push(now) > ${FRAMES}) return resolve(frames)
      box.${property} += (frames.length < ${FRAMES / 2} ? 1 : -1) * ${step}
      requestAnimationFrame(frame)
    }
    requestAnimationFrame(frame)
  })`),
  )
}

/**
 * Measures the time from the key that ends an edit to the frame that shows the result, in ms, and the size of the
 * server's responses.
 */
async function edit(page: Page, cells: string, effects: string): Promise<{ time: number; bytes: number }> {
  await page.locator(cells).nth(3).click()
  await page.keyboard.press('Control+A')
  await page.keyboard.type('7')
  let bytes = 0
  page.on('requestfinished', (request) => {
    void request.sizes().then(({ responseBodySize }) => (bytes += responseBodySize))
  })
  const time = await page.evaluate<number>(`new Promise((resolve) => {
    const texts = () => [...document.querySelectorAll('${effects}')].map((cell) => cell.textContent).join()
    const before = texts()
    const start = performance.now()
    const field = document.activeElement
    field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
    const check = () => {
      requestAnimationFrame(texts() === before ? check : () => resolve(performance.now() - start))
    }
    check()
  })`)
  await page.waitForTimeout(2000)
  return { time, bytes }
}

/** Returns the time from a key press to the frame that shows the result, in ms. */
async function pressKey(page: Page, key: string): Promise<number> {
  await page.waitForTimeout(500)
  return page.evaluate<number>(`new Promise((resolve) => requestAnimationFrame(() => {
    const start = performance.now()
    document.body.dispatchEvent(new KeyboardEvent('keydown', { key: '${key}', bubbles: true }))
    setTimeout(() => requestAnimationFrame(() => setTimeout(() => resolve(performance.now() - start))))
  }))`)
}

/** Returns the `pace` of frames while the pointer drags an element. */
async function drag(page: Page, dragged: string): Promise<number> {
  const box = await page.locator(dragged).first().boundingBox()
  if (!box) return NaN
  const [x, y] = [box.x + box.width / 2, box.y + 8]
  await page.mouse.move(x, y)
  await page.mouse.down()
  await page.evaluate(`(() => {
    window.frames_ = []
    const frame = (now) => (window.frames_.push(now), requestAnimationFrame(frame))
    requestAnimationFrame(frame)
  })()`)
  for (let step = 0; step < FRAMES; step++)
    await page.mouse.move(x + 200 * Math.sin(step / 30), y + 100 * Math.sin(step / 17))
  const frames = await page.evaluate<number[]>('window.frames_')
  await page.mouse.up()
  return pace(frames)
}

const home = await createHome()
const [app, browser] = await Promise.all([startApp(home.folder), launchBrowser()])
try {
  const page = await browser.newPage({ viewport: { width: 1280, height: 800 } })
  await page.goto(app.address)
  const ids = await signUpWithRows(
    page,
    PAGES.map(({ rows }) => rows),
  )
  for (const [index, measured] of PAGES.entries()) {
    const {
      name,
      content,
      scroller,
      scrollsSideways,
      cells,
      effects = cells,
      keys = {},
      dragged,
      prepare,
    } = measured
    const id = ids[index] ?? ''
    if (prepare) {
      await page.evaluate(`location.hash = '/p/${id}'`)
      await prepare(page)
    }
    const first = await open(page, id, content)
    const again = await open(page, id, content)
    report(`a page of ${name} opens`, `${Math.round(first)} ms, again in ${Math.round(again)} ms`)
    for (const step of scroller ? [100, 500] : []) {
      const time = await scroll(page, scroller ?? '', step)
      report(`scrolling it ${step} px a frame`, `95 % of frames within ${time.toFixed(1)} ms`)
    }
    if (scroller && scrollsSideways) {
      const time = await scroll(page, scroller, -5, 'scrollLeft')
      report('scrolling it sideways', `95 % of frames within ${time.toFixed(1)} ms`)
    }
    for (const [label, key] of Object.entries(keys)) {
      report(`showing ${label}`, `${Math.round(await pressKey(page, key))} ms`)
    }
    if (dragged) report('dragging', `95 % of frames within ${(await drag(page, dragged)).toFixed(1)} ms`)
    if (!cells || !effects) continue
    const { time, bytes } = await edit(page, cells, effects)
    report('an edit is on screen', `after ${Math.round(time)} ms; the server sends ${bytes} bytes`)
  }
} finally {
  await browser.close()
  await app.stop()
  home.remove()
}
