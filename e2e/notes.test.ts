/*
 * Types, drags, pastes and undoes in the note editor like a user and compares the texts of its
 * blocks. A block's text is a `textarea` outside the header, which `fields` finds for actions and
 * `texts` reads for comparison. `openNote` stores a note with given lines and waits until they are
 * shown, so a test can act at once. Comparisons poll, because the editor and the server may lag
 * behind the keys. All tests share one window and one account.
 */
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { accessibilityFaults, stopAll, startAsNewUser, openNewPage, typeText } from './user'

let page: Page

beforeAll(async () => {
  ;({ page } = await startAsNewUser({ size: { width: 1280, height: 800 } }))
})

afterAll(stopAll)

const fields = () => page.locator('textarea:not(header *)')
/**
 * Reads all values in a single call, so the list can't mix states from before and after a change.
 */
const texts = () =>
  page.evaluate<string[]>(
    `Array.from(document.querySelectorAll('textarea:not(header *)'), ({ value }) => value)`,
  )
const untilSaved = () => page.getByText(/^Saved \d\d:\d\d$/).waitFor()

/** So many lines that the block menu barely has room below them. */
const LINES = Array.from({ length: 9 }, (_, index) => `Line ${index}`)

/** Opens a stored note with these lines. */
async function openNote(...lines: string[]) {
  // The ids come from the position, so equal lines still get different ones.
  const blocks = lines.map((text, index) => ({ id: `b-${index}`, type: 'text', text }))
  await openNewPage(page, 'notes', [{ title: 'Plans', sheets: [{ id: 'sh-1', name: '', blocks }] }])
  await page.getByRole('heading', { name: 'Plans' }).click()
  // Returns only when the note is shown exactly as stored, which keeps keys from arriving too
  // early.
  await expect.poll(texts).toEqual(lines)
}

test('a new note is complete after a reload in the middle of a word', async () => {
  await openNewPage(page, 'notes', [])
  // Changes only the hash, so the new note opens without another load.
  await page.evaluate('location.hash += "/n/new"')
  await typeText(page, 'Plans')
  await fields().first().click()
  await page.keyboard.type('Clay, tools and apr')
  // Follows the last letter directly, so the text must not depend on a later save.
  await page.reload()
  await expect.poll(texts).toEqual(['Clay, tools and apr'])
  await fields().first().click()
  // The click may land anywhere in the text, and the word is to be completed at its end.
  await page.keyboard.press('End')
  await page.keyboard.type('ons')
  await untilSaved()
  // This reload comes after a save, so it checks the stored note. The first one checked unfinished
  // typing.
  await page.reload()
  await expect.poll(texts).toEqual(['Clay, tools and aprons'])
})

test('a note that is open when the window loads shows its own icon', async () => {
  await openNewPage(page, 'notes')
  await page.getByRole('heading', { name: 'Portfolio site' }).click()
  const icon = page.getByRole('main').locator('header .lucide-rocket')
  await icon.waitFor()
  // After the reload the note is opened directly, without the list in which it was clicked before.
  await page.reload()
  await icon.waitFor()
})

test('no key is lost when fast typing creates new blocks', async () => {
  await openNote('Clay, tools and aprons')
  await fields().first().click()
  await page.keyboard.press('End')
  await page.keyboard.press('Enter')
  // “- ” turns the line into a list entry and disappears, and the empty entry ends the list. “---”
  // becomes a block without a text field, and “below” lands in the one after it. That leaves four
  // fields.
  await page.keyboard.type('- one\ntwo\n\n---below')
  await expect.poll(() => texts()).toEqual(['Clay, tools and aprons', 'one', 'two', 'below'])
})

test('undo and redo restore what was typed, also across blocks', async () => {
  await openNote('Clay', 'below')
  const before = await texts()
  await fields().last().click()
  // Typing in front of “below” and pressing Enter splits the line into “right ” and “below”.
  await page.keyboard.press('Home')
  await page.keyboard.type('right ')
  await page.keyboard.press('Enter')
  // The first undo joins the line again, the second takes back the typed word.
  for (const key of ['Control+z', 'Control+z']) await page.keyboard.press(key)
  await expect.poll(texts).toEqual(before)
  // One more redo than there were undos. The third finds nothing to restore and must change
  // nothing.
  for (const key of ['Control+y', 'Control+y', 'Control+y']) await page.keyboard.press(key)
  await expect.poll(texts).toEqual([...before.slice(0, -1), 'right ', 'below'])
})

