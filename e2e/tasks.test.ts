/*
 * Drives the tasks page in a browser: adding, editing, undoing, completing, deleting and retrying
 * tasks by mouse and keyboard, with a slow or refusing server where a test asks for one. One
 * browser page is started for the whole run, and each test first opens its own new page of tasks
 * in it, so the rows of one test do not mix with those of the next. The server gets the faults
 * object at the start, and a test switches a fault on and off by changing its fields. Most checks
 * poll, since the page shows a change some time after the key or click that causes it.
 */
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Faults } from '../src/server/faults.ts'
import { stopAll, startAsNewUser, openNewPage, typeText } from './user'

/**
 * The tests change the fields of this object and never replace it, because startAsNewUser was
 * given this very object.
 */
const faults: Faults = {}
let page: Page

beforeAll(async () => {
  ;({ page } = await startAsNewUser({ faults }))
})

afterAll(stopAll)

/** Opens a new page with tasks of these names. */
const openTasks = (...titles: string[]) =>
  openNewPage(
    page,
    'tasks',
    titles.map((title) => ({ title })),
  )
/**
 * The match is exact because Playwright otherwise accepts a part of the name in any case: 'New
 * task' would also find 'Add a new task', and a click on two matches fails.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true })
const rows = () => page.locator('[data-row-id]')
/**
 * A part of the text is enough here, so row('Book a table') still finds the row once it is called
 * 'Book a table for four'.
 */
const row = (name: string) => rows().filter({ hasText: name })
/**
 * Reads the names in the order of the rows, without waiting for any to appear. Callers poll it
 * where the list may still change.
 */
const names = () => page.locator('[data-row-id] .dt-title').allInnerTexts()
const panel = () => page.getByRole('complementary', { name: 'Task details' })
const open = async (name: string) => {
  await row(name).hover()
  await button(`Open ${name}`).click()
}
/** Waits for the server's response to a change of the tasks. */
const taskResponse = (method: string) =>
  page.waitForResponse((reply) => reply.request().method() === method && reply.url().includes('/api/tasks/'))
/** Reloads right after the last key. The typed text has to be saved all the same. */
const reload = async () => {
  await page.reload()
  // names() does not wait, so the list has to be there before a test goes on. This needs a page
  // with at least one task, or it waits until the timeout.
  await rows().first().waitFor()
}

test('the first change on a new page asks about the examples, and can clear them', async () => {
  await openNewPage(page, 'tasks', [{ title: 'An example', is_sample: true }])
  await button('Add a new task').click()
  await button('Clear and start fresh').click()
  await typeText(page, 'Call the printer')
  await page.keyboard.press('Enter')
  // The whole list is compared, so the example must be gone and the typed task must be the only
  // one left.
  await expect.poll(() => names()).toEqual(['Call the printer'])
})

test('tasks can be added one after the other by keyboard, and stay where they were added until a reload', async () => {
  await openTasks('Call the printer')
  // The sort is set before the tasks are added, but the added rows keep the order of entry at
  // first. Only the list after the reload is alphabetical.
  await page.getByRole('button', { name: 'Sort' }).click()
  await button('Due date').click()
  await button('Title').click()
  await page.keyboard.press('Escape')
  await button('Add a new task').focus()
  for (const title of ['Water the plants', 'Book a table', 'Answer Inés']) {
    // Enter goes to whatever has the focus, so each round waits until the focus is back on the
    // button. In the first round the focus() above has put it there.
    await button('Add a new task').and(page.locator(':focus')).waitFor()
    await page.keyboard.press('Enter')
    await typeText(page, title)
    await page.keyboard.press('Enter')
  }
  await expect
    .poll(() => names())
    .toEqual(['Call the printer', 'Water the plants', 'Book a table', 'Answer Inés'])

  await reload()
  await expect
    .poll(() => names())
    .toEqual(['Answer Inés', 'Book a table', 'Call the printer', 'Water the plants'])
})

