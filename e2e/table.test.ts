/*
 * Drives the tasks page with mouse and keyboard, and compares what is on screen with the order,
 * values and positions worked out from it beforehand. One signed-in page is shared, and before
 * each test it is opened with the example tasks and without a sort. The locators at the top are
 * looked up anew at each use, and `boxOf` turns them into window coordinates for the mouse, on
 * which `drag` and `toHandle` build. The page updates after an action has returned, so most checks
 * poll until the expected state is reached.
 */
import type { Locator, Page } from 'playwright-core'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { accessibilityFaults, stopAll, exampleRows, startAsNewUser, openNewPage, typeText } from './user'

/** Tests what the table does with a real pointer, on the tasks page. */

let page: Page

beforeAll(async () => {
  ;({ page } = await startAsNewUser({ size: { width: 1440, height: 640 } }))
})

beforeEach(async () => {
  const tasks = exampleRows('tasks').map((task) => ({ ...task, is_sample: false }))
  await openNewPage(page, 'tasks', tasks)
  // Without a sort, the rows are in the order that dragging changes.
  await page.getByRole('button', { name: 'Sort, Due date' }).click()
  await page.getByRole('button', { name: 'Clear', exact: true }).click()
  // Closes the sort menu, which would otherwise still be open when the test begins.
  await page.keyboard.press('Escape')
})

afterAll(stopAll)

/**
 * These are functions because `page` gets its value in `beforeAll`, after this line has run.
 */
const rows = () => page.locator('[data-row-id]')
/**
 * The text may be any part of the row, in any case, so a name that is contained in another one
 * matches both rows.
 */
const row = (name: string) => rows().filter({ hasText: name })
const head = (name: string) => page.getByRole('columnheader', { name, exact: true })
const names = () => page.locator('.dt-title').allInnerTexts()
const heads = async () => (await page.getByRole('columnheader').allInnerTexts()).map((text) => text.trim())

/**
 * Adds the right edge and the vertical middle. A box at x 100 and y 200, 80 wide and 36 high, gets
 * right 180 and middle 218. The position is relative to the window, as `page.mouse` expects, and
 * is outdated once the page scrolls.
 */
async function boxOf(target: Locator) {
  const box = await target.boundingBox()
  if (!box) throw new Error('Not on screen')
  return { ...box, right: box.x + box.width, middle: box.y + box.height / 2 }
}

async function drag(from: [x: number, y: number], to: [x: number, y: number]) {
  await page.mouse.move(...from)
  await page.mouse.down()
  // First moves 6 pixels towards the target, so that the press becomes a drag before the long
  // move. An axis that does not change gets 0: from (200, 100) to (400, 100), this step goes to
  // (206, 100).
  await page.mouse.move(from[0] + Math.sign(to[0] - from[0]) * 6, from[1] + Math.sign(to[1] - from[1]) * 6)
  await page.mouse.move(...to, { steps: 4 })
  await page.mouse.up()
}

/**
 * `boxOf` needs a single match, so this relies on one handle being there for the whole table.
 */
const handle = () => page.getByRole('button', { name: 'Drag to reorder this task' })

/** Moves the pointer from a row to the handle beside it, and returns its position. */
async function toHandle(target: Locator): Promise<[x: number, y: number]> {
  const { x, middle } = await boxOf(target)
  await page.mouse.move(x + 30, middle)
  await page.mouse.move(x + 5, middle)
  // The handle has to have arrived at this row before the pointer goes to it. A precision of -1
  // allows a difference of less than 5 pixels.
  await expect.poll(async () => (await boxOf(handle())).middle).toBeCloseTo(middle, -1)
  await page.mouse.move(x - 12, middle)
  return [x - 12, middle]
}

async function moveStatus() {
  const [status, priority] = [await boxOf(head('Status')), await boxOf(head('Priority'))]
  // Grabs Status near its left end and drops it just before the right end of Priority, so that it
  // lands behind that column.
  await drag([status.x + 20, status.middle], [priority.right - 10, status.middle])
}

