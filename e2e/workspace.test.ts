/*
 * Drives the sidebar, search, settings and page focus in a real browser, where positions,
 * scrolling and computed colours can be measured. The tests share one `page` and one user.
 * `reopen` resets storage, viewport and reduced motion before a test, but not what was saved on
 * the server, so a new order or name stays for the tests that follow. Most checks poll, because
 * the interface settles some time after the input.
 */
import type { Locator, Page } from 'playwright-core'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { accessibilityFaults, stopAll, startAsNewUser, reopen, typeText } from './user'

/** Tests the sidebar, the search and the settings, for what needs layout, a real pointer and real colours. */

let page: Page

beforeAll(async () => {
  ;({ page } = await startAsNewUser({ size: { width: 1280, height: 800 } }))
})
// Ends on the Spaces tab, where the tests find the buttons of pages and spaces.
beforeEach(async () => {
  await reopen(page)
  await page.getByRole('tab', { name: 'Spaces' }).click()
})
afterAll(stopAll)

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: typeof name === 'string' })
/**
 * Reads the names in document order from labels such as "Actions for Habits", taking the third
 * word. A longer name is cut to its first word: "Actions for New space space" gives "New". The
 * lookbehind keeps spaces out of the list of pages.
 */
const names = (kind: 'page' | 'space') =>
  page
    .getByRole('button', {
      name: kind === 'space' ? /^Actions for .* space$/ : /^Actions for .*(?<! space)$/,
    })
    .evaluateAll((actions) => actions.map((action) => action.getAttribute('aria-label')?.split(' ')[2]))

/**
 * Drags by `distance` pixels, downwards if positive, in two moves: -600 goes to y - 10 and then to
 * y - 600. With `wheel`, the content also scrolls under the resting pointer before the drop.
 */
async function drag(handle: Locator, distance: number, wheel = 0) {
  await handle.hover()
  const box = await handle.boundingBox()
  const [x, y] = [(box?.x ?? 0) + 4, (box?.y ?? 0) + 8]
  await page.mouse.move(x, y)
  await page.mouse.down()
  await page.mouse.move(x, y + Math.sign(distance) * 10)
  await page.mouse.move(x, y + distance)
  if (wheel) {
    // `wheel` returns before the scrolling is done, so the position of a button below the list
    // serves as the measure. From 500, a wheel of 90 must bring it to 410. An earlier release
    // would drop the item at the wrong place.
    const below = async () => (await button('New space').boundingBox())?.y ?? 0
    const before = await below()
    await page.mouse.wheel(0, wheel)
    await expect.poll(below).toBe(before - wheel)
  }
  await page.mouse.up()
}

test('pages and spaces can be dragged into a new order, which is saved', async () => {
  const pages = await names('page')
  await drag(button(`Reorder ${pages[0]}`), 70)
  // Two places down: A, B, C, D becomes B, C, A, D.
  const moved = [pages[1], pages[2], pages[0], ...pages.slice(3)]
  await expect.poll(() => names('page')).toEqual(moved)
  // Scrolling during the drag counts as well.
  await page.setViewportSize({ width: 1280, height: 420 })
  await drag(button(`Reorder ${pages[0]}`), -10, 90)
  // The pointer goes up 10 while the list scrolls by 90, so the page ends about 80 pixels further
  // down, again two places: B, C, A, D, E, F becomes B, C, D, E, A, F. The arguments are read
  // before `splice` changes the array.
  moved.splice(2, 4, ...moved.slice(3, 5), moved[2], moved[5])
  await expect.poll(() => names('page')).toEqual(moved)
  await page.setViewportSize({ width: 1280, height: 800 })

  await button('New space').click()
  await page.getByRole('region', { name: 'New space' }).waitFor()
  const [first] = await names('space')
  await drag(button('Reorder New space'), -600)
  await expect.poll(() => names('space')).toEqual(['New', first])

  // A plain reload keeps the storage and the server's data, so the order seen afterwards is the
  // saved one.
  await page.reload()
  await page.getByRole('region', { name: 'New space' }).waitFor()
  expect([await names('space'), await names('page')]).toEqual([['New', first], moved])
})

