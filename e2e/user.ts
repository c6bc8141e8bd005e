import axe from 'axe-core'
import type { Page, ViewportSize } from 'playwright-core'
import type { NuvraBridge } from '../src/bridge/contract'
import { noLinks } from '../samples/links.ts'
import { FIRST_PAGES } from '../samples/pages.ts'
import type { Faults } from '../src/server/faults.ts'
import { rowTypes } from '../src/server/rows/rowTypes.ts'
import { testServer } from '../src/server/testing.ts'
import { localDay } from '../src/shared/days.ts'
import { createHome, signUp, startApp, type App } from './app'
import { launchBrowser } from './browser'

interface NewUser {
  page: Page
  app: App
  /** The user's home folder. */
  home: string
}

interface Options {
  size?: ViewportSize
  /** The failures that the server simulates. With them, the server runs inside the test's own process. */
  faults?: Faults
  env?: NodeJS.ProcessEnv
  /** Runs before the window opens Nuvra. */
  prepare?: (page: Page) => Promise<unknown>
}

const cleanups: (() => unknown)[] = []

/** The state after the sign-up, to which `reopen` returns. */
let initial: { viewport: ViewportSize; stored: { name: string; value: string }[]; faults: Faults }

/** Starts Nuvra and signs a new user in. A file calls this once, and `stopAll` after its tests. */
export async function startAsNewUser({
  faults,
  env = {},
  prepare,
  ...options
}: Options = {}): Promise<NewUser> {
  const home = await createHome()
  cleanups.push(home.remove)
  const appEnv = { ...env }
  if (faults) {
    const server = await testServer({ faults })
    cleanups.push(() => server.close())
    appEnv['NUVRA_API_URL'] = await server.listen({ host: '127.0.0.1', port: 0 })
  }
  const [browser, app] = await Promise.all([launchBrowser(), startApp(home.folder, appEnv)])
  cleanups.push(
    () => app.stop(),
    () => browser.close(),
  )
  const viewport = options.size ?? { width: 1440, height: 900 }
  const context = await browser.newContext({ viewport, reducedMotion: 'reduce' })
  const page = await context.newPage()
  // A request that a test still handles when the browser closes must not count as an error.
  cleanups.push(() => page.isClosed() || page.unrouteAll({ behavior: 'ignoreErrors' }))
  await prepare?.(page)
  await page.goto(app.address)
  await signUp(page)

  initial = { viewport, stored: await page.localStorage.items(), faults: faults ?? {} }
  return { page, app, home: home.folder }
}

export async function stopAll(): Promise<void> {
  for (const cleanUp of cleanups.splice(0).reverse()) await cleanUp()
}

const stopFaults = () => Object.assign(initial.faults, { delay: undefined, refuse: undefined })

/**
 * Loads Nuvra again, in the state after the sign-up: without tabs, drafts, open panels and settings of earlier tests.
 */
export async function reopen(page: Page, route = '/'): Promise<void> {
  stopFaults()
  for (const other of page.context().pages()) if (other !== page) await other.close()
  await page.setViewportSize(initial.viewport)
  await page.emulateMedia({ reducedMotion: 'reduce' })
  const { origin } = new URL(page.url())
  await page.goto('about:blank')
  // Clears the storage only now, since the old window has stored its pending changes as it closed.
  const script = await page.addInitScript((stored) => {
    sessionStorage.clear()
    localStorage.clear()
    // Otherwise Nuvra would restore the deleted values from here, as after a crash.
    indexedDB.deleteDatabase('nuvra-storage-copy')
    for (const { name, value } of stored) localStorage.setItem(name, value)
  }, initial.stored)
  await page.goto(`${origin}/#${route}`)
  await script.dispose()
}

/** Returns a function that sends requests to the server as the signed-in user, also after the window has closed. */
export async function restClient(page: Page) {
  const { address, authorization } = await page.evaluate(async () => {
    const { nuvra } = window as unknown as { nuvra: NuvraBridge }
    const { access } = JSON.parse((await nuvra.auth.get()) ?? '{}') as { access?: string }
    const address = document.querySelector<HTMLMetaElement>('meta[name="nuvra-api"]')?.content ?? ''
    return { address, authorization: `Bearer ${access}` }
  })
  return async function send<T>(method: string, path: string, body?: object): Promise<T> {
    const content = body && { body: JSON.stringify(body) }
    const headers = { authorization, ...(body && { 'content-type': 'application/json' }) }
    const response = await fetch(address + path, { method, headers, ...content })
    const text = await response.text()
    if (!response.ok) throw new Error(`${method} ${path}: ${response.status} ${text}`)
    return (text ? JSON.parse(text) : undefined) as T
  }
}

interface Space {
  id: string
  pages: { id: string; typeId: string }[]
}

function rowType(typeId: string) {
  const type = rowTypes.find(({ name }) => name === typeId)
  if (!type) throw new Error(`${typeId} has no rows`)
  return type
}

/** Replaces the user's page of this type by a new one with these rows, and opens it with `reopen`. */
export async function openNewPage(page: Page, typeId: string, rows = exampleRows(typeId)): Promise<void> {
  const { path, list } = rowType(typeId)
  stopFaults()
  const send = await restClient(page)
  const [space] = await send<Space[]>('GET', '/api/spaces/')
  const name = FIRST_PAGES.find((each) => each.typeId === typeId)?.name ?? ''
  for (const old of space?.pages ?? [])
    if (old.typeId === typeId) await send('DELETE', `/api/pages/${old.id}/`)
  const { id } = await send<{ id: string }>('POST', '/api/pages/', { spaceId: space?.id, typeId, name })
  await send('PUT', `${path}bulk/?page=${id}`, { [list]: rows })
  await reopen(page, `/p/${id}`)
  await page.getByRole('heading', { name, level: 1 }).waitFor()
}

/** Returns the example rows that the page of a new user has. */
export function exampleRows(typeId: string): object[] {
  const type = rowType(typeId)
  const accepted = ['is_sample', 'created_at', ...Object.keys(type.fields)]
  return type
    .samples(localDay(new Date()), noLinks)
    .map((row) => Object.fromEntries(Object.entries(row).filter(([field]) => accepted.includes(field))))
}

/** Returns what the accessibility checker finds in the elements of a selector, with the HTML of each finding. */
export async function accessibilityFaults(page: Page, selector = 'main'): Promise<string[]> {
  await page.evaluate(axe.source)
  return page.evaluate(async (within) => {
    const checker = (window as unknown as { axe: typeof axe }).axe
    const { violations } = await checker.run(within, { resultTypes: ['violations'] })
    return violations.map(({ id, nodes }) => `${id}: ${nodes.map(({ html }) => html).join(' ')}`)
  }, selector)
}

/** Types a text as soon as a field has the focus, which takes a moment on a busy machine. */
export async function typeText(page: Page, text: string): Promise<void> {
  await page.locator(':is(input:not([type=checkbox]), textarea):focus').waitFor()
  await page.keyboard.type(text)
}