test('columns can be moved and resized by their headers, and stay so after a reload', async () => {
  const before = await heads()
  await moveStatus()
  const [name = '', ...others] = before.filter((label) => label !== 'Status').slice(1)
  // Works out the new order. From A, Name, Due date, Status, Priority, Effort, the others are Due
  // date, Priority, Effort, and Status goes in after Priority: A, Name, Due date, Priority,
  // Status, Effort.
  const moved = [before[0], name, ...others.toSpliced(others.indexOf('Priority') + 1, 0, 'Status')]
  await expect.poll(() => heads()).toEqual(moved)

  const due = await boxOf(head('Due date'))
  const dueWidth = async () => (await boxOf(head('Due date'))).width
  // The pointer takes the header 1 pixel inside its right edge and moves 60 pixels, which is the
  // growth expected below, to within half a pixel.
  await drag([due.right - 1, due.middle], [due.right + 59, due.middle])
  await expect.poll(dueWidth).toBeCloseTo(due.width + 60, 0)
  await page.reload()
  await rows().first().waitFor()
  await expect.poll(() => heads()).toEqual(moved)
  await expect.poll(dueWidth).toBeCloseTo(due.width + 60, 0)
})

test('a row can be dragged by the handle beside it, together with its subtasks', async () => {
  // High enough that the table does not scroll during the drag.
  await page.setViewportSize({ width: 1440, height: 800 })
  const list = await names()
  const dragged = 'Essay on city trees'
  await row(dragged).getByRole('button', { name: 'Show subtasks' }).click()
  await page.getByText('Make an outline').waitFor()
  // The row two places further down. If there is none, the empty name would match every row, and
  // `boxOf` would fail.
  const target = list[list.indexOf(dragged) + 2] ?? ''
  const to = await boxOf(row(target))
  const [x, y] = await toHandle(row(dragged))
  // Ends 20 pixels below the middle of the target, so that the row is dropped after it and not
  // before.
  await drag([x, y], [x, to.middle + 20])

  const expected = list.filter((name) => name !== dragged)
  // With D dragged in the list D, B, C, E, the target is C and the result is B, C, D, E.
  expected.splice(expected.indexOf(target) + 1, 0, dragged)
  await expect.poll(names).toEqual(expected)
  const subtask = await boxOf(page.getByText('Make an outline'))
  expect(subtask.y).toBeGreaterThan((await boxOf(row(dragged))).middle)
  // Once the drop is finished, no block may still be shifted from its place.
  await expect.poll(() => page.locator('.dt-block[style*=transform]').count()).toBe(0)
})

test("undo after a drag in a sorted table restores the sort, even if the drag did not change the page's own order", async () => {
  // The page's own order is Clay, Kiln, Aprons, while the due dates sort Kiln first. Dragging Kiln
  // below Clay therefore leads back to the page's own order, and what changes is the sort.
  await openNewPage(page, 'tasks', [
    { title: 'Clay', due_date: '2030-01-02' },
    { title: 'Kiln', due_date: '2030-01-01' },
    { title: 'Aprons', due_date: '2030-01-03' },
  ])
  const [sorted, dragged] = [
    ['Kiln', 'Clay', 'Aprons'],
    ['Clay', 'Kiln', 'Aprons'],
  ]
  await expect.poll(names).toEqual(sorted)
  // The label of the checkbox names the opposite action, so "not done" is offered while the task
  // is done.
  const isDone = () => page.getByRole('checkbox', { name: 'Mark "Aprons" not done' }).isVisible()
  await page.getByRole('checkbox', { name: 'Mark "Aprons" done' }).click()
  const { middle } = await boxOf(row('Clay'))
  const [x, y] = await toHandle(row('Kiln'))
  await drag([x, y], [x, middle + 12])
  await expect.poll(names).toEqual(dragged)

  // Aprons was completed first and Kiln dragged second. The first undo brings back the sort and
  // leaves Aprons done, the second one takes that back too, and the two redos repeat both steps in
  // their first order.
  for (const [key, order, done] of [
    ['Control+z', sorted, true],
    ['Control+z', sorted, false],
    ['Control+y', sorted, true],
    ['Control+y', dragged, true],
  ] as const) {
    await page.keyboard.press(key)
    await expect.poll(async () => [await names(), await isDone()]).toEqual([order, done])
  }

  // A later sort stays.
  await head('Name').click({ button: 'right' })
  await page.getByRole('menuitem', { name: 'Sort ascending' }).click()
  // The keys below are meant for the page, so the menu has to be gone first.
  await page.getByRole('menu').waitFor({ state: 'detached' })
  // Two undos go back past the drag to the completed task. The sort chosen since then must survive
  // both.
  await page.keyboard.press('Control+z')
  await page.keyboard.press('Control+z')
  await expect.poll(isDone).toBe(false)
  expect(await page.getByRole('button', { name: 'Sort, Title' }).isVisible()).toBe(true)
})

