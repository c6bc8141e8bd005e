import { readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { gzipSync } from 'node:zlib'
import type { Page } from 'playwright-core'
import { newHome, startApp } from '../e2e/app.ts'
import { launchBrowser } from '../e2e/browser.ts'
import { report } from './tools/report.ts'
import { signUpWithRows, tasks } from './tools/rows.ts'

const ROWS = 2000
const TIMES = 7

/** What has to arrive before the application runs: the page's script with all that it imports at once. */
function firstLoad(): number {
  const index = 'dist/renderer/index.html'
  const seen = new Map<string, number>()
  const add = (file: string) => {
    if (seen.has(file)) return
    const code = readFileSync(file, 'utf8')
    seen.set(file, gzipSync(code).length)
    for (const [, name = ''] of code.matchAll(/\b(?:from|import)"(\.\/[^"]+\.js)"/g)) {
      add(join(dirname(file), name))
    }
  }
  for (const [, src = ''] of readFileSync(index, 'utf8').matchAll(/<script[^>]* src="([^"]+)"/g)) {
    add(join(dirname(index), src))
  }
  return [...seen.values()].reduce((sum, size) => sum + size, 0)
}

/** Reloads the page; the time until `selector` is on screen, by the page's own clock. */
async function reload(page: Page, selector: string): Promise<number> {
  // The last start is over when nothing is fetched any more.
  await page.waitForTimeout(500)
  await page.reload({ waitUntil: 'commit' })
  return page.evaluate<number>(`new Promise((resolve) => {
    const look = () => {
      const there = document.querySelector('${selector}')
      requestAnimationFrame(there ? () => resolve(performance.now()) : look)
    }
    look()
  })`)
}

async function usable(page: Page, path: string, selector: string): Promise<string> {
  await page.evaluate(`location.hash = '${path}'`)
  await page.locator(selector).first().waitFor()
  const times: number[] = []
  for (let time = 0; time < TIMES; time++) times.push(await reload(page, selector))
  times.sort((a, b) => a - b)
  const [best = 0, middle = 0] = [times[0], times[Math.floor(TIMES / 2)]]
  return `after ${Math.round(middle)} ms, at best ${Math.round(best)} ms`
}

report('first script load', `${(firstLoad() / 1000).toFixed(1)} kB gzip`)
const home = newHome()
const [app, browser] = await Promise.all([startApp(home.folder), launchBrowser()])
try {
  const page = await browser.newPage({
    viewport: { width: 1280, height: 800 },
    // A theme that is set from outside is set anew with each reload, for which the old page is drawn once more.
    colorScheme: null,
  })
  await page.goto(app.address)
  const [id = ''] = await signUpWithRows(page, [tasks(ROWS)])
  report('reload at home, 2,000 rows in the account', await usable(page, '/', 'main h1'))
  report('reload on the page with the 2,000 rows', await usable(page, `/p/${id}`, '.dt-row'))
} finally {
  await browser.close()
  await app.end()
  home.remove()
}