test('undo restores a word that was dragged or replaced, and selects it', async () => {
  await openNote('Aprons', 'Kiln', 'Clay')
  const [from, to] = [fields().nth(-2), fields().last()]
  const before = await texts()
  // In the browser used here, the selection's text includes what is selected inside a text field.
  const state = async () => [await texts(), await page.evaluate<string>('getSelection().toString()')]
  const corner = { position: { x: 8, y: 12 } }
  // Selects the word under the pointer, which is then dragged.
  await from.dblclick(corner)
  // The target lies to the right of the short word, so the drop goes to its end: “Clay” becomes
  // “ClayKiln”, and the line it came from stays empty.
  await from.dragTo(to, { sourcePosition: corner.position, targetPosition: { x: 300, y: 12 } })
  await expect.poll(texts).toEqual([...before.slice(0, -2), '', 'ClayKiln'])
  await page.keyboard.press('Control+z')
  await expect.poll(state).toEqual([before, 'Kiln'])
  // Replaces the word that the undo has just selected, so this also proves that the selection is
  // real.
  await page.keyboard.type('Kit')
  await page.keyboard.press('Control+z')
  await expect.poll(state).toEqual([before, 'Kiln'])
})

test('a word stays whole while an input method composes it', async () => {
  await openNote('Aprons')
  // Playwright's keyboard can't leave a composition open, so the browser's own protocol is used.
  const input = await page.context().newCDPSession(page)
  await page.getByLabel('Write here').click()
  const compose = (text: string) =>
    input.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length })
  // As normal typing this would start a list. During a composition it must stay plain text,
  // because the input method is about to replace it.
  await compose('- ')
  await compose('にほん')
  // A save falls into the open composition and must not end it or alter the text.
  await untilSaved()
  expect((await texts()).at(-1)).toBe('にほん')
  // Completes the composition: the final word takes the place of the one in progress.
  await input.send('Input.insertText', { text: '日本' })
  await page.keyboard.type('!')
  await expect.poll(async () => (await texts()).at(-1)).toBe('日本!')
})

test('a block that is dragged to the top keeps the cursor', async () => {
  await openNote('Clay', 'Aprons', 'Kiln')
  const order = await texts()
  // The cursor is put at the end of the block that will be moved, which the “!” at the end of the
  // test relies on.
  await fields().last().click()
  await page.keyboard.press('End')
  const grip = page.getByRole('button', { name: /^Move block/ }).last()
  // Both places are measured before the mouse button goes down, since blocks may shift during the
  // drag.
  const [from, to] = [await grip.boundingBox(), await fields().first().boundingBox()]
  if (!from || !to) throw new Error('Nothing to drag')
  await page.mouse.move(from.x + 12, from.y + 12)
  await page.mouse.down()
  // A short move in several steps comes first, so that the drag has begun before the pointer heads
  // for the top.
  await page.mouse.move(from.x + 12, from.y - 30, { steps: 4 })
  await page.mouse.move(from.x + 12, to.y, { steps: 8 })
  await page.mouse.up()
  const moved = order.at(-1) ?? ''
  await expect.poll(texts).toEqual([moved, ...order.slice(0, -1)])
  // Typed without a click. It lands behind the moved text only if focus and cursor have moved
  // along.
  await typeText(page, '!')
  await expect.poll(async () => (await texts())[0]).toBe(`${moved}!`)
})

