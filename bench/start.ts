import { readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { gzipSync } from 'node:zlib'
import type { Page } from 'playwright-core'
import { createHome, startApp } from '../e2e/app.ts'
import { launchBrowser } from '../e2e/browser.ts'
import { report } from './tools/report.ts'
import { signUpWithRows, tasks } from './tools/rows.ts'

const ROWS = 2000
const RUNS = 7

/**
 * Returns the size of all scripts that have to load before the application runs: the first one and its static imports.
 */
function firstLoadSize(): number {
  const index = 'dist/renderer/index.html'
  const sizes = new Map<string, number>()
  const add = (file: string) => {
    if (sizes.has(file)) return
    const code = readFileSync(file, 'utf8')
    sizes.set(file, gzipSync(code).length)
    for (const [, name = ''] of code.matchAll(/\b(?:from|import)"(\.\/[^"]+\.js)"/g)) {
      add(join(dirname(file), name))
    }
  }
  for (const [, src = ''] of readFileSync(index, 'utf8').matchAll(/<script[^>]* src="([^"]+)"/g)) {
    add(join(dirname(index), src))
  }
  return [...sizes.values()].reduce((sum, size) => sum + size, 0)
}

/** Reloads the window. Returns the time until `selector` is on screen, in ms, measured by the window itself. */
async function reload(page: Page, selector: string): Promise<number> {
  // Waits until the previous start has finished loading.
  await page.waitForTimeout(500)
  await page.reload({ waitUntil: 'commit' })
  return page.evaluate<number>(`new Promise((resolve) => {
    const check = () => {
      const element = document.querySelector('${selector}')
      requestAnimationFrame(element ? () => resolve(performance.now()) : check)
    }
    check()
  })`)
}

async function measureReloads(page: Page, path: string, selector: string): Promise<string> {
  await page.evaluate(`location.hash = '${path}'`)
  await page.locator(selector).first().waitFor()
  const times: number[] = []
  for (let run = 0; run < RUNS; run++) times.push(await reload(page, selector))
  times.sort((a, b) => a - b)
  const [best = 0, median = 0] = [times[0], times[Math.floor(RUNS / 2)]]
  return `after ${Math.round(median)} ms, at best ${Math.round(best)} ms`
}

report('first script load', `${(firstLoadSize() / 1000).toFixed(1)} kB gzip`)
const home = await createHome()
const [app, browser] = await Promise.all([startApp(home.folder), launchBrowser()])
try {
  const page = await browser.newPage({
    viewport: { width: 1280, height: 800 },
    // Playwright would set a colour scheme again on each reload, and the old window would be painted once more for it.
    colorScheme: null,
  })
  await page.goto(app.address)
  const [id = ''] = await signUpWithRows(page, [tasks(ROWS)])
  report('reload at home, 2,000 rows in the account', await measureReloads(page, '/', 'main h1'))
  report('reload on the page with the 2,000 rows', await measureReloads(page, `/p/${id}`, '.dt-row'))
} finally {
  await browser.close()
  await app.stop()
  home.remove()
}
