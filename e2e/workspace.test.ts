import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import axe from 'axe-core'
import type { Locator, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { createTips } from '../src/renderer/app/tips/createTips'
import { endUser, newUser, write } from './user'

/** Sidebar, search and settings: what only layout, a real pointer and real colours can show. */

let home: string
let page: Page

beforeAll(async () => {
  ;({ page, home } = await newUser({ size: { width: 1280, height: 800 } }))
  await page.getByRole('tab', { name: 'Spaces' }).click()
})
afterAll(endUser)

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: typeof name === 'string' })
const names = (kind: 'page' | 'space') =>
  page
    .getByRole('button', {
      name: kind === 'space' ? /^Actions for .* space$/ : /^Actions for .*(?<! space)$/,
    })
    .evaluateAll((actions) => actions.map((action) => action.getAttribute('aria-label')?.split(' ')[2]))

async function drag(handle: Locator, distance: number, wheel = 0) {
  await handle.hover()
  const box = await handle.boundingBox()
  const [x, y] = [(box?.x ?? 0) + 4, (box?.y ?? 0) + 8]
  await page.mouse.move(x, y)
  await page.mouse.down()
  await page.mouse.move(x, y + Math.sign(distance) * 10)
  await page.mouse.move(x, y + distance)
  if (wheel) {
    const below = async () => (await button('New space').boundingBox())?.y ?? 0
    const before = await below()
    await page.mouse.wheel(0, wheel)
    await expect.poll(below).toBe(before - wheel)
  }
  await page.mouse.up()
}

test('pages and spaces are dragged into an order that lasts', async () => {
  const pages = await names('page')
  await drag(button(`Reorder ${pages[0]}`), 70)
  const moved = [pages[1], pages[2], pages[0], ...pages.slice(3)]
  await expect.poll(() => names('page')).toEqual(moved)
  // What the wheel scrolls meanwhile counts, too.
  await page.setViewportSize({ width: 1280, height: 420 })
  await drag(button(`Reorder ${pages[0]}`), -10, 90)
  moved.splice(2, 4, ...moved.slice(3, 5), moved[2], moved[5])
  await expect.poll(() => names('page')).toEqual(moved)
  await page.setViewportSize({ width: 1280, height: 800 })

  await button('New space').click()
  await page.getByRole('region', { name: 'New space' }).waitFor()
  const [first] = await names('space')
  await drag(button('Reorder New space'), -600)
  await expect.poll(() => names('space')).toEqual(['New', first])

  await page.reload()
  await page.getByRole('region', { name: 'New space' }).waitFor()
  expect([await names('space'), await names('page')]).toEqual([['New', first], moved])
})

test('what is typed before the search has arrived arrives in it', async () => {
  let arrive = () => {}
  const code = new Promise<void>((resolve) => (arrive = resolve))
  await page.route(/CommandPalette/, async (route) => {
    await code
    await route.continue()
  })
  await page.reload()
  await page.getByPlaceholder('What are you looking for?').click()
  await page.keyboard.type('cale')
  arrive()
  const search = page.getByRole('combobox', { name: 'Search' })
  await search.waitFor()
  await page.keyboard.type('ndar')
  await expect.poll(() => search.inputValue()).toBe('calendar')
  await page.keyboard.press('Escape')
  await page.unroute(/CommandPalette/)
})

test('the title bar gives clicks on its buttons to nobody else', async () => {
  const centre = (name: string) =>
    button(name).evaluate((element) => {
      const { x, y, width, height } = element.getBoundingClientRect()
      const met = document.elementFromPoint(x + width / 2, y + height / 2)
      return { meets: element.contains(met), opacity: getComputedStyle(element).opacity }
    })
  await expect.poll(() => centre('Close Home')).toEqual({ meets: true, opacity: '1' })
  // The bar would take the second of two quick clicks for its own, and maximise the window.
  await expect.poll(() => centre('Back')).toEqual({ meets: true, opacity: '0.5' })
})