test('text that is typed before the search has loaded gets into it', async () => {
  let finishLoading = () => {}
  // Holds back the code of the search until `finishLoading` is called. The reload below makes the
  // browser request that code again.
  const code = new Promise<void>((resolve) => (finishLoading = resolve))
  await page.route(/CommandPalette/, async (route) => {
    await code
    await route.continue()
  })
  await page.reload()
  await page.getByPlaceholder('What are you looking for?').click()
  await page.keyboard.type('cale')
  finishLoading()
  const search = page.getByRole('combobox', { name: 'Search' })
  await search.waitFor()
  // The first half was typed while the code was held back, the second goes into the loaded field.
  // A lost or doubled letter would spoil "calendar".
  await page.keyboard.type('ndar')
  await expect.poll(() => search.inputValue()).toBe('calendar')
  await page.keyboard.press('Escape')
  // The page is shared, so the route would otherwise stay in place for later tests.
  await page.unroute(/CommandPalette/)
})

test('the title bar does not take clicks on its buttons', async () => {
  const centre = (name: string) =>
    button(name).evaluate((element) => {
      // Asks which element a click at the button's centre would meet. An icon inside the button
      // counts as the button, while a title bar lying over it does not.
      const { x, y, width, height } = element.getBoundingClientRect()
      const met = document.elementFromPoint(x + width / 2, y + height / 2)
      return { meets: element.contains(met), opacity: getComputedStyle(element).opacity }
    })
  await expect.poll(() => centre('Close Home')).toEqual({ meets: true, opacity: '1' })
  // Otherwise the title bar would take two quick clicks for a double click on itself, and maximise the window.
  await expect.poll(() => centre('Back')).toEqual({ meets: true, opacity: '0.5' })
})

/**
 * Turns on the motion that `reopen` switches off, and waits until Nuvra has reacted, so that the
 * next action is animated.
 */
async function animate() {
  await page.emulateMedia({ reducedMotion: 'no-preference' })
  await page.locator('html:not(.reduce-motion)').waitFor()
}

test('the sidebar closes and opens without a gap to the page', async () => {
  await animate()
  // The first key press closes the sidebar to 0 pixels, the second opens it to 260.
  for (const width of [0, 260]) {
    // The recording has to begin before the key is pressed. A handle to an object does not wait for the promise in it.
    const recording = await page.evaluateHandle(() => {
      const [aside, main] = [document.querySelector('aside'), document.querySelector('main')]
      const seen: [edge: number, gap: number][] = []
      // Stores the sidebar's right edge and its distance to the page's left edge. Zero means that
      // they touch, a negative value is a gap and a positive one an overlap.
      const measure = () => {
        const [edge = 0, next = 0] = [
          aside?.getBoundingClientRect().right,
          main?.getBoundingClientRect().left,
        ]
        seen.push([edge, edge - next])
      }
      // Over once the edge has left its first position and equals that of two measurements before.
      // So 260, 260, 260 goes on, since nothing has moved yet, while 260, 130, 0, 0, 0 ends.
      const isOver = () =>
        seen.length > 2 && seen.at(-1)?.[0] === seen.at(-3)?.[0] && seen[0]?.[0] !== seen.at(-1)?.[0]
      // Measures once before its first `await`, so the starting position is recorded before the
      // key press.
      const record = async () => {
        measure()
        while (!isOver()) {
          await new Promise(requestAnimationFrame)
          measure()
        }
        return seen
      }
      return { frames: record() }
    })
    await page.keyboard.press('Control+b')
    // Returning the promise from `evaluate` waits for the end of the recording.
    const frames = await recording.evaluate(({ frames }) => frames)
    expect(frames.at(-1)?.[0]).toBe(width)
    expect(frames.filter(([, gap]) => gap !== 0)).toEqual([])
  }
})

test('a second Enter does not run a command again while the search closes', async () => {
  await animate()
  await page.keyboard.press('Control+f')
  await typeText(page, 'toggle sidebar')
  await page.keyboard.press('Enter')
  await page.keyboard.press('Enter')
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  // One toggle leaves the sidebar inert. A second run of the command would have opened it again.
  await expect.poll(() => page.locator('[inert] > aside').count()).toBe(1)
})

