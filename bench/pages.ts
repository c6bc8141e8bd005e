import type { Page } from 'playwright-core'
import { newHome, startApp } from '../e2e/app.ts'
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

interface Measured {
  /** What a full page of the type is called here. */
  name: string
  rows: RowSet
  /** Finds one of the rows on screen. */
  shown: string
  /** Scrolls them up and down. Without it no scrolling is measured. */
  scroller?: string
  /** They also scroll sideways. */
  wide?: boolean
  /** Chooses what the page is to show from then on. */
  prepare?: (page: Page) => Promise<void>
  /** Finds the cells that are edited. Without it no edit is measured. */
  cells?: string
  /** Finds where the edit shows; by default in the cells themselves. */
  effects?: string
  /** Keys, by what they show. */
  keys?: Readonly<Record<string, string>>
  /** Finds what the pointer drags. */
  dragged?: string
}

const FRAMES = 300
const TABLE = { shown: '.dt-row', scroller: '.dt-scroller', cells: '.dt-name' }

const press =
  (...names: string[]) =>
  async (page: Page) => {
    for (const name of names) await page.getByText(name, { exact: true }).click()
  }

/** Two more widgets than at first, whose pages have not been read since the start. */
async function sixWidgets(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Dashboard settings' }).click()
  for (const name of ['Notes', 'Budget'])
    await page.getByRole('dialog').getByRole('button', { name, exact: true }).click()
  await page.evaluate('location.hash = "/"')
  await page.reload()
}