test('dragging a row to the bottom of the window scrolls the table to its end', async () => {
  const list = await names()
  const [dragged, last] = [row(list[0] ?? ''), row(list.at(-1) ?? '')]
  const [x, y] = await toHandle(dragged)
  // The steps are written out here because `drag` would release the button at once, and the table
  // scrolls while the button is held.
  await page.mouse.down()
  await page.mouse.move(x, y + 20)
  // Five pixels above the bottom of a window 640 pixels high. The pointer then rests there while
  // the table goes on scrolling.
  await page.mouse.move(x, 635)
  await expect.poll(async () => (await boxOf(dragged)).y - (await boxOf(last)).y).toBeGreaterThan(0)
  // While the table scrolls under a resting pointer, the handle has to stay level with the dragged
  // row.
  await expect
    .poll(async () => (await boxOf(handle())).middle - (await boxOf(dragged)).middle)
    .toBeCloseTo(0, -1)
  await page.mouse.up()
})

test('Tab scrolls to the cell that it opens, in both directions', async () => {
  // In a window this narrow the columns do not all fit, so Tab has something to scroll to.
  await page.setViewportSize({ width: 1100, height: 640 })
  const task = rows().first()
  const view = await boxOf(page.locator('.dt-scroller'))
  await task.locator('[data-label=Effort]').click()
  await page.keyboard.press('Tab')
  const note = page.getByRole('textbox', { name: 'Note' })
  await expect.poll(async () => (await boxOf(note)).right).toBeLessThan(view.right)
  const edited = () => task.locator('[data-editing]').getAttribute('data-label')
  // Goes back one cell at a time. Each round waits until another cell is edited, or the loop would
  // read the old label and press the key once too often.
  for (let label = await edited(); label !== 'Status'; label = await edited()) {
    await page.keyboard.press('Shift+Tab')
    await expect.poll(edited).not.toBe(label)
  }
  const [name, status] = [task.locator('.dt-name'), task.locator('[data-label=Status]')]
  // A difference below 0 would mean that the Status cell is partly covered by the name, which
  // keeps its place at the left.
  await expect.poll(async () => (await boxOf(status)).x - (await boxOf(name)).right).toBeGreaterThanOrEqual(0)
  await page.keyboard.press('Escape')
})

test('a click on a fully visible cell does not scroll the table', async () => {
  await page.setViewportSize({ width: 1100, height: 640 })
  const cell = rows().first().locator('[data-label=Effort]')
  const box = page.locator('.dt-scroller')
  const [{ right }, view] = [await boxOf(cell), await boxOf(box)]
  // Scrolls until the cell ends just before the edge, where the table fades out.
  const scroll = (by: number) =>
    box.evaluate((element, more) => {
      element.scrollBy(more, 0)
      return element.scrollLeft
    }, by)
  // Leaves 4 pixels between cell and edge. If the cell ends at 1180 and the view at 1090, it
  // scrolls by 94, and the cell then ends at 1086.
  const offset = await scroll(right + 4 - view.right)
  await cell.click()
  // Waits until this very cell is edited. Before that, an unchanged offset would prove nothing.
  await cell.and(page.locator('[data-editing]')).waitFor()
  await expect.poll(() => scroll(0)).toBe(offset)
  await page.keyboard.press('Escape')
})

