/*
 * Drives the trips page and its link to the budget page: saving typed text, accessibility, photos
 * and expenses. All tests share one browser page and one user, and each starts by opening a new
 * page of trips with openTrip. Where the layout or the number of visible rows matters, a test sets
 * the window size itself.
 */
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { accessibilityFaults, stopAll, startAsNewUser, openNewPage, typeText } from './user'

let page: Page

beforeAll(async () => {
  ;({ page } = await startAsNewUser({ size: { width: 1280, height: 800 } }))
})

afterAll(stopAll)

const button = (name: string) => page.getByRole('button', { name, exact: true })
const field = (name: string) => page.getByRole('textbox', { name })
/**
 * A part of the name is enough here, unlike in button(), so a card is also found when its name
 * goes on after the title.
 */
const card = (title: string) => page.getByRole('button', { name: title })

/** Opens a new page with a trip of this title or, without a title, with the example. */
async function openTrip(title?: string) {
  await openNewPage(page, 'trips', title ? [{ title }] : undefined)
  await card(title ?? 'A long weekend').click()
}

/** Shows the expenses of this page on the budget page as well. */
async function sendToBudget() {
  await page.getByRole('tab', { name: 'Expenses' }).click()
  await button('Send them to a Budget page').click()
  await page.getByRole('switch', { name: 'Send to a Budget page' }).click()
  await page.keyboard.press('Escape')
}

test('a half typed name is saved before a reload, also the name of an example', async () => {
  await openTrip()
  // There is no Enter and no change of focus before the reload, so the field itself has to save
  // what is typed.
  await field('Trip name').fill('Порту + Dou')
  await page.reload()
  await card('Порту + Dou').waitFor()
  expect(await field('Trip name').inputValue()).toBe('Порту + Dou')
})

test.each([1280, 390])('every section is accessible at %i px', async (width) => {
  await openTrip()
  await page.setViewportSize({ width, height: 800 })
  for (const section of ['Plan', 'Places', 'Expenses', 'Packing', 'Notes']) {
    const tab = page.getByRole('tab', { name: section })
    await tab.click()
    // Without this wait the check could still look at the section before.
    await expect.poll(() => tab.getAttribute('aria-selected')).toBe('true')
    expect(await accessibilityFaults(page), section).toEqual([])
  }
})

test('Enter ends a name without answering the question that follows, and the next trip opens at its top', async () => {
  await openTrip()
  await page.setViewportSize({ width: 1280, height: 500 })
  await page.getByRole('tab', { name: 'Plan' }).click()
  await field('Trip name').fill('Porto')
  await page.keyboard.press('Enter')
  // This click works only if the question is still open, so the Enter above must not have answered
  // it.
  await page.getByRole('button', { name: 'Keep them' }).click()
  await page.getByRole('button', { name: 'New trip' }).click()
  await typeText(page, 'Rome')
  await page.keyboard.press('Enter')
  await card('Porto').click()
  // Scrolls far down in the low window. If 'Rome' kept that position, its name would be above the
  // visible part and its y too small.
  await page.getByRole('region', { name: /^Day 4/ }).scrollIntoViewIfNeeded()
  await card('Rome').click()
  await expect.poll(() => field('Trip name').inputValue()).toBe('Rome')
  await expect.poll(async () => (await field('Trip name').boundingBox())?.y).toBeGreaterThan(44)
})

test('typed text stays in its field while another window locks and unlocks the page', async () => {
  await openTrip('Rome')
  const other = await page.context().newPage()
  // Only the origin is used, so the other window starts at the root and not on this trip. It
  // shares the login, being in the same browser context.
  await other.goto(new URL(page.url()).origin)
  await other.getByRole('button', { name: 'Trips', exact: true }).first().click()
  // Chooses a menu item in the other window, then waits until the first window shows the given
  // number of 'Locked' labels: 1 after locking, 0 after unlocking.
  const press = async (item: string, locks: number) => {
    await other.getByRole('button', { name: 'Page details for Trips' }).click()
    await other.getByRole('menuitem', { name: item }).click()
    await expect
      .poll(async () => {
        // The browser dispatches this event when a window comes to the front.
        await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange', { bubbles: true })))
        return page.getByText('Locked', { exact: true }).count()
      })
      .toBe(locks)
  }
  // Without Enter the text is still being edited while the page is locked and unlocked, which is
  // the case under test.
  await field('Destination').fill('Порту + Dou')
  await press('Lock page', 1)
  await press('Unlock page', 0)
  await other.close()
  expect(await field('Destination').inputValue()).toBe('Порту + Dou')
  await field('Destination').press('Enter')
  await card('Порту + Dou').waitFor()
})