test('the sidebar goes and comes without a gap to the page', async () => {
  await page.emulateMedia({ reducedMotion: 'no-preference' })
  await page.locator('html:not(.reduce-motion)').waitFor()
  for (const width of [0, 260]) {
    const steps = page.evaluate(async () => {
      const [aside, main] = [document.querySelector('aside'), document.querySelector('main')]
      const seen: [edge: number, gap: number][] = []
      while (seen.length < 3 || seen.at(-1)?.[0] !== seen.at(-3)?.[0] || seen[0]?.[0] === seen.at(-1)?.[0]) {
        await new Promise(requestAnimationFrame)
        const [edge = 0, next = 0] = [
          aside?.getBoundingClientRect().right,
          main?.getBoundingClientRect().left,
        ]
        seen.push([edge, edge - next])
      }
      return seen
    })
    await page.keyboard.press('Control+b')
    expect((await steps).at(-1)?.[0]).toBe(width)
    expect((await steps).filter(([, gap]) => gap !== 0)).toEqual([])
  }
})

test('what Enter has run in the search does not run again while that closes', async () => {
  await page.keyboard.press('Control+f')
  await page.keyboard.type('toggle sidebar')
  await page.keyboard.press('Enter')
  await page.keyboard.press('Enter')
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  await expect.poll(() => page.locator('[inert] > aside').count()).toBe(1)
  await page.emulateMedia({ reducedMotion: 'reduce' })
})

test('the collapsed sidebar stays over the page for as long as it is used', async () => {
  await button('Toggle sidebar').hover()
  const panel = page.locator('aside:not([inert], [inert] *)').filter({ has: page.getByRole('tablist') })
  await panel.waitFor()
  // Longer than any tip takes to come: it would lie over the switch.
  await page.waitForTimeout(600)
  await expect.poll(() => page.getByRole('tooltip').count()).toBe(0)
  await panel.getByRole('tab', { name: 'Main' }).hover()
  const row = panel.getByRole('button', { name: 'Habits', exact: true })
  await row.click({ button: 'right' })
  // The menu reaches beyond the panel and is gone once its entry is chosen.
  const entry = page.getByRole('menuitem', { name: 'Rename' })
  const box = await entry.boundingBox()
  await entry.click({ position: { x: (box?.width ?? 0) - 8, y: 8 } })
  await write(page, 'Rituals')
  await page.keyboard.press('Enter')
  await panel.getByRole('button', { name: 'Rituals', exact: true }).waitFor()
  await page.mouse.move(900, 700)
  await panel.waitFor({ state: 'detached' })
  await page.keyboard.press('Control+b')
})

test.each(['Light', 'Dark'])('everything is accessible in the theme %s', async (theme) => {
  await page.evaluate(axe.source)
  const findings = (within: string) =>
    page.evaluate(async (selector) => {
      const { violations } = await (window as unknown as { axe: typeof axe }).axe.run(selector, {
        resultTypes: ['violations'],
      })
      return violations.map(({ id, nodes }) => `${id}: ${nodes.map(({ html }) => html).join(' ')}`)
    }, within)

  const settings = page.getByRole('dialog', { name: 'Settings' })
  await page.keyboard.press('Control+f')
  await page.keyboard.type('theme')
  await page.keyboard.press('Enter')
  await settings.getByRole('button', { name: theme }).click()
  for (const section of await settings.getByRole('navigation').getByRole('button').all()) {
    await section.click()
    expect(await findings('[role=dialog]'), await section.innerText()).toEqual([])
  }
  await page.keyboard.press('Escape')
  await settings.waitFor({ state: 'detached' })

  for (const view of ['Main', 'Spaces']) {
    await page.getByRole('tab', { name: view }).click()
    expect(await findings('#root'), view).toEqual([])
  }
  await page.keyboard.press('Control+f')
  await page.getByRole('option', { name: 'Home' }).first().waitFor()
  expect(await findings('[role=dialog]')).toEqual([])
  await page.keyboard.press('Escape')

  await page.setViewportSize({ width: 390, height: 800 })
  await button('Tabs').waitFor()
  expect(await findings('#root'), 'on a phone').toEqual([])
  await page.setViewportSize({ width: 1280, height: 800 })
})