test('a row can be edited by keyboard, and the edits can be undone and redone', async () => {
  await openTasks('Answer Inés', 'Book a table')
  await row('Book a table').getByText('Book a table').click()
  await typeText(page, ' for four')
  await page.keyboard.press('Tab')
  // This is the second edit. Two undos take back the status and the name, and the single redo
  // brings back only the name, which is what the last line looks for after the reload.
  await button('In progress').press('Enter')
  await row('Book a table for four').getByText('In progress').waitFor()
  // The two undos and the redo send one such request each.
  let responses = 0
  // The wait starts before the first undo, so no response is missed. The counter goes up only for
  // a PUT, because the method is compared first, and the third one ends the wait.
  const stored = page.waitForResponse((reply) => reply.request().method() === 'PUT' && ++responses === 3)
  await page.keyboard.press('Control+z')
  await page.keyboard.press('Control+z')
  await row('Book a table').getByText('Not started').waitFor()
  await page.keyboard.press('Control+y')
  await stored
  await reload()
  await expect.poll(() => names()).toContain('Book a table for four')
})

test('a completed task keeps its place until the view changes', async () => {
  await openTasks('Answer Inés', 'Book a table for four', 'Call the printer', 'Water the plants')
  await row('Answer Inés').getByRole('checkbox').click()
  // Although the task is now completed, it is still the first row. It moves to the end only when
  // the search below changes the view.
  expect((await names())[0]).toBe('Answer Inés')
  await button('Search tasks').click()
  // All four names contain an "e", so the search hides none of them and the only visible effect is
  // the new order.
  await typeText(page, 'e')
  await expect
    .poll(names)
    .toEqual(['Book a table for four', 'Call the printer', 'Water the plants', 'Answer Inés'])
  await page.keyboard.press('Escape')
})

test('details can be typed while a slow server still creates the task', async () => {
  await openTasks('Call the printer')
  faults.delay = 700
  // waitForResponse sees only what arrives after it is called, so it is set up before the click
  // that sends the request.
  const created = taskResponse('POST')
  await button('New task').click()
  await typeText(page, 'Write the ')
  // The server's answer arrives in the middle of the name. The next keys must go on in the same
  // field, behind 'Write the '.
  await created
  await page.keyboard.type('speech')
  await page.keyboard.press('Enter')
  await page.keyboard.press('Tab')
  await panel().getByRole('button', { name: 'Status' }).and(page.locator(':focus')).waitFor()
  await panel().getByLabel('Estimated effort').fill('1h 30m')
  await panel().getByLabel('Add a subtask').fill('Find a joke')
  await page.keyboard.press('Enter')
  await button('Done').click()

  await reload()
  // The delay stays on during the reload, so the edits have to survive it while the server is
  // still slow.
  faults.delay = 0
  // '0/1' counts the one subtask, 'Find a joke', which is not done.
  await row('Write the speech').getByText('0/1').waitFor()
  await row('Write the speech').getByText('1h 30m').waitFor()
  // A new task that is closed without a name must leave no row behind: the two that remain are
  // 'Call the printer' and 'Write the speech'.
  await button('New task').click()
  await button('Done').click()
  await expect.poll(() => names()).toHaveLength(2)
})

test('a half typed name in the details is still there after a reload, and typing continues', async () => {
  await openTasks('Write the speech')
  await open('Write the speech')
  await panel().getByLabel('Task name').fill('Write the speech for')
  await reload()
  await expect.poll(() => names()).toContain('Write the speech for')
  await expect.poll(() => panel().getByLabel('Task name').inputValue()).toBe('Write the speech for')
  // Nothing is clicked after the reload, so the name field must have the focus again, with the
  // cursor at the end of the text.
  await typeText(page, ' everybody')
  // Undo takes back what was typed since the reload, and leaves the text from before it.
  await page.keyboard.press('Control+z')
  await expect.poll(() => panel().getByLabel('Task name').inputValue()).toBe('Write the speech for')
  await typeText(page, ' Inés')
  await button('Done').click()
  await expect.poll(() => names()).toContain('Write the speech for Inés')
})

