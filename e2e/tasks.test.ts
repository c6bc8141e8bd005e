import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Faults } from '../src/server/faults.ts'
import { endUser, newUser, write } from './user'

/** A person plans a day on the tasks page, from the first task on. */

const faults: Faults = {}
let page: Page

beforeAll(async () => {
  ;({ page } = await newUser({ faults }))
})

afterAll(endUser)

const button = (name: string) => page.getByRole('button', { name, exact: true })
const rows = () => page.locator('[data-row-id]')
const row = (name: string) => rows().filter({ hasText: name })
const names = () => page.locator('[data-row-id] .dt-title').allInnerTexts()
const panel = () => page.getByRole('complementary', { name: 'Task details' })
const open = async (name: string) => {
  await row(name).hover()
  await button(`Open ${name}`).click()
}
/** What the server answers to a change of the tasks. */
const answer = (method: string) =>
  page.waitForResponse((reply) => reply.request().method() === method && reply.url().includes('/api/tasks/'))
/** Right after the last key: what was written has to arrive all the same. */
const reload = async () => {
  await page.reload()
  await rows().first().waitFor()
}

test('the first change of a new page asks about the examples, then the plan begins with the new task alone', async () => {
  await button('Tasks').first().click()
  await button('Add a new task').click()
  await button('Clear and start fresh').click()
  await write(page, 'Call the printer')
  await page.keyboard.press('Enter')
  await expect.poll(() => names()).toEqual(['Call the printer'])
})