const openMenu = async (entry: string) => {
  await page.locator('[data-tour=account]').click()
  await page.getByRole('menuitem', { name: entry }).click()
}

/** What must be there for a tip to have something to point at. */
const SCENES: Record<string, () => Promise<void>> = {
  '[data-tour=home]': () => page.getByRole('tab', { name: 'Main' }).click(),
  '[data-tour=space]': () => page.getByRole('tab', { name: 'Spaces' }).click(),
  Places: () => button(/^A long weekend/).click(),
}

test('every tip finds the control that it speaks of', async () => {
  const tip = page.getByRole('region', { name: 'Tip' })
  const tours = await openMenu('Help').then(() =>
    page.getByRole('dialog').locator('.grid').getByRole('button').allInnerTexts(),
  )
  await page.keyboard.press('Escape')
  const tips = new Map([...createTips('Ctrl', false).values()].map(({ title, points }) => [title, points]))

  for (const tour of tours) {
    await openMenu('Help')
    await page.getByRole('dialog').getByRole('button', { name: tour, exact: true }).click()
    const title = await tip.getByRole('heading').innerText()
    for (const { text, target } of tips.get(title) ?? []) {
      await tip.getByText(text).waitFor()
      if (target) {
        await SCENES[target]?.()
        // Beside a control it has a side, in the corner none.
        await expect
          .poll(() => tip.getAttribute('data-side'), { message: `${title}: ${target}` })
          .toMatch(/top|bottom/)
        expect(await page.locator('[data-name][style*=outline]').count(), 'tabs and pages pointed at').toBe(0)
      }
      await tip.getByRole('button', { name: /^(Next|Done)$/ }).click()
    }
    tips.delete(title)
  }
  expect([...tips.keys()], 'tips without a tour').toEqual([])
})

test('the line around what the welcome points at on a phone lies inside the window', async () => {
  await openMenu('Help')
  await page.getByRole('dialog').getByRole('button', { name: 'Welcome to Nuvra' }).click()
  await page.setViewportSize({ width: 390, height: 800 })
  const room = await page.locator('[data-tour=phone-home][style*=outline]').evaluate((element) => {
    const { left, bottom } = element.getBoundingClientRect()
    return Math.min(left, innerHeight - bottom) - parseFloat(getComputedStyle(element).outlineOffset)
  })
  expect(room).toBeGreaterThanOrEqual(2)
  await button('Close tip').click()
  await page.setViewportSize({ width: 1280, height: 800 })
})

test('a page that has just been opened scrolls by the keyboard, wherever the focus was', async () => {
  const main = page.locator('main')
  for (const [name, key, lost] of [
    ['Dashboard', 'PageDown', false],
    ['Budget', 'End', true],
  ] as const) {
    await button(name).click()
    await expect
      .poll(() => main.evaluate((area) => area.scrollHeight - area.clientHeight))
      .toBeGreaterThan(100)
    // While a page still arrives, a lost focus goes back to where it was.
    if (lost) await page.evaluate(() => (document.activeElement as HTMLElement).blur())
    await page.keyboard.press(key)
    await expect.poll(() => main.evaluate((area) => area.scrollTop)).toBeGreaterThan(100)
  }
})