test('text that two windows type into one line is merged, and the cursor stays in place', async () => {
  await openNote('Clay', 'Aprons')
  // A page of the same context has the same account, so both windows edit the same stored note.
  const other = await page.context().newPage()
  await other.goto(page.url())
  const line = other.locator('textarea:not(header *)').first()
  await line.press('Home')
  await other.keyboard.type('Soon: ')
  await other.getByText(/^Saved/).waitFor()
  await fields().first().press('End')
  // Typed without waiting for the other window's words to appear here.
  await page.keyboard.type(' Ok')
  // The cursor now stands between “O” and “k”, at position 6 of “Clay Ok”.
  await page.keyboard.press('ArrowLeft')
  await untilSaved()
  await expect.poll(() => fields().first().inputValue()).toBe('Soon: Clay Ok')
  // The merge put six characters in front, so the cursor must have moved from 6 to 12. Left at 6,
  // it would put the dash before “Clay”.
  await page.keyboard.type('-')
  await expect.poll(() => fields().first().inputValue()).toBe('Soon: Clay O-k')
  await untilSaved()
  await other.close()
})

test('the first letter after a pause is kept', async () => {
  await openNote('Clay')
  await page.getByLabel('Write here').click()
  // This placeholder appears when nobody has typed for a while.
  await page.getByPlaceholder('Write something').waitFor()
  // The letters come while the placeholder is shown, so its appearance must not swallow the first
  // one.
  await page.keyboard.type('Glaze')
  await expect.poll(async () => (await texts()).at(-1)).toBe('Glaze')
})

test('the block menu opens below its line if it fits there', async () => {
  await openNote(...LINES)
  await page.setViewportSize({ width: 1280, height: 960 })
  await page.getByLabel('Write here').click()
  await page.keyboard.type('/')
  const line = await page.locator('textarea:focus').boundingBox()
  const first = () => page.getByRole('option').first().boundingBox()
  // The top of the first entry must lie below the bottom of the line with the slash.
  await expect.poll(async () => (await first())?.y).toBeGreaterThan((line?.y ?? 0) + (line?.height ?? 0))
  await page.keyboard.press('Backspace')
})

test('the arrow keys move line by line through a long text before they move to the next one', async () => {
  await openNote('Clay')
  await page.getByLabel('Write here').click()
  await page.keyboard.type('Above\n')
  // Inserted as one piece of 300 characters, which wraps into several lines within a single block.
  await page.keyboard.insertText('clay '.repeat(60))
  await page.keyboard.type('\nBelow')
  // Counts the presses within the long text. The press that reaches the block beyond it returns
  // without being counted. With three lines, the first press enters the text, two more cross it
  // and the fourth leaves, which gives 3.
  const steps = async (key: string) => {
    const [from, last] = [await page.locator('textarea:focus').inputValue(), (await texts()).length]
    let count = 0
    // The limit ends the loop if the cursor never gets out.
    for (; count < last + 9; count++) {
      await page.keyboard.press(key)
      const now = await page.locator('textarea:focus').inputValue()
      // The starting block and the long text both mean that the way isn't finished yet.
      if (now !== from && !now.startsWith('clay clay')) return count
    }
    return count
  }
  const height = await fields()
    .nth(-2)
    .evaluate((field) => field.clientHeight)
  // “Below” fills one line, so its height serves as the unit: 72 px against 24 px would be 3
  // lines.
  const lines = Math.round(
    height /
      (await fields()
        .last()
        .evaluate((field) => field.clientHeight)),
  )
  // With fewer lines the counts below would prove little about moving inside a text.
  expect(lines).toBeGreaterThan(2)
  expect(await steps('ArrowUp')).toBe(lines)
  expect(await steps('ArrowDown')).toBe(lines)
})

test('an open note is accessible while its block menu is open', async () => {
  await openNote('Clay')
  await page.getByLabel('Write here').click()
  await page.keyboard.type('# Day')
  await page.getByLabel('Write here').click()
  // Leaves a heading, a task and a menu on screen together, so that one check covers them all.
  await page.keyboard.type('[] Aprons\n\n/li')
  await page.getByRole('listbox').waitFor()
  expect(await accessibilityFaults(page)).toEqual([])
})

test('in a low window the first entry of the block menu is visible', async () => {
  await openNote(...LINES)
  await page.setViewportSize({ width: 390, height: 430 })
  await page.getByLabel('Write here').click()
  await page.keyboard.type('/')
  const first = page.getByRole('listbox').getByRole('option').first()
  await expect
    .poll(() =>
      first.evaluate((option) => {
        const { x, y } = option.getBoundingClientRect()
        // Asks what is really painted just inside the entry's corner. If the entry is covered or
        // outside the window, another element or `null` comes back, and `contains` is false for
        // both.
        return option.contains(document.elementFromPoint(x + 20, y + 4))
      }),
    )
    .toBe(true)
})

