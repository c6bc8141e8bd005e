import type { Page, ViewportSize } from 'playwright-core'
import type { Faults } from '../src/server/faults.ts'
import { testServer } from '../src/server/testing.ts'
import { newHome, signUp, startApp, type App } from './app'
import { launchBrowser } from './browser'

interface Desk {
  page: Page
  app: App
  /** The folder of a user who starts Nuvra for the first time. */
  home: string
}

interface Options {
  size?: ViewportSize
  /** What the server is to do wrong; it then runs inside the test. */
  faults?: Faults
  env?: NodeJS.ProcessEnv
  /** Runs before the page opens. */
  prepare?: (page: Page) => Promise<unknown>
}

const ends: (() => unknown)[] = []

/** Starts Nuvra and signs a new user in. Once for a file, which calls `endUser` after its tests. */
export async function newUser({ size, faults, env = {}, prepare }: Options = {}): Promise<Desk> {
  const home = newHome()
  ends.push(home.remove)
  const own = { ...env }
  if (faults) {
    const server = await testServer({ faults })
    ends.push(() => server.close())
    own['NUVRA_API_URL'] = await server.listen({ host: '127.0.0.1', port: 0 })
  }
  const [browser, app] = await Promise.all([launchBrowser(), startApp(home.folder, own)])
  ends.push(
    () => app.end(),
    () => browser.close(),
  )
  const context = await browser.newContext({
    viewport: size ?? { width: 1440, height: 900 },
    reducedMotion: 'reduce',
  })
  const page = await context.newPage()
  await prepare?.(page)
  await page.goto(app.address)
  await signUp(page)
  return { page, app, home: home.folder }
}

export async function endUser(): Promise<void> {
  for (const end of ends.splice(0).reverse()) await end()
}

/** Types a text once a field has the focus, as people do: on a busy machine that takes a moment. */
export async function write(page: Page, text: string): Promise<void> {
  await page.locator(':is(input:not([type=checkbox]), textarea):focus').waitFor()
  await page.keyboard.type(text)
}