test.each(['Bookshelf', 'Budget', 'Calendar', 'Goals'])(
  '%s: a row stays while its details open and close',
  async (name) => {
    await button(name).click()
    await page.getByRole('heading', { name, level: 1 }).waitFor()
    const row = page.locator('main :is([data-row-id], [data-event])').nth(1)
    await row.hover()
    const top = () => row.evaluate((element) => Math.round(element.getBoundingClientRect().top))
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

test('the keys go on at the page or in the details that the search has opened', async () => {
  const panel = page.getByRole('complementary', { name: 'Task details' })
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
  await page.keyboard.press('Tab')
  await page.locator('main :focus').waitFor()

  // A panel that was left open takes no key of those who come back.
  await page
    .getByRole('button', { name: /^Open (?!full)/ })
    .first()
    .press('Enter')
  await panel.locator(':focus').waitFor()
  await find('Goals')
  await find('Tasks')
  await panel.waitFor()
  await page.locator('main:focus').waitFor()

  await find('Goals')
  await find('Pay the power bill')
  await panel.locator(':focus').waitFor()
  await page.keyboard.press('Escape')
  await page.locator('[data-row-id]', { hasText: 'Pay the power bill' }).locator(':focus').waitFor()
})

test('the keys for undo reach only what is being typed', async () => {
  await button('Dashboard').click()
  await button('New task').first().click()
  await write(page, 'Call')
  await page.getByRole('heading', { name: 'Dashboard' }).click()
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
  expect(await press('z')).toBe('Call')
  expect(await search.inputValue()).toBe('')
  expect(await press('z')).toBe('Call')
  await page.keyboard.press('Escape')
})

test('the way back in a browser closes the search before it leaves the page', async () => {
  const here = page.url()
  await page.keyboard.press('Control+f')
  await page.getByRole('combobox', { name: 'Search' }).waitFor()
  await page.evaluate(() => history.back())
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  expect(page.url()).toBe(here)
  await page.evaluate(() => history.back())
  await page.waitForURL((url) => url.href !== here)
})

test('a short name has no gap behind it in the breadcrumbs', async () => {
  await button('Tasks').click()
  await button('Actions for Personal space').click()
  await page.getByRole('menuitem', { name: 'Rename' }).click()
  await write(page, 'Life')
  await page.keyboard.press('Enter')
  const crumb = page.getByRole('navigation', { name: 'Breadcrumb' }).getByText('Life')
  const gap = await crumb.evaluate((element) => {
    const text = document.createRange()
    text.selectNodeContents(element)
    return element.getBoundingClientRect().width - text.getBoundingClientRect().width
  })
  expect(gap).toBeLessThan(1)
})

test('an account moves to another address by mail, and goes with all that is open', async () => {
  await openMenu('Settings')
  await button('Account').click()
  await button('Change').click()
  await page.getByLabel('New email address').fill('grace@example.org')
  await page.keyboard.press('Enter')
  await page.getByText('Check ada@example.org for a link').waitFor()

  const folder = join(home, '.local/share/nuvra/mail')
  const mail = readFileSync(join(folder, readdirSync(folder)[0] ?? ''), 'utf8')
  const tab = await page.context().newPage()
  await tab.goto(/http:\S+/.exec(mail)?.[0] ?? '')
  await tab.getByRole('button', { name: 'Use this address' }).click()
  await tab.getByText('You now sign in with grace@example.org').waitFor()
  await tab.close()
  await page.bringToFront()
  await page.evaluate(() => dispatchEvent(new Event('focus')))
  await page.getByText('grace@example.org', { exact: true }).waitFor()

  await page.getByPlaceholder('delete my account').fill('delete my account')
  await page.keyboard.press('Enter')
  await page.getByLabel('Enter your password').fill('correct horse battery 9')
  await page.keyboard.press('Enter')
  await button('Skip to the end').click()
  // The answer gets lost on its way back.
  await page.route('**/delete-account/', async (route) => {
    await route.fetch()
    await route.abort()
  })
  await button('Delete my account').click()
  const code = page.getByPlaceholder('ABCD1234')
  // The dialog gives the focus back as it goes, which only a click this quick can meet.
  const typed = async () => {
    await code.click()
    await page.keyboard.type('WXYZ')
    return code.inputValue()
  }
  await expect.poll(typed).toContain('WXYZ')
})