test('the next cell is scrolled into view, even if a new name has sorted its row to the other end', async () => {
  await page.setViewportSize({ width: 1440, height: 560 })
  const sort = page.getByRole('button', { name: /^Sort/ })
  const menu = page.getByRole('dialog')
  await sort.click()
  await menu.getByRole('button', { name: 'Add sort' }).click()
  await page.getByRole('button', { name: 'Title', exact: true }).click()
  await page.keyboard.press('Escape')
  await menu.waitFor({ state: 'detached' })
  await page.locator('.dt-scroller').evaluate((box) => box.scrollTo(0, box.scrollHeight))
  // Completed tasks stay at the end.
  const open = rows().filter({ has: page.getByRole('checkbox', { checked: false }) })
  const last = await open.last().locator('.dt-title').innerText()
  await row(last).locator('.dt-title').click()
  // A digit sorts before letters, so the last open task jumps to the top while the table is
  // scrolled to its end.
  await page.getByRole('textbox', { name: 'Name' }).fill('1st')
  await page.keyboard.press('Tab')
  const cell = row('1st').locator('[data-editing]')
  const top = (await boxOf(head('Status'))).y
  // A cell still above the visible rows would be higher than the header. The opened cell must be
  // below the header's top edge.
  await expect.poll(async () => (await boxOf(cell)).y).toBeGreaterThan(top)
  await page.keyboard.press('Escape')
  await row('1st').locator('.dt-title').click()
  // The old name and the sort are put back, so that the test leaves the table as it found it.
  await page.getByRole('textbox', { name: 'Name' }).fill(last)
  await page.keyboard.press('Enter')
  await sort.click()
  await menu.getByRole('button', { name: 'Clear', exact: true }).click()
  await page.keyboard.press('Escape')
})

test('after a value is picked, the keyboard continues from its cell, also in a new row', async () => {
  // With Status behind Priority, the cell after the due date is Priority, which the last Tab has
  // to open.
  await moveStatus()
  await page.getByRole('button', { name: 'Add a new task' }).click()
  await typeText(page, 'Buy a stamp')
  await page.keyboard.press('Tab')
  const cell = (label: string) => row('Buy a stamp').locator(`[data-label="${label}"]`)
  // The first cell after the name is the due date.
  await page.locator('[data-day]:focus').waitFor()
  // Moves from the focused day to another one and picks it.
  for (const key of ['ArrowDown', 'Enter']) await page.keyboard.press(key)
  // The focus has to return to the cell itself when the calendar closes, or the next Tab would
  // start elsewhere.
  await expect.poll(() => cell('Due date').evaluate((element) => element.matches(':focus'))).toBe(true)
  await expect.poll(() => cell('Due date').innerText()).not.toBe('—')
  await page.keyboard.press('Tab')
  await cell('Priority').and(page.locator('[data-editing]')).waitFor()
  await page.keyboard.press('Escape')
})

test('a cell has no focus ring after a menu was used with the mouse, even if the keyboard was used before', async () => {
  const ring = () => page.evaluate<string>(`getComputedStyle(document.activeElement).outlineStyle`)
  await row('Pay the power bill').click({ button: 'right' })
  await page.keyboard.press('Escape')
  // The Escape key counts as keyboard use, so the focused element shows its ring. This is the
  // state that the mouse must undo below.
  await expect.poll(ring).toBe('solid')
  await row('Pay the power bill').click({ button: 'right' })
  await page.getByRole('menuitem', { name: 'Duplicate' }).click()
  await row('Pay the power bill (copy)').waitFor()
  // The ring is read from the focused element, so the focus must have reached a cell first.
  await expect.poll(() => page.locator('[role=cell]:focus').count()).toBe(1)
  expect(await ring()).toBe('none')
})

test('an empty new row is removed, but not by a click on its own next cell', async () => {
  const list = await names()
  await page.getByRole('button', { name: 'Add a new task' }).click()
  const cell = rows().last().locator('[data-label=Priority]')
  await cell.click()
  // The row still has no name here. That its cell opens shows that the click has not removed it.
  await cell.and(page.locator('[data-editing]')).waitFor()
  // A click elsewhere leaves the row for good. As it is still without a name, the list must be as
  // before.
  await page.mouse.click(700, 60)
  await expect.poll(names).toEqual(list)
})

test('a double click adds one row, which gets the typed name', async () => {
  const list = await names()
  // The delay is the time for which the button is held down in each click. The second click must
  // neither add a row nor take the focus from the name field.
  await page.getByRole('button', { name: 'Add a new task' }).dblclick({ delay: 30 })
  await page.keyboard.type('Buy tea')
  await page.keyboard.press('Enter')
  await expect.poll(names).toEqual([...list, 'Buy tea'])
})

