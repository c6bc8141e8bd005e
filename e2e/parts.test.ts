/*
 * Builds the page with Vite into a temporary folder, serves it from there and drives it in a
 * single browser page. That page is opened once and shared, so a test that changes the window size
 * or the animation setting puts it back at its end. Layers are closed by waiting until they have
 * left the document, which keeps one step from meeting the remains of another. Only the last test
 * opens a page of its own, because it has to prepare globals before the page loads.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Browser, Locator, Page } from 'playwright-core'
import { build, preview, type PreviewServer } from 'vite'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { launchBrowser } from './browser'
import { accessibilityFaults } from './user'

/** Tests the page that shows all controls (`parts.html`), for what needs layout, a real pointer and real colours. */

let folder: string
let server: PreviewServer
let browser: Browser
let page: Page

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'nuvra-parts-'))
  const outDir = join(folder, 'page')
  await build({
    logLevel: 'error',
    build: { outDir, rolldownOptions: { input: 'src/renderer/parts.html' } },
  })
  // Port 0 lets the system pick a free port, so the address is read from the server afterwards.
  server = await preview({ logLevel: 'error', build: { outDir }, preview: { port: 0 } })
  browser = await launchBrowser()
  // The browser asks for reduced motion. Tests that need a layer to fade out press "Always
  // animate" first, and "Follow system" afterwards.
  page = await browser.newPage({ viewport: { width: 1280, height: 800 }, reducedMotion: 'reduce' })
  await page.goto(new URL('parts.html', server.resolvedUrls?.local[0]).href)
})

afterAll(async () => {
  // The page closes before the server that it was loaded from, and the folder goes last because
  // the server reads from it.
  await browser.close()
  await server.close()
  await rm(folder, { recursive: true, force: true })
})

/**
 * A string has to match the whole name, so "9:00" does not also find "19:00". A pattern is used
 * where the name goes on with a value that may change.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: typeof name === 'string' })

const findings = (within = 'body') => accessibilityFaults(page, within)

const FLOATING = '[data-radix-popper-content-wrapper]'

/** Closes the topmost layer with Escape. */
async function close(layer: Locator) {
  // Escape goes to whatever is topmost, so the given layer has to be that one, or the wait runs
  // out.
  await page.keyboard.press('Escape')
  await layer.waitFor({ state: 'detached' })
}

test.each(['Light', 'Dark'])('every control is accessible in the theme %s, open or closed', async (theme) => {
  await button(theme).click()
  expect(await findings()).toEqual([])

  for (const name of ['Menu', 'Change icon', /^Tags,/, /^Day,/, /^Zone,/]) {
    await button(name).click()
    await page.locator(FLOATING).first().waitFor()
    // The name is passed along so that a failure tells which of the five layers it belongs to.
    expect(await findings(FLOATING), String(name)).toEqual([])
    await close(page.locator(FLOATING))
  }
  await button('Dialog').click()
  expect(await findings('[role=dialog]')).toEqual([])
  await close(page.getByRole('dialog'))
})

test('a focus ring appears only when the keyboard is used', async () => {
  // A fully transparent outline, such as rgba(0, 0, 0, 0), counts as no ring.
  const rings = (control: Locator) =>
    control.evaluate(
      (element) => element.matches(':focus') && !getComputedStyle(element).outlineColor.endsWith(', 0)'),
    )
  // The click gives "Light" the focus by pointer. Tab then moves on to "Dark" by keyboard, which
  // has to show the ring.
  await button('Light').click()
  await expect.poll(() => rings(button('Light'))).toBe(false)
  await page.keyboard.press('Tab')
  await expect.poll(() => rings(button('Dark'))).toBe(true)
})

test('a list inside a dialog scrolls with the wheel, and Escape closes only the top layer', async () => {
  await button('Dialog').click()
  const dialog = page.getByRole('dialog', { name: 'New page' })
  await dialog.getByRole('button', { name: /^Hour/ }).click()
  const lastHour = button('23:00')
  // The wheel acts on what is under the pointer, so the pointer has to be over the list first.
  await button('9:00').hover()
  await page.mouse.wheel(0, 1000)
  // The window is 800 pixels high, so the last hour has come into view once its lower edge is
  // above that.
  await expect
    .poll(() => lastHour.evaluate((element) => element.getBoundingClientRect().bottom < 800))
    .toBe(true)
  // A trial does all the checks of a click without clicking. It fails if something covers the
  // entry, and leaves the list open for the next step.
  await lastHour.click({ trial: true })
  await close(lastHour)
  await expect.poll(() => dialog.isVisible()).toBe(true)
  await close(dialog)
})

test('a key press does not keep a closing layer on screen', async () => {
  await button('Always animate').click()
  await button('Change icon').click()
  // The key has to come while the layer still fades out. Sent from the test, it could be too late.
  await button('Reset').evaluate((element: HTMLElement) => {
    // Both events are sent from within the page. The timeout lets the click be handled first, so
    // the key press meets a layer that is already closing.
    element.click()
    setTimeout(() => element.dispatchEvent(new KeyboardEvent('keydown', { key: 'Shift', bubbles: true })))
  })
  await page.locator(FLOATING).waitFor({ state: 'detached', timeout: 5000 })
  await button('Follow system').click()
})