test('the collapsed sidebar stays open over the page while it is used', async () => {
  await page.keyboard.press('Control+b')
  await button('Toggle sidebar').hover()
  // The collapsed sidebar stays in the document as inert, so the selector skips it. The tab list
  // tells the panel from other asides.
  const panel = page.locator('aside:not([inert], [inert] *)').filter({ has: page.getByRole('tablist') })
  await panel.waitFor()
  // Longer than any tooltip takes to appear: it would cover the switch.
  await page.waitForTimeout(600)
  await expect.poll(() => page.getByRole('tooltip').count()).toBe(0)
  await panel.getByRole('tab', { name: 'Main' }).hover()
  const row = panel.getByRole('button', { name: 'Habits', exact: true })
  await row.click({ button: 'right' })
  // The menu is wider than the panel, and the click is outside of the panel.
  const entry = page.getByRole('menuitem', { name: 'Rename' })
  const box = await entry.boundingBox()
  // Clicks 8 pixels from the right edge of the entry: at a width of 200, x is 192.
  await entry.click({ position: { x: (box?.width ?? 0) - 8, y: 8 } })
  await typeText(page, 'Rituals')
  await page.keyboard.press('Enter')
  await panel.getByRole('button', { name: 'Rituals', exact: true }).waitFor()
  // Moves the pointer away from the panel, which has to close it now that the renaming is done.
  await page.mouse.move(900, 700)
  await panel.waitFor({ state: 'detached' })
})

test.each(['Light', 'Dark'])('everything is accessible in the theme %s', async (theme) => {
  const findings = (within: string) => accessibilityFaults(page, within)
  const settings = page.getByRole('dialog', { name: 'Settings' })
  await page.keyboard.press('Control+f')
  await typeText(page, 'theme')
  await page.keyboard.press('Enter')
  await settings.getByRole('button', { name: theme }).click()
  for (const section of await settings.getByRole('navigation').getByRole('button').all()) {
    await section.click()
    // The second argument names the section when the check fails.
    expect(await findings('[role=dialog]'), await section.innerText()).toEqual([])
  }
  await page.keyboard.press('Escape')
  await settings.waitFor({ state: 'detached' })

  for (const view of ['Main', 'Spaces']) {
    await page.getByRole('tab', { name: view }).click()
    expect(await findings('#root'), view).toEqual([])
  }
  await page.keyboard.press('Control+f')
  // Waits for results, so that the check covers the list and not just an empty dialog.
  await page.getByRole('option', { name: 'Home' }).first().waitFor()
  expect(await findings('[role=dialog]')).toEqual([])
  await page.keyboard.press('Escape')

  await page.setViewportSize({ width: 390, height: 800 })
  await button('Tabs').waitFor()
  expect(await findings('#root'), 'on a phone').toEqual([])
  await page.setViewportSize({ width: 1280, height: 800 })
})

test('a page that has just been opened scrolls by keyboard, wherever the focus was', async () => {
  const main = page.locator('main')
  for (const [name, key, lost] of [
    ['Dashboard', 'PageDown', false],
    ['Budget', 'End', true],
  ] as const) {
    await button(name).click()
    // Until the content exceeds the visible area by more than 100 pixels, no key could scroll far
    // enough for the check below.
    await expect
      .poll(() => main.evaluate((area) => area.scrollHeight - area.clientHeight))
      .toBeGreaterThan(100)
    // While a page is still loading, a lost focus is restored.
    if (lost) await page.evaluate(() => (document.activeElement as HTMLElement).blur())
    await page.keyboard.press(key)
    await expect.poll(() => main.evaluate((area) => area.scrollTop)).toBeGreaterThan(100)
  }
})

test.each(['Bookshelf', 'Budget', 'Calendar', 'Goals'])(
  '%s: a row stays in place while its details open and close',
  async (name) => {
    await button(name).click()
    await page.getByRole('heading', { name, level: 1 }).waitFor()
    // On a Sunday, the week on screen has only one of the example events.
    const row = page.locator('main :is([data-row-id], [data-event])').nth(name === 'Calendar' ? 0 : 1)
    await row.hover()
    const top = () => row.evaluate((element) => Math.round(element.getBoundingClientRect().top))
    // Measured after the hover, which may itself scroll the row into view.
    const before = await top()
    await row.click({ button: 'right' })
    await page.getByRole('menuitem', { name: 'Open details' }).click()
    await page.locator('[data-panel]').waitFor()
    await expect.poll(top).toBe(before)
    await button('Close details').click()
    await page.locator('[data-panel]').waitFor({ state: 'detached' })
    await expect.poll(top).toBe(before)
  },
)