test('a double click neither closes what it has opened nor presses what it has uncovered', async () => {
  const status = rows().nth(1).locator('[data-label=Status]')
  await status.dblclick({ delay: 30 })
  await page.getByRole('dialog').waitFor()
  await page.keyboard.press('Escape')
  await page.getByRole('dialog').waitFor({ state: 'detached' })

  const box = rows().nth(1).getByRole('checkbox')
  // The position is measured before the dialog covers the checkbox.
  const { x, width, middle } = await boxOf(box)
  await rows().nth(1).click({ button: 'right' })
  await page.getByRole('menuitem', { name: 'Delete task' }).click()
  await page.getByRole('dialog').waitFor()
  // The first click closes the dialog and uncovers the checkbox, so the second one lands on it. It
  // must not complete the task.
  await page.mouse.dblclick(x + width / 2, middle, { delay: 30 })
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  expect(await box.getAttribute('aria-checked')).toBe('false')
})

test('quick clicks at one place complete row after row, as each one leaves the list', async () => {
  // High enough that the page does not scroll while its list gets shorter.
  await page.setViewportSize({ width: 1440, height: 1000 })
  await page.getByRole('button', { name: 'Filter' }).click()
  await page.getByRole('button', { name: 'Add condition' }).click()
  const menu = page.getByRole('dialog')
  await menu.getByRole('button', { name: 'Status' }).click()
  await menu.getByText('Not started').click()
  await page.keyboard.press('Escape')
  await menu.waitFor({ state: 'detached' })

  const list = await names()
  const { x, width, middle } = await boxOf(rows().first().getByRole('checkbox'))
  // A completed task no longer matches the filter, so the next row moves up under the same point.
  // Unlike the second half of a double click, each of these clicks has to count.
  for (const name of list.slice(0, 2)) {
    await page.mouse.click(x + width / 2, middle, { delay: 30 })
    await expect.poll(async () => (await names())[0]).not.toBe(name)
  }

  await page.getByRole('button', { name: /^Filter/ }).click()
  await page.getByRole('button', { name: 'Remove the Status condition' }).click()
  await page.keyboard.press('Escape')
})

test('a second click after scrolling presses what is under the pointer by then', async () => {
  const [box, next] = [2, 3].map((index) => rows().nth(index).getByRole('checkbox'))
  if (!box || !next) throw new Error('No rows')
  const [{ x, width, middle }, { middle: nextMiddle }] = [await boxOf(box), await boxOf(next)]
  const states = () => Promise.all([box, next].map((each) => each.getAttribute('aria-checked')))
  // The expected states are the opposite of the present ones: 'false' becomes 'true', and the
  // reverse.
  const toggled = (await states()).map((state) => String(state !== 'true'))

  await page.mouse.click(x + width / 2, middle, { delay: 30 })
  // Scrolls by the distance between the two rows, which brings the next checkbox to where the
  // first one was.
  await page.mouse.wheel(0, nextMiddle - middle)
  // Polls every 10 milliseconds, so that the second click comes as soon as the row has arrived.
  await expect.poll(async () => (await boxOf(next)).middle, { interval: 10 }).toBeCloseTo(middle, 0)
  await page.mouse.click(x + width / 2, middle, { delay: 30 })
  await expect.poll(states).toEqual(toggled)
  await page.mouse.wheel(0, middle - nextMiddle)
})

test('a press hits the button where it began, even if the field that loses the focus changes the layout', async () => {
  await page.getByRole('button', { name: 'Search tasks' }).click()
  await page.getByRole('textbox', { name: 'Search tasks' }).waitFor()
  // Pressing takes the focus from the empty search field, and the button is held for 100
  // milliseconds, which gives the layout time to change before the release.
  await page.getByRole('button', { name: 'Filter' }).click({ delay: 100 })
  await page.getByRole('dialog').waitFor()
  await page.keyboard.press('Escape')

  // The second row is sorted to another place, and the others move up.
  await head('Name').click({ button: 'right' })
  await page.getByRole('menuitem', { name: 'Sort ascending' }).click()
  await rows().nth(1).locator('.dt-title').click()
  await typeText(page, 'Zebra')
  const next = rows().nth(2)
  // Read before the press, because the row is then found by its title, wherever the sort has put
  // it.
  const title = await next.locator('.dt-title').innerText()
  await next.getByRole('checkbox').click({ delay: 100 })
  await expect.poll(() => row(title).getByRole('checkbox').getAttribute('aria-checked')).toBe('true')

  await rows().nth(1).locator('.dt-title').click()
  await typeText(page, 'Zoo')
  const other = await rows().nth(2).locator('.dt-title').innerText()
  // The same with the right button: the menu has to belong to the row that was under the pointer
  // when the press began.
  await rows().nth(2).click({ button: 'right' })
  await page.getByRole('menu').waitFor()
  expect(await page.locator('[data-row-id][data-active] .dt-title').innerText()).toBe(other)
  await page.keyboard.press('Escape')
  await page.getByRole('menu').waitFor({ state: 'detached' })
})