test('in a low window every panel stays inside', async () => {
  await page.setViewportSize({ width: 640, height: 400 })
  for (const name of ['Menu', 'Change icon', /^Tags,/, /^Day,/, /^Zone,/]) {
    await button(name).click()
    const panel = page.locator(`${FLOATING} > *`)
    // A panel without a box is not shown yet, which counts as outside, so the poll goes on. In
    // this window of 400 pixels, a panel that starts at 150 may be at most 250 high.
    const inside = async () => {
      const box = await panel.boundingBox()
      return box !== null && box.y >= 0 && box.y + box.height <= 400
    }
    await expect.poll(inside, { message: String(name) }).toBe(true)
    await close(panel)
  }
  await page.setViewportSize({ width: 1280, height: 800 })
})

test('on a phone the buttons of a long dialog stay visible', async () => {
  await page.setViewportSize({ width: 390, height: 240 })
  await button('Dialog').click()
  const create = button('Create page')
  // The space below the button: in a window 240 high, a lower edge at 228 leaves 12. Zero or less
  // means that the button touches the edge or is cut off.
  const room = () => create.evaluate((element) => innerHeight - element.getBoundingClientRect().bottom)
  await expect.poll(room).toBeGreaterThan(0)
  await close(create)
  await page.setViewportSize({ width: 1280, height: 800 })
})

test('a double click acts once, even if something else is under the pointer after the first click', async () => {
  await button('Always animate').click()
  const done = page.getByText('Done:')
  await button('Menu').click()
  // The second click comes while the menu is closing, and may land on the menu or on what lies
  // beneath it.
  await page.getByRole('menuitem', { name: 'Rename' }).dblclick()
  await button('Confirmation').click()
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).dblclick()
  // Renaming and deleting count once each. A second click that also acted would make the count
  // higher than 2.
  await expect.poll(() => done.innerText()).toBe('Done: 2')
  await button('Follow system').click()

  // The last day of the grid belongs to the next month, which the first click shows.
  const last = page.locator('[data-day]').last()
  const day = await last.getAttribute('data-day')
  // The first click changes the grid, so another day can lie under the pointer for the second one.
  // The day that was read before has to stay selected.
  await last.dblclick()
  await expect.poll(() => page.locator('[aria-selected=true] [data-day]').getAttribute('data-day')).toBe(day)
})

test('dragging a handle moves its row, and a plain click opens its menu', async () => {
  const names = () =>
    page
      .getByRole('textbox', { name: /^Rename/ })
      .evaluateAll((fields) => fields.map((field) => (field as HTMLInputElement).value))
  const grip = button('Reorder Writing')
  // Raw mouse moves do not scroll by themselves, and the box is measured relative to the window,
  // so the handle has to be in view first.
  await grip.scrollIntoViewIfNeeded()
  const box = await grip.boundingBox()
  const [x, y] = [(box?.x ?? 0) + 8, (box?.y ?? 0) + 8]
  await page.mouse.move(x, y)
  await page.mouse.down()
  // The pointer moves in two steps, so the row is already being dragged when it goes past the rows
  // below.
  await page.mouse.move(x, y + 20)
  await page.mouse.move(x, y + 200)
  await page.mouse.up()
  await expect.poll(() => names()).toEqual(['Client', 'Studio', 'Writing'])
  // Letting go must not count as a click that opens the menu, and no row may keep the shift it had
  // during the drag.
  await expect.poll(() => page.locator(FLOATING).count()).toBe(0)
  await expect.poll(() => page.locator('[data-reorder-id][style*=transform]').count()).toBe(0)

  await button('Reorder Writing').click()
  await page.locator(FLOATING).getByRole('button', { name: 'Move up' }).click()
  await expect.poll(() => names()).toEqual(['Client', 'Writing', 'Studio'])
})

test('a field shows as many pills as fit into its line, and counts the others', async () => {
  const field = button(/^Tags on a line/)
  // One pill is shown and two are counted, so the field holds three tags.
  await expect.poll(() => field.innerText()).toMatch(/Writing\s*\+2/)
  const pill = field.locator('[data-pill]')
  // Content wider than its box would mean that the text of the pill is cut off.
  await expect.poll(() => pill.evaluate((element) => element.scrollWidth <= element.clientWidth)).toBe(true)
})

test('the title bar and its buttons work while a dialog is open', async () => {
  const other = await browser.newPage({ viewport: { width: 1280, height: 800 } })
  // Stands in for what the desktop window offers to the page. It has to exist before the page's
  // own scripts run, and counts calls in a global that the test reads at the end.
  await other.addInitScript(`
    globalThis.minimized = 0
    globalThis.nuvra = {
      window: { minimize: async () => ++minimized, isMaximized: async () => false, onMaximizedChange: () => () => {} },
      system: { onTrayChange: () => () => {} },
    }`)
  await other.goto(page.url())
  await other.getByRole('button', { name: 'Dialog', exact: true }).click()
  const dialog = other.getByRole('dialog')
  await dialog.getByRole('textbox').first().click()
  // This click lands on the title bar and must leave the dialog open, unlike the one further down
  // at a height of 60.
  await other.mouse.click(400, 20)
  // An open dialog hides the rest of the page from assistive technology, so the search has to
  // include hidden buttons.
  await other.getByRole('button', { name: 'Minimise', includeHidden: true }).last().click()
  // The text goes to whatever has the focus, so it reaches the field only if neither click took
  // the focus away.
  await other.keyboard.type('Home')
  await expect.poll(() => dialog.getByRole('textbox').first().inputValue()).toContain('Home')
  await expect.poll(() => other.evaluate('minimized')).toBe(1)
  await other.mouse.click(400, 60)
  await dialog.waitFor({ state: 'detached' })
  await other.close()
})