/** Returns a photo as an upright camera stores it: the top is on the left, and a tag says so. */
async function uprightPhoto() {
  // Drawn in the browser, since Node has no canvas. The picture is 2400 by 1800 with its left
  // quarter in red, and only the base64 part of the data URL is returned.
  const stored = await page.evaluate(() => {
    const canvas = document.createElement('canvas')
    Object.assign(canvas, { width: 2400, height: 1800 })
    const context = canvas.getContext('2d')
    if (context) context.fillStyle = '#ff0000'
    context?.fillRect(0, 0, 600, 1800)
    return canvas.toDataURL('image/jpeg').replace(/^.*,/, '')
  })
  const picture = Buffer.from(stored, 'base64')
  const turned = Buffer.from(
    'ffe10022' + '457869660000' + '4d4d002a00000008' + '0001' + '011200030000000100060000' + '00000000',
    'hex',
  )
  // The tag goes right behind the first two bytes, the marker that starts every JPEG file.
  return Buffer.concat([picture.subarray(0, 2), turned, picture.subarray(2)])
}

test('a photo is stored upright and smaller, on this machine', async () => {
  await openTrip('Porto')
  await page.getByRole('tab', { name: 'Places' }).click()
  await page.getByPlaceholder('A place you visited').fill('The bridge')
  await page.keyboard.press('Enter')
  const photo = { name: 'bridge.jpg', mimeType: 'image/jpeg', buffer: await uprightPhoto() }
  await page.getByLabel('Add photos').setInputFiles(photo)
  await button('Open photo').waitFor()

  await page.reload()
  await button('Open photo').click()
  const shown = page.getByRole('dialog').locator('img')
  await shown.waitFor()
  const seen = await shown.evaluate(async (image: HTMLImageElement) => {
    // Before the picture is decoded, its size and pixels may not be available.
    await image.decode()
    const context = document.createElement('canvas').getContext('2d')
    context?.drawImage(image, 0, 0)
    const [red = 0, green = 0] = context?.getImageData(100, 20, 1, 1).data ?? []
    return [image.naturalWidth, image.naturalHeight, red > 200 && green < 50]
  })
  // Turned upright, 2400 by 1800 becomes 1800 by 2400, and two thirds of that is 1200 by 1600. The
  // red quarter is then the top 400 rows, so the pixel at 100, 20 is red. The limits for red and
  // green leave room for JPEG losses.
  expect(seen).toEqual([1200, 1600, true])
})

test('an expense is also on the budget page, until its trip is deleted', async () => {
  await openTrip('Porto')
  await sendToBudget()
  await page.getByRole('textbox', { name: 'Amount' }).fill('2.50')
  await page.getByPlaceholder('What was it?').fill('Tram')
  await page.keyboard.press('Enter')
  // The mark shows that the expense has been booked, so the test can leave the page.
  await page.getByRole('img', { name: 'Also on the Budget page' }).waitFor()

  // High enough for the whole month, since the ledger renders only visible rows.
  await page.setViewportSize({ width: 1440, height: 3000 })
  const tram = page.locator('[data-row-id]', { hasText: 'Tram' })
  await button('Budget').first().click()
  await tram.waitFor()
  for (const text of ['$2.50', 'Travel', 'Trip: Porto']) expect(await tram.innerText()).toContain(text)

  await button('Trips').first().click()
  await button('Delete trip').click()
  await button('Delete').click()
  await card('Porto').waitFor({ state: 'detached' })
  await button('Budget').first().click()
  // An empty ledger that is still loading would also have no tram. Other rows must be there before
  // the count of 0 means anything.
  await page.locator('[data-row-id]').first().waitFor()
  await expect.poll(() => tram.count()).toBe(0)
})

test('after a reload the budget page gets the missing expenses, but none that was removed in the meantime', async () => {
  await openTrip('Rome')
  await page.setViewportSize({ width: 1440, height: 3000 })
  await sendToBudget()
  const ledger = '**/api/budget/transactions/?key=*'
  let isReceived = false
  await page.route(ledger, async (route) => {
    // The request reaches the server, but the page gets no answer. The server may thus have booked
    // an expense that the page still takes for missing.
    await route.fetch()
    isReceived = true
  })
  for (const name of ['Ferry', 'Taxi']) {
    await page.getByRole('textbox', { name: 'Amount' }).fill('7')
    await page.getByPlaceholder('What was it?').fill(name)
    await page.keyboard.press('Enter')
  }
  await expect.poll(() => isReceived).toBe(true)
  // Set up before the click, so that the answer to the removal cannot slip by. The reload has to
  // come after it.
  const removal = page.waitForResponse((response) => response.request().method() === 'PATCH')
  await button('Remove expense').first().click()
  await removal
  // Lets the requests for the ledger through again, so that the reloaded page can send what is
  // missing.
  await page.unroute(ledger)
  await page.reload()

  await page.getByRole('img', { name: 'Also on the Budget page' }).waitFor()
  await button('Budget').first().click()
  const booked = page.locator('[data-row-id]', { hasText: 'Trip: Rome' })
  // Exactly one row may be left: 'Ferry' was removed, and 'Taxi' must not be booked twice.
  await expect.poll(() => booked.allInnerTexts()).toEqual([expect.stringContaining('Taxi')])
})