test('each line that is typed at the end of a long note stays above the footer', async () => {
  await openNote('Clay')
  await page.getByLabel('Write here').click()
  // Makes the note longer than the window before the single lines are typed.
  await page.keyboard.insertText('\n'.repeat(40))
  for (const line of ['pears', 'a card', 'salt', 'glue']) {
    await page.keyboard.press('Enter')
    await page.keyboard.type(line)
    // Space between the active line and the footer. A negative number means that the line reaches
    // beneath it.
    const room = await page.evaluate<number>(
      `document.querySelector('main footer').getBoundingClientRect().top - document.activeElement.getBoundingClientRect().bottom`,
    )
    // Not polled: the note must have scrolled by the time the line has been typed. The second
    // argument names the line in a failure.
    expect(room, line).toBeGreaterThanOrEqual(0)
  }
})

test('a capture can be written from anywhere, and the shortcut begins another one each time', async () => {
  await openNewPage(page, 'notes')
  const headings = () => page.getByRole('article').getByRole('heading').allInnerTexts()
  // The search is open and has the focus, so the shortcut must work from inside a dialog.
  await page.keyboard.press('Control+f')
  await page.getByRole('dialog').waitFor()
  await page.keyboard.press('Control+q')
  await page.keyboard.type('Ask for gr')
  // A capture has two fields outside the header, the title and the text below it.
  await expect.poll(texts).toEqual(['Ask for gr', ''])
  // Begins an empty capture although another one is open. That one must be kept, as the list at
  // the end shows.
  await page.keyboard.press('Control+q')
  await page.keyboard.type('Round cor')
  await expect.poll(texts).toEqual(['Round cor', ''])
  await page.reload()
  await expect.poll(texts).toEqual(['Round cor', ''])
  await page.locator('main').getByRole('button', { name: 'Quick capture', exact: true }).click()
  // The newer capture comes first.
  await expect.poll(headings).toEqual(['Round cor', 'Ask for gr'])
})

async function openCapture() {
  await openNewPage(page, 'notes')
  await page.keyboard.press('Control+q')
  // Two empty fields mean that the capture is ready for typing, with the cursor in its title.
  await expect.poll(texts).toEqual(['', ''])
}

test('lines that are pasted into the title of a capture are joined, and undo reverts that', async () => {
  await openCapture()
  // The first Enter leads from the title to the text. The second is an ordinary line break there.
  await page.keyboard.type('Trip: \nOslo\nBergen')
  // Cuts the whole text, goes back to the title and pastes at its end. The line break between the
  // two names becomes a space, as a title has only one line.
  for (const key of ['Control+a', 'Control+x', 'Shift+Tab', 'End', 'Control+v'])
    await page.keyboard.press(key)
  await expect.poll(texts).toEqual(['Trip: Oslo Bergen', ''])
  await page.keyboard.press('Control+z')
  // Only the paste is taken back. The cut came before it, so the text field stays empty.
  await expect.poll(texts).toEqual(['Trip: ', ''])
  await page.keyboard.press('Control+y')
  await expect.poll(texts).toEqual(['Trip: Oslo Bergen', ''])
})

test('undo scrolls to the text that it changes', async () => {
  await openCapture()
  await page.keyboard.type('Trip\n')
  // A text of 99 lines in one field makes the page long enough to scroll.
  await page.keyboard.insertText('More\n'.repeat(99))
  await page.keyboard.press('Control+Home')
  // The change is made at the top of the text, and the cursor then goes to the far end.
  await page.keyboard.type('Top')
  await page.keyboard.press('Control+End')
  const place = () => page.evaluate<number>(`document.querySelector('main').scrollTop`)
  // Makes sure that the top is out of view, or the last check would pass without any scrolling.
  await expect.poll(place).toBeGreaterThan(500)
  await page.keyboard.press('Control+z')
  await expect.poll(texts).toEqual(['Trip', 'More\n'.repeat(99)])
  // The undo removed “Top” from the beginning, so the page must have come back up to it.
  await expect.poll(place).toBeLessThan(100)
})