/** Gives the books that should have one a cover of the usual size. */
async function putCovers(page: Page): Promise<void> {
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

/** One line a page type, or one for each of its views. */
const PAGES: readonly Measured[] = [
  { name: '10,000 tasks', rows: tasks(10_000), ...TABLE },
  {
    name: '10,000 transactions',
    rows: transactions(10_000),
    ...TABLE,
    cells: '.dt-cell[data-label="Amount"]',
    effects: '.dt-cell[data-label="Balance after"]',
  },
  { name: HABITS, rows: habits(100), ...TABLE, wide: true, prepare: press('Week', 'Month') },
  { name: `${HABITS} in a table`, rows: habits(100), ...TABLE, prepare: press('Table') },
  {
    name: `${HABITS} in statistics`,
    rows: habits(100),
    shown: 'svg[aria-label^=Daily]',
    prepare: press('Statistics', 'A year'),
  },
  {
    name: '2,000 events',
    rows: events(2000),
    shown: '[data-event]',
    keys: { 'the month': 'm', 'the week': 'w', 'the month again': 'm', 'the week again': 'w' },
    dragged: '[data-column] [data-event]',
  },
  { name: GOALS, rows: goals(500), shown: 'main [aria-label^="Learn song"]', scroller: 'main' },
  { name: '1,000 notes', rows: notes(1000), shown: '[data-note]', scroller: 'main' },
  { name: '500 trips', rows: trips(500), shown: TRIP, scroller: `[data-lenis-prevent]:has(${TRIP})` },
  { name: BOOKS, rows: books(2000), shown: 'article[data-row-id]', scroller: 'main', prepare: putCovers },
  { name: `${GOALS} in a table`, rows: goals(500), ...TABLE, prepare: press('Table') },
  {
    name: `${BOOKS} in a table`,
    rows: books(2000),
    ...TABLE,
    async prepare(page) {
      await putCovers(page)
      await press('Table')(page)
    },
  },
  {
    name: 'six widgets on all of these',
    rows: dashboard,
    shown: 'main:not(:has(.skeleton)) [aria-label^=Budget]',
    prepare: sixWidgets,
  },
  {
    name: 'their statistics',
    rows: dashboard,
    shown: 'main:not(:has(.skeleton)) [aria-label=Focus]',
    prepare: press('Statistics'),
  },
]

/** From the change of address to the frame that shows rows, in ms. */
async function open(page: Page, id: string, shown: string): Promise<number> {
  await page.evaluate('location.hash = "/"')
  await page.locator(shown).first().waitFor({ state: 'detached' })
  await page.waitForTimeout(500)
  return page.evaluate<number>(`new Promise((resolve) => {
    const start = performance.now()
    const look = () => {
      if (!document.querySelector('${shown}')) return requestAnimationFrame(look)
      requestAnimationFrame(() => resolve(performance.now() - start))
    }
    location.hash = '/p/${id}'
    look()
  })`)
}

/** The time within which 95 of 100 frames follow the one before, given the moments at which the browser began them. */
function pace(frames: readonly number[]): number {
  const times = frames.slice(1).map((time, place) => time - (frames[place] ?? 0))
  return times.sort((a, b) => a - b)[Math.floor(times.length * 0.95)] ?? NaN
}

/** The pace of frames while the rows scroll `step` px in each. */
async function scroll(page: Page, scroller: string, step: number, way = 'scrollTop'): Promise<number> {
  return pace(
    await page.evaluate<number[]>(`new Promise((resolve) => {
    const box = document.querySelector('${scroller}')
    const frames = []
    const frame = (now) => {
      if (frames.push(now) > ${FRAMES}) return resolve(frames)
      box.${way} += (frames.length < ${FRAMES / 2} ? 1 : -1) * ${step}
      requestAnimationFrame(frame)
    }
    requestAnimationFrame(frame)
  })`),
  )
}

/** From the key that ends an edit to the frame that shows it, in ms, and the bytes that the server answers to it. */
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
    const look = () => {
      requestAnimationFrame(texts() === before ? look : () => resolve(performance.now() - start))
    }
    look()
  })`)
  await page.waitForTimeout(2000)
  return { time, bytes }
}

/** From a key to the frame that shows what it asks for, in ms. */
async function turn(page: Page, key: string): Promise<number> {
  await page.waitForTimeout(500)
  return page.evaluate<number>(`new Promise((resolve) => requestAnimationFrame(() => {
    const start = performance.now()
    document.body.dispatchEvent(new KeyboardEvent('keydown', { key: '${key}', bubbles: true }))
    setTimeout(() => requestAnimationFrame(() => setTimeout(() => resolve(performance.now() - start))))
  }))`)
}

/** The pace of frames while the pointer drags something about. */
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

const home = newHome()
const [app, browser] = await Promise.all([startApp(home.folder), launchBrowser()])
try {
  const page = await browser.newPage({ viewport: { width: 1280, height: 800 } })
  await page.goto(app.address)
  const ids = await signUpWithRows(
    page,
    PAGES.map(({ rows }) => rows),
  )
  for (const [place, measured] of PAGES.entries()) {
    const { name, shown, scroller, wide, cells, effects = cells, keys = {}, dragged, prepare } = measured
    const id = ids[place] ?? ''
    if (prepare) {
      await page.evaluate(`location.hash = '/p/${id}'`)
      await prepare(page)
    }
    const first = await open(page, id, shown)
    const again = await open(page, id, shown)
    report(`a page of ${name} opens`, `${Math.round(first)} ms, again in ${Math.round(again)} ms`)
    for (const step of scroller ? [100, 500] : []) {
      const time = await scroll(page, scroller ?? '', step)
      report(`scrolling it ${step} px a frame`, `95 % of frames within ${time.toFixed(1)} ms`)
    }
    if (scroller && wide) {
      const time = await scroll(page, scroller, -5, 'scrollLeft')
      report('scrolling it sideways', `95 % of frames within ${time.toFixed(1)} ms`)
    }
    for (const [label, key] of Object.entries(keys)) {
      report(`showing ${label}`, `${Math.round(await turn(page, key))} ms`)
    }
    if (dragged) report('dragging', `95 % of frames within ${(await drag(page, dragged)).toFixed(1)} ms`)
    if (!cells || !effects) continue
    const { time, bytes } = await edit(page, cells, effects)
    report('an edit is on screen', `after ${Math.round(time)} ms; the server answers ${bytes} bytes`)
  }
} finally {
  await browser.close()
  await app.end()
  home.remove()
}