test('a search that begins at the end of the table shows its first results', async () => {
  const offset = () => page.locator('.dt-scroller').evaluate((box) => box.scrollTop)
  await page.locator('.dt-scroller').evaluate((box) => box.scrollTo(0, 400))
  // A short table can't scroll as far as 400, so any clear distance from the top is enough.
  await expect.poll(() => offset()).toBeGreaterThan(50)
  await page.getByRole('button', { name: 'Search tasks' }).click()
  await typeText(page, 't')
  await expect.poll(offset).toBe(0)
  await page.keyboard.press('Escape')
})

test('a condition of the filter menu can be chosen and removed', async () => {
  await page.getByRole('button', { name: 'Filter' }).click()
  await page.getByRole('button', { name: 'Add condition' }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Due date' }).click()
  await page.getByRole('button', { name: 'Remove the Due date condition' }).click()
  await page.keyboard.press('Escape')
})

test('the table keeps its scroll position when the user goes back to it', async () => {
  const offset = () => page.locator('.dt-scroller').evaluate((box) => box.scrollTop)
  // The wheel acts on what is under the pointer, so the pointer has to be over the table.
  await rows().first().hover()
  await page.mouse.wheel(0, 100)
  await expect.poll(offset).toBe(100)
  await page.getByRole('button', { name: 'Home', exact: true }).first().click()
  // The table must really be gone. Otherwise the offset read after going back could be that of the
  // table which never left.
  await rows().first().waitFor({ state: 'detached' })
  await page.goBack()
  await expect.poll(offset).toBe(100)
})

test('on a phone each row has two lines, and nothing is wider than the screen', async () => {
  await page.setViewportSize({ width: 390, height: 844 })
  await expect.poll(async () => (await boxOf(rows().first())).height).toBe(71)
  const [box, title] = [await boxOf(rows().first()), await boxOf(page.locator('.dt-title').first())]
  // The title begins in the upper half of the row, which leaves the lower half for the second
  // line.
  expect(title.y).toBeLessThan(box.middle)
  const sideways = await page
    .locator('.dt-scroller')
    .evaluate((element) => element.scrollWidth - element.clientWidth)
  expect(sideways).toBe(0)
})

test('the table is accessible, also while a cell is edited', async () => {
  expect(await accessibilityFaults(page)).toEqual([])
  await page.locator('.dt-title').first().click()
  // The click has opened the name field, so this second check covers the editor as well.
  expect(await accessibilityFaults(page)).toEqual([])
  await page.keyboard.press('Escape')
})

test('a name that is longer than its cell is edited at its end', async () => {
  const name = page.getByRole('textbox', { name: 'Name' })
  // Gives the width hidden before and after the visible part. With a text of 700 in a field of
  // 300, scrolled by 400, it is 400 and 0.
  const hidden = () =>
    name.evaluate((field) => [field.scrollLeft, field.scrollWidth - field.clientWidth - field.scrollLeft])
  const long = 'A long way round '.repeat(6)
  await page.locator('.dt-title').first().click()
  await name.fill(long)
  await page.keyboard.press('Enter')
  // The name is saved and opened again, so that the position comes from opening the field and not
  // from filling it. The title is looked up without the space at its end.
  await row(long.trim()).locator('.dt-title').click()
  const [before = 0, after] = await hidden()
  expect(before).toBeGreaterThan(100)
  expect(after).toBe(0)
  await page.keyboard.press('Escape')
})