test.each([
  ['has created', true],
  ['has not received yet', false],
])(
  'a half typed name of a new task that the server %s is still there after a reload, and typing continues',
  async (_, isReceived) => {
    await openTasks('Call the printer')
    const ignore = () => undefined
    // The handler neither answers nor forwards the request, so the request hangs and the server
    // does not get it. The handler has a name because unroute needs the same function to remove
    // it.
    if (!isReceived) await page.route('**/api/tasks/', ignore)
    const created = taskResponse('POST')
    // If the request hangs, nobody awaits this promise, and its rejection would count as an
    // unhandled error. The await below still fails in the other case, since it uses the original
    // promise.
    created.catch(() => undefined)
    await button('New task').click()
    await panel().getByLabel('Task name').fill('Order the')
    if (isReceived) await created
    // Requests must get through again before the reload, so that the task can still be created
    // afterwards.
    await page.unroute('**/api/tasks/', ignore)
    await reload()
    await expect.poll(() => panel().getByLabel('Task name').inputValue()).toBe('Order the')
    await typeText(page, ' cake')
    await button('Done').click()
    await open('Order the cake')
    await button('Delete task').click()
    await button('Delete').click()
    await row('Order the cake').waitFor({ state: 'detached' })
  },
)

test('on a phone the details keep the focus, and the field that is typed in stays visible', async () => {
  await openTasks('Call the printer')
  await page.setViewportSize({ width: 390, height: 844 })
  await row('Call the printer').getByText('Call the printer').click()
  // At this width the details are a dialog, while panel() looks for the complementary region of
  // the wide layout.
  const sheet = page.getByRole('dialog', { name: 'Task details' })
  await expect.poll(() => sheet.evaluate((element) => element === document.activeElement)).toBe(true)
  // Goes one step back and then three forward from the sheet itself. The focus must stay inside
  // after each key; contains() is also true for the sheet itself.
  for (const key of ['Shift+Tab', 'Tab', 'Tab', 'Tab']) {
    await page.keyboard.press(key)
    await expect.poll(() => sheet.evaluate((element) => element.contains(document.activeElement))).toBe(true)
  }
  const field = sheet.getByLabel('Add a subtask')
  const isVisible = () =>
    field.evaluate((element) => {
      const { x, y, height } = element.getBoundingClientRect()
      // Looks up what is on top at a point just inside the lower left corner of the field. It is
      // another element if something covers the field, and null outside the window: with y 400 and
      // height 40 the point is at 439, below a window of 420.
      return document.elementFromPoint(x + 1, y + height - 1) === element
    })
  await field.click()
  // The on-screen keyboard takes half of the height, and each new line moves the field further down.
  await page.setViewportSize({ width: 390, height: 420 })
  await expect.poll(isVisible).toBe(true)
  for (const name of ['Paper', 'Ink', 'Staples', 'Glue', 'Tape', 'String']) {
    // The line break is typed as Enter, which adds the subtask. Its checkbox shows that the list
    // has grown before the field is looked for again.
    await page.keyboard.type(`${name}\n`)
    await sheet.getByRole('checkbox', { name }).waitFor()
    await expect.poll(isVisible).toBe(true)
  }
  await page.keyboard.press('Escape')
  await sheet.waitFor({ state: 'detached' })
  // Closing the sheet must give the focus back to the row that opened it.
  await row('Call the printer').locator(':focus').waitFor()
})

test('a change that the server refuses is shown beside the page, also after a reload, and can be retried', async () => {
  await openTasks('Call the printer')
  // A status refuses the request and undefined lets it pass, so here only changes by PATCH get a
  // 403.
  faults.refuse = (method) => (method === 'PATCH' ? 403 : undefined)
  await row('Call the printer').getByText('Call the printer').click()
  await typeText(page, ' at nine')
  await page.keyboard.press('Enter')
  await page.getByRole('dialog', { name: 'Your change could not be saved' }).waitFor()
  // toContain compares whole names, so this needs the old name back in the row, not 'Call the
  // printer at nine'.
  await expect.poll(() => names()).toContain('Call the printer')
  await reload()
  await page.getByRole('dialog', { name: 'Your change could not be saved' }).waitFor()
  // The fault has to go before the retry, which would be refused again otherwise.
  faults.refuse = undefined
  await button('Try again').click()
  await row('Call the printer at nine').waitFor()
  await reload()
  await expect.poll(() => names()).toContain('Call the printer at nine')
})