test('the keyboard continues in the page or in the details that the search has opened', async () => {
  const panel = page.getByRole('complementary', { name: 'Task details' })
  // Opens the first result whose name begins with the text, then waits for the focus: on `main`
  // itself for a page, or on an element inside an aside for details.
  const find = async (name: string) => {
    await page.keyboard.press('Control+f')
    await page.getByRole('combobox', { name: 'Search' }).fill(name)
    await page
      .getByRole('option', { name: new RegExp(`^${name}`) })
      .first()
      .waitFor()
    await page.keyboard.press('Enter')
    await page.locator('main:focus, aside :focus').waitFor()
  }
  await find('Goals')
  await find('Tasks')
  // From `main` itself, Tab must reach an element within it, which `main :focus` matches and
  // `main:focus` does not.
  await page.keyboard.press('Tab')
  await page.locator('main :focus').waitFor()

  // A panel that was left open does not take the focus when the user comes back.
  await page
    .getByRole('button', { name: /^Open (?!full)/ })
    .first()
    .press('Enter')
  await panel.locator(':focus').waitFor()
  // Leaves Tasks with its panel open and comes back. The panel must show again while the focus
  // goes to `main`.
  await find('Goals')
  await find('Tasks')
  await panel.waitFor()
  await page.locator('main:focus').waitFor()

  await find('Goals')
  await find('Pay the power bill')
  await panel.locator(':focus').waitFor()
  // Closing the details must hand the focus back to the row that they belong to.
  await page.keyboard.press('Escape')
  await page.locator('[data-row-id]', { hasText: 'Pay the power bill' }).locator(':focus').waitFor()
})

test('undo and redo change only the text that is being typed', async () => {
  await button('Dashboard').click()
  await button('New task').first().click()
  await typeText(page, 'Call')
  await page.getByRole('heading', { name: 'Dashboard' }).click()
  // `includeHidden` lets the field be read even while an open search hides the rest of the page
  // from assistive technology.
  const name = page.getByRole('textbox', { name: 'Task name', includeHidden: true })
  const press = async (...keys: string[]) => {
    for (const key of keys) await page.keyboard.press(`Control+${key}`)
    return name.inputValue()
  }
  await press('z', 'Shift+z')
  await expect.poll(() => name.inputValue()).toBe('Call')

  await press('f')
  const search = page.getByRole('combobox', { name: 'Search' })
  await search.waitFor()
  await page.keyboard.type('x')
  // The first undo takes the "x" out of the search. The second finds nothing left there and still
  // must not reach the task name behind it.
  expect(await press('z')).toBe('Call')
  expect(await search.inputValue()).toBe('')
  expect(await press('z')).toBe('Call')
  await page.keyboard.press('Escape')
})

test('going back in a browser closes the search before it leaves the page', async () => {
  await button('Tasks').click()
  await page.getByRole('heading', { name: 'Tasks', level: 1 }).waitFor()
  const here = page.url()
  await page.keyboard.press('Control+f')
  await page.getByRole('combobox', { name: 'Search' }).waitFor()
  // The first step back may only use up the entry of the search, so the address stays. The second
  // one has to change it.
  await page.evaluate(() => history.back())
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  expect(page.url()).toBe(here)
  await page.evaluate(() => history.back())
  await page.waitForURL((url) => url.href !== here)
})

test('a short name has no gap after it in the breadcrumbs', async () => {
  await button('Tasks').click()
  await button('Actions for Personal space').click()
  await page.getByRole('menuitem', { name: 'Rename' }).click()
  await typeText(page, 'Life')
  await page.keyboard.press('Enter')
  const crumb = page.getByRole('navigation', { name: 'Breadcrumb' }).getByText('Life')
  // Compares the width of the element with that of its text alone. A box of 40 pixels around a
  // text of 24 would give 16. Less than 1 allows for fractions of a pixel.
  const gap = await crumb.evaluate((element) => {
    const text = document.createRange()
    text.selectNodeContents(element)
    return element.getBoundingClientRect().width - text.getBoundingClientRect().width
  })
  expect(gap).toBeLessThan(1)
})