test('tasks are typed in one after the other without the mouse, and stay where they were added', async () => {
  await page.getByRole('button', { name: 'Sort' }).click()
  await button('Due date').click()
  await button('Title').click()
  await page.keyboard.press('Escape')
  await button('Add a new task').focus()
  for (const title of ['Water the plants', 'Book a table', 'Answer Inés']) {
    await button('Add a new task').and(page.locator(':focus')).waitFor()
    await page.keyboard.press('Enter')
    await write(page, title)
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

test('the keyboard leads through a row, and what it changes can be undone', async () => {
  await row('Book a table').getByText('Book a table').click()
  await write(page, ' for four')
  await page.keyboard.press('Tab')
  await button('In progress').press('Enter')
  await row('Book a table for four').getByText('In progress').waitFor()
  let answered = 0
  const stored = page.waitForResponse((reply) => reply.request().method() === 'PUT' && ++answered === 3)
  await page.keyboard.press('Control+z')
  await page.keyboard.press('Control+z')
  await row('Book a table').getByText('Not started').waitFor()
  await page.keyboard.press('Control+y')
  // A whole list that is still on its way when the page goes is not sent again.
  await stored
  await reload()
  await expect.poll(() => names()).toContain('Book a table for four')
})

test('a ticked task keeps its place until the view changes', async () => {
  await row('Answer Inés').getByRole('checkbox').click()
  expect((await names())[0]).toBe('Answer Inés')
  await button('Search tasks').click()
  await write(page, 'e')
  await expect
    .poll(names)
    .toEqual(['Book a table for four', 'Call the printer', 'Water the plants', 'Answer Inés'])
  await page.keyboard.press('Escape')
})

test('details are typed while a slow server still makes the task', async () => {
  faults.delay = 700
  const made = answer('POST')
  await button('New task').click()
  await write(page, 'Write the ')
  await made
  await page.keyboard.type('speech')
  await page.keyboard.press('Enter')
  await page.keyboard.press('Tab')
  await panel().getByRole('button', { name: 'Status' }).and(page.locator(':focus')).waitFor()
  await panel().getByLabel('Estimated effort').fill('1h 30m')
  await panel().getByLabel('Add a subtask').fill('Find a joke')
  await page.keyboard.press('Enter')
  await button('Done').click()

  await reload()
  faults.delay = 0
  await row('Write the speech').getByText('0/1').waitFor()
  await row('Write the speech').getByText('1h 30m').waitFor()
  await button('New task').click()
  await button('Done').click()
  await expect.poll(() => names()).toHaveLength(5)
})

test('what is typed in the details and not finished is kept over a restart, to be typed on', async () => {
  await open('Write the speech')
  await panel().getByLabel('Task name').fill('Write the speech for')
  await reload()
  await expect.poll(() => names()).toContain('Write the speech for')
  await expect.poll(() => panel().getByLabel('Task name').inputValue()).toBe('Write the speech for')
  await write(page, ' everybody')
  await page.keyboard.press('Control+z')
  await expect.poll(() => panel().getByLabel('Task name').inputValue()).toBe('Write the speech for')
  await write(page, ' Inés')
  await button('Done').click()
  await expect.poll(() => names()).toContain('Write the speech for Inés')
})

test.each([
  { case: 'has made', reaches: true },
  { case: 'has not heard of', reaches: false },
])(
  'the half typed name of a new task that the server $case is kept over a restart, to be typed on',
  async ({ reaches }) => {
    const hold = () => undefined
    if (!reaches) await page.route('**/api/tasks/', hold)
    const made = answer('POST')
    made.catch(() => undefined)
    await button('New task').click()
    await panel().getByLabel('Task name').fill('Order the')
    if (reaches) await made
    await page.unroute('**/api/tasks/', hold)
    await reload()
    await expect.poll(() => panel().getByLabel('Task name').inputValue()).toBe('Order the')
    await write(page, ' cake')
    await button('Done').click()
    await open('Order the cake')
    await button('Delete task').click()
    await button('Delete').click()
    await row('Order the cake').waitFor({ state: 'detached' })
  },
)

test('on a phone the details have the focus, without a field that brings up the keyboard, and keep it', async () => {
  await page.setViewportSize({ width: 390, height: 844 })
  await row('Call the printer').getByText('Call the printer').click()
  const sheet = page.getByRole('dialog', { name: 'Task details' })
  await expect.poll(() => sheet.evaluate((element) => element === document.activeElement)).toBe(true)
  for (const key of ['Shift+Tab', 'Tab', 'Tab', 'Tab']) {
    await page.keyboard.press(key)
    await expect.poll(() => sheet.evaluate((element) => element.contains(document.activeElement))).toBe(true)
  }
  const field = sheet.getByLabel('Add a subtask')
  const isSeen = () =>
    field.evaluate((element) => {
      const { x, y, height } = element.getBoundingClientRect()
      return document.elementFromPoint(x + 1, y + height - 1) === element
    })
  await field.click()
  // The keyboard takes half of the height, where each line pushes the field for the next one further down.
  await page.setViewportSize({ width: 390, height: 420 })
  await expect.poll(isSeen).toBe(true)
  for (const name of ['Paper', 'Ink', 'Staples', 'Glue', 'Tape', 'String']) {
    await page.keyboard.type(`${name}\n`)
    await sheet.getByRole('checkbox', { name }).waitFor()
    await expect.poll(isSeen).toBe(true)
  }
  await page.keyboard.press('Escape')
  await sheet.waitFor({ state: 'detached' })
  await row('Call the printer').locator(':focus').waitFor()
  await page.setViewportSize({ width: 1440, height: 900 })
})

test('a change that the server refuses waits beside the page, also over a restart, and can be sent again', async () => {
  faults.refuse = (method) => (method === 'PATCH' ? 403 : undefined)
  await row('Call the printer').getByText('Call the printer').click()
  await write(page, ' at nine')
  await page.keyboard.press('Enter')
  await page.getByRole('dialog', { name: 'Your change could not be saved' }).waitFor()
  await expect.poll(() => names()).toContain('Call the printer')
  await reload()
  await page.getByRole('dialog', { name: 'Your change could not be saved' }).waitFor()
  faults.refuse = undefined
  await button('Try again').click()
  await row('Call the printer at nine').waitFor()
  await reload()
  await expect.poll(() => names()).toContain('Call the printer at nine')
})

test('a new task that the server refuses stays where it is being typed, also over a restart', async () => {
  const card = page.getByRole('dialog', { name: 'Your change could not be saved' })
  faults.refuse = (method) => (method === 'POST' ? 400 : undefined)
  await button('Add a new task').click()
  await write(page, 'Find ')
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
  await expect
    .poll(async () => (await names()).filter((name) => name.startsWith('Find')))
    .toEqual(['Find the lamp'])
})

test('the event of a task follows it until the two are parted', async () => {
  const sent = (field: string) =>
    page.waitForRequest(
      (request) =>
        request.method() === 'PATCH' &&
        request.url().includes('/api/events/') &&
        field in (request.postDataJSON() as object),
    )
  await open('Water the plants')
  await button('Add to a calendar').click()
  await button('Personal / Calendar').click()
  await panel().getByText('On Calendar').waitFor()

  await panel().getByLabel('Task name').fill('Water the fern')
  const [renamed] = await Promise.all([sent('title'), page.keyboard.press('Enter')])
  expect(renamed.postDataJSON()).toEqual({ title: 'Water the fern' })

  const [parted] = await Promise.all([sent('task_id'), button('Disconnect from the calendar').click()])
  expect(parted.postDataJSON()).toEqual({ task_id: null, link_page_id: null })
  await button('Add to a calendar').waitFor()
})

test('a dashboard has the same tasks, and leads to their page', async () => {
  await button('Dashboard').first().click()
  const card = page.getByRole('region', { name: 'Tasks — Tasks' })
  const name = panel().getByLabel('Task name')
  faults.delay = 700
  const made = answer('POST')
  await card.getByRole('button', { name: 'New task' }).click()
  await name.fill('Sweep the yard')
  await card.getByRole('button', { name: 'Water the fern' }).click()
  await expect.poll(() => name.inputValue()).toBe('Water the fern')
  await made
  faults.delay = 0
  // The answer does not bring back the row that was left.
  await card.getByRole('checkbox', { name: 'Mark “Sweep the yard” done' }).click()
  await card.getByRole('checkbox', { name: 'Mark “Sweep the yard” not done' }).waitFor()
  expect(await name.inputValue()).toBe('Water the fern')
  await button('Done').click()

  await card.getByRole('button', { name: 'Open', exact: true }).click()
  await row('Sweep the yard').getByRole('checkbox', { checked: true }).waitFor()
})