test('a new task that the server refuses keeps its name, also after a reload, and can be retried', async () => {
  await openTasks('Call the printer')
  const card = page.getByRole('dialog', { name: 'Your change could not be saved' })
  faults.refuse = (method) => (method === 'POST' ? 400 : undefined)
  await button('Add a new task').click()
  await typeText(page, 'Find ')
  // The refusal arrives after 'Find ' has been typed. The rest of the name must still reach the
  // field and be kept with it.
  await card.waitFor()
  await page.keyboard.type('the lamp')
  await page.keyboard.press('Enter')
  await reload()
  await row('Find the lamp').waitFor()
  await card.waitFor()
  faults.refuse = undefined
  await button('Try again').click()
  await card.waitFor({ state: 'detached' })
  await reload()
  // Exactly one task may start with 'Find': the retry must neither add a second one nor leave one
  // with the half typed name.
  await expect
    .poll(async () => (await names()).filter((name) => name.startsWith('Find')))
    .toEqual(['Find the lamp'])
})

test('a task updates its event until the two are disconnected', async () => {
  // Resolves with the first PATCH of an event whose body has this field. The method is checked
  // first because a request without a body gives null, on which "in" throws.
  const eventUpdate = (field: string) =>
    page.waitForRequest(
      (request) =>
        request.method() === 'PATCH' &&
        request.url().includes('/api/events/') &&
        field in (request.postDataJSON() as object),
    )
  await openTasks('Water the plants')
  await open('Water the plants')
  await button('Add to a calendar').click()
  await button('Personal / Calendar').click()
  await panel().getByText('On Calendar').waitFor()

  await panel().getByLabel('Task name').fill('Water the fern')
  // Both start together, so that the wait is in place before the key sends the request.
  const [renamed] = await Promise.all([eventUpdate('title'), page.keyboard.press('Enter')])
  expect(renamed.postDataJSON()).toEqual({ title: 'Water the fern' })

  const [disconnected] = await Promise.all([
    eventUpdate('task_id'),
    button('Disconnect from the calendar').click(),
  ])
  // Disconnecting has to clear both links in the same request.
  expect(disconnected.postDataJSON()).toEqual({ task_id: null, link_page_id: null })
  await button('Add to a calendar').waitFor()
})

test('the dashboard shows the same tasks, and opens their page', async () => {
  await openTasks('Water the fern')
  await button('Dashboard').first().click()
  const card = page.getByRole('region', { name: 'Tasks — Tasks' })
  const name = panel().getByLabel('Task name')
  faults.delay = 700
  const created = taskResponse('POST')
  await card.getByRole('button', { name: 'New task' }).click()
  await name.fill('Sweep the yard')
  // Opens another task while the creation of the first one is still held up for 700 ms.
  await card.getByRole('button', { name: 'Water the fern' }).click()
  await expect.poll(() => name.inputValue()).toBe('Water the fern')
  await created
  faults.delay = 0
  // The late response must not open the new task again.
  await card.getByRole('checkbox', { name: 'Mark “Sweep the yard” done' }).click()
  await card.getByRole('checkbox', { name: 'Mark “Sweep the yard” not done' }).waitFor()
  expect(await name.inputValue()).toBe('Water the fern')
  await button('Done').click()

  await card.getByRole('button', { name: 'Open', exact: true }).click()
  // The task was completed on the dashboard, and the tasks page must show it as checked too.
  await row('Sweep the yard').getByRole('checkbox', { checked: true }).waitFor()
})
