/*
 * Tests the widgets through a whole dashboard page, from the user's clicks to the rows on a
 * simulated server. `open` stores a dashboard with one widget, renders it and answers the first
 * requests. After that a request waits until the test calls `answer`, so a test can check what the
 * card shows before the server has replied and what is stored afterwards. Dates are relative to
 * the real current day, except where a test sets the clock.
 */
import { act, screen, waitFor, within } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { addDays, todayISO } from '@/lib/dates'
import { randomId } from '@/lib/randomId'
import { queryClient } from '@/lib/queryClient'
import { pageSettingsKey, writeStoredSettings } from '@/lib/settings/pageSettings'
import type { Page } from '@/workspace/types'
import { heldServer, type WireRow } from '../../../../../test/renderer/heldServer'
import { aPage, aSpace, renderPage } from '../../../../../test/renderer/render'
import { DashboardPage } from '../DashboardPage'
import type { WidgetKindId } from '../kinds'
import { newWidget, SETTINGS_KEY } from '../settings'

const today = todayISO()
/**
 * Runs inside `act`, so that React has applied the replies before the next assertion.
 */
const answer = (server: ReturnType<typeof heldServer>) => act(() => server.answerAll())

interface Widget {
  kind: WidgetKindId
  /**
   * Used both in the path of the API and as the name of the resource, so it may contain a slash,
   * as for the budget.
   */
  resource: string
  /**
   * Selects one of the views of a widget, such as “table” for goals; null leaves the choice to the
   * widget.
   */
  view?: string | null
  /**
   * Fields that are left out keep the value that the server gave the new row.
   */
  rows: readonly Partial<WireRow>[]
  page?: Partial<Page>
}

/** Opens a dashboard with a single widget, which shows these rows. */
async function open({ kind, resource, view = null, rows, page }: Widget) {
  const server = heldServer(`/api/${resource}/`, resource)
  // Creates one blank row for each given one; the fields are filled in below.
  server.add(...rows.map(() => ''))
  // The fields of the test are assigned last, so they win over the fixed creation time. Rows are
  // paired by index, which keeps the server's rows in the order of the test.
  server
    .rows()
    .forEach((row, index) => Object.assign(row, { created_at: '2026-01-01T08:00:00' }, rows[index]))
  // There is no layout in tests, and a card renders its toolbar only if it has a width.
  vi.spyOn(HTMLElement.prototype, 'offsetWidth', 'get').mockReturnValue(600)
  // A random id gives each test its own settings key, so stored widgets do not carry over from one
  // test to the next.
  const dashboard = aPage(randomId('d'), 'dashboard')
  const space = aSpace('s', 'Home', [dashboard, aPage(randomId('p'), kind, page)])
  // Has to be in the storage before the page is rendered, because this is how the dashboard learns
  // of its widget.
  const stored = { widgets: [{ ...newWidget(kind), view }] }
  localStorage.setItem(SETTINGS_KEY(dashboard.id), JSON.stringify(stored))
  const { user } = renderPage(<DashboardPage page={dashboard} space={space} />, { spaces: [space] })
  // The card is there before its rows are. It has to be found first, and then the held requests
  // are answered.
  const card = await screen.findByRole('region', { name: new RegExp(`— ${kind}`) })
  await answer(server)
  return { server, user, card }
}
/**
 * Searches the whole screen and not just the card, as menus and side panels can be outside it.
 */
const button = (name: string | RegExp) => screen.getByRole('button', { name })

test('tasks are sorted by urgency, and a ticked one keeps its place until the user leaves the list', async () => {
  const due = (title: string, days: number, more = {}) => ({
    title,
    status: 'todo',
    due_date: addDays(today, days),
    ...more,
  })
  const { server, user, card } = await open({
    kind: 'tasks',
    resource: 'tasks',
    rows: [
      { title: 'Some day', status: 'todo', priority: 'low' },
      { title: 'Soon', status: 'todo', priority: 'high' },
      due('Later', 4),
      due('Now', 0),
      due('Done late', 9, { status: 'done' }),
      { title: 'Done', status: 'done', priority: 'high' },
      due('Done early', -9, { status: 'done' }),
      due('Late', -2),
    ],
  })
  // Reads the titles from the labels of the checkboxes, between the curly quotes, in the order of
  // the list.
  const titles = () =>
    within(card)
      .getAllByRole('checkbox')
      .map((box) => /“(.*)”/.exec(box.getAttribute('aria-label') ?? '')?.[1])
  // “Soon” and “Some day” have no date, so their priority decides. Done tasks come last, ordered
  // by date, and the one without a date ends the list.
  const before = ['Late', 'Now', 'Later', 'Soon', 'Some day', 'Done early', 'Done late', 'Done']
  await waitFor(() => expect(titles()).toEqual(before))
  expect(card).toHaveTextContent('1 overdue')

  // The filter for tasks that are not started hides the three done ones, which leaves the first
  // five titles.
  await user.click(button('Filter'))
  await user.click(button('Add condition'))
  await user.click(button('Status'))
  await user.click(button('Not started'))
  await user.keyboard('{Escape}{Escape}')
  // Ticks and unticks the task, so its status ends as it began and it still matches the filter
  // later.
  await user.dblClick(screen.getByRole('checkbox', { name: 'Mark “Now” done' }))
  expect(titles()).toEqual(before.slice(0, 5))
  // The task no longer matches the filter now, but its row has to stay while the user is still in
  // the list.
  await user.click(screen.getByRole('checkbox', { name: 'Mark “Late” done' }))
  expect(titles()).toEqual(before.slice(0, 5))
  // The summary does not wait for the user to leave: with “Late” done, nothing is overdue and
  // “Now” is the one due today.
  expect(card).toHaveTextContent('1 due today')
  await answer(server)
  // In the order in which the rows were created: the first four are still open, and “Late” is the
  // last one.
  expect(server.rows().map(({ status }) => status)).toEqual([
    ...Array<string>(4).fill('todo'),
    ...Array<string>(4).fill('done'),
  ])
  // Moves the focus out of the list, whereupon the filter is applied again and “Late” disappears.
  await user.click(screen.getByRole('heading', { name: 'Tasks' }))
  act(() => (document.activeElement as HTMLElement).blur())
  expect(titles()).toEqual(before.slice(1, 5))
})

test('Tab stops in a list only once, and the arrow keys move inside it', async () => {
  const { user, card } = await open({
    kind: 'tasks',
    resource: 'tasks',
    rows: [{ title: 'Paint' }, { title: 'Glaze' }, { title: 'Fire' }],
  })
  const row = (name: string) => within(card).getByRole('button', { name })
  const box = (name: string) => within(card).getByRole('checkbox', { name: `Mark “${name}” done` })
  await waitFor(() => expect(row('Paint')).toBeVisible())
  // “Sort” is the last stop before the list, so a single Tab has to reach the first checkbox.
  row('Sort').focus()
  await user.tab()
  expect(box('Paint')).toHaveFocus()
  // The third step down has no effect, because “Fire” is the last row. The right arrow moves from
  // the checkbox to the title, and the way up keeps that column. If the list wrapped around, the
  // focus would end on “Fire”.
  await user.keyboard('{ArrowDown}{ArrowDown}{ArrowDown}{ArrowRight}{ArrowUp}')
  expect(row('Glaze')).toHaveFocus()
  await user.tab()
  expect(card).not.toContainElement(document.activeElement as HTMLElement)
  // Going back from the title has to skip the checkbox of the same row as well, since the list is
  // one stop.
  row('Glaze').focus()
  await user.tab({ shift: true })
  expect(row('Sort')).toHaveFocus()
})

test('a new task opens in the panel, and its deletion has to be confirmed', async () => {
  const { server, user } = await open({ kind: 'tasks', resource: 'tasks', rows: [{ title: 'Paint' }] })
  await user.click(await screen.findByRole('button', { name: 'Search tasks' }))
  // The search hides the only task, yet a new one must still open in the panel although it does
  // not match.
  await user.type(screen.getByRole('textbox', { name: 'Search tasks' }), 'x')
  expect(screen.getByText('Nothing matches those conditions.')).toBeVisible()
  await user.click(button('New task'))
  const panel = within(screen.getByRole('complementary', { name: 'Task details' }))
  // The first part is typed before the server has created the task and the second part afterwards.
  // Both have to arrive in one row, and the panel must not be mounted anew in between, as `panel`
  // refers to its first element.
  await user.type(panel.getByRole('textbox', { name: 'Task name' }), 'Call')
  await answer(server)
  await user.type(panel.getByRole('textbox', { name: 'Task name' }), ' Inés{Enter}')
  await answer(server)
  expect(server.rows().map(({ title }) => title)).toEqual(['Paint', 'Call Inés'])

  await user.click(panel.getByRole('button', { name: 'Delete task' }))
  await user.click(button('Cancel'))
  // Cancelling must not have sent a request.
  expect(server.open()).toEqual([])
  await user.click(panel.getByRole('button', { name: 'Delete task' }))
  await user.click(button('Delete'))
  expect(screen.queryByRole('complementary')).toBeNull()
  await answer(server)
  expect(server.rows().map(({ title }) => title)).toEqual(['Paint'])
})

test.each(['task', 'habit', 'goal'] as const)(
  'a new %s without any input is deleted when its panel closes',
  async (noun) => {
    const { server, user } = await open({
      kind: `${noun}s`,
      resource: `${noun}s`,
      rows: [{ title: 'Paint', status: 'todo' }],
    })
    // The row is created on the server at once, so closing the untouched panel has to delete it
    // there too, not just hide it.
    await user.click(await screen.findByRole('button', { name: `New ${noun}` }))
    await answer(server)
    await user.click(button('Done'))
    await answer(server)
    expect(server.rows().map(({ title }) => title)).toEqual(['Paint'])
  },
)

test('a card shows an error if its rows cannot be loaded, but keeps the old rows if a refetch fails', async () => {
  const { server, card, user } = await open({ kind: 'tasks', resource: 'tasks', rows: [{ title: 'Paint' }] })
  const readAgain = async (reset: 'resetQueries' | 'refetchQueries') => {
    // A refetch keeps the cached rows while it runs, whereas a reset drops them first. The same
    // failed request therefore has two outcomes: the old rows in the first case and the error in
    // the second.
    act(() => void queryClient[reset]({ queryKey: ['tasks'] }))
    await act(async () => (await server.request('GET')).refuse(500))
  }
  await readAgain('refetchQueries')
  expect(within(card).getByText('Paint')).toBeVisible()
  // Comes second because it empties the cache, after which there would be no old rows to keep.
  await readAgain('resetQueries')
  expect(await within(card).findByText('Couldn’t load tasks', { exact: false })).toBeVisible()
  expect(within(card).queryByRole('toolbar')).toBeNull()
  await user.click(within(card).getByRole('button', { name: 'Try again' }))
  await answer(server)
  expect(await within(card).findByText('Paint')).toBeVisible()
})

test('the tasks of a locked page are read-only', async () => {
  const { server, user } = await open({
    kind: 'tasks',
    resource: 'tasks',
    rows: [{ title: 'Paint' }],
    page: { locked: true },
  })
  // Neither this click nor the one on “New task” may change anything. The task itself can still be
  // opened, but its panel offers no deletion.
  await user.click(await screen.findByRole('checkbox'))
  await user.click(button('New task'))
  await user.click(button('Paint'))
  expect(screen.getByRole('complementary')).toBeVisible()
  expect(screen.queryByRole('button', { name: 'Delete task' })).toBeNull()
  expect(server.open()).toEqual([])
})

test("pinned notes come first, and a new note gets the page's defaults and opens once it is saved", async () => {
  // Stored under the id “wall”, which the page below receives in place of a random one, so that it
  // finds these defaults.
  writeStoredSettings(pageSettingsKey('notes', 'wall'), { defaults: { tags: ['work'] } })
  const { server, user, card } = await open({
    kind: 'notes',
    resource: 'notes',
    rows: ['A', 'B', 'C'].map((title) => ({ title, pinned: title === 'C' })),
    page: { id: 'wall' },
  })
  const titles = () =>
    within(card)
      .getAllByText(/^[ABC]$/)
      .map(({ textContent }) => textContent)
  await waitFor(() => expect(titles()).toEqual(['C', 'A', 'B']))
  await user.click(button('Pin B'))
  // The new order is visible before the server has answered.
  expect(titles()).toEqual(['B', 'C', 'A'])
  await answer(server)

  const before = location.hash
  await user.click(button('New note'))
  // The address contains the id of the note, which is not known until the server replies, so the
  // dashboard stays open until then.
  expect(location.hash).toBe(before)
  await answer(server)
  expect(location.hash).toMatch(new RegExp(`/n/${server.rows().at(-1)?.id}$`))
  expect(server.rows().at(-1)).toMatchObject({ tags: ['work'] })
})

test('habits of today come first, and can be logged in the list', async () => {
  // “Rest” is planned for a weekday that is not today: Sunday, or Monday if today is a Sunday.
  // “Water” was completed yesterday, which must not count for today, and the archived habit is
  // neither listed nor counted.
  const { server, user, card } = await open({
    kind: 'habits',
    resource: 'habits',
    rows: [
      { title: 'Rest', schedule: { kind: 'weekdays', days: [new Date().getDay() === 0 ? 1 : 0] } },
      { title: 'Water', target: 3, log: { [addDays(today, -1)]: 3 } },
      { title: 'Old', archived: true },
    ],
  })
  const titles = () =>
    within(card)
      .getAllByText(/^(Rest|Water|Old)$/)
      .map(({ textContent }) => textContent)
  await waitFor(() => expect(titles()).toEqual(['Water', 'Rest']))
  expect(card).toHaveTextContent('0 of 1 done')
  const cell = button(/^Water, today/)
  // The three clicks share one `act`, so React need not render between them. Each has to build on
  // the count of the one before; counting from the rendered value could end at 1 instead of 3.
  act(() => {
    for (let click = 0; click < 3; click += 1) cell.click()
  })
  expect(card).toHaveTextContent('1 of 1 done')
  await answer(server)
  // Logging today must leave the entry of yesterday as it was.
  expect(server.rows()[1]?.['log']).toEqual({ [addDays(today, -1)]: 3, [today]: 3 })
  await user.click(button('Water'))
  expect(screen.getByRole('complementary', { name: 'Habit details' })).toBeVisible()
})

test('a ticked goal keeps its place until the user leaves the list', async () => {
  const { server, user, card } = await open({
    kind: 'goals',
    resource: 'goals',
    view: 'table',
    rows: [
      { title: 'Run', status: 'in_progress', target_date: addDays(today, 9) },
      { title: 'Sail', status: 'todo', target_date: addDays(today, -1) },
      { title: 'Swim', status: 'todo' },
    ],
  })
  const titles = () =>
    within(card)
      .getAllByText(/^(Run|Sail|Swim)$/)
      .map(({ textContent }) => textContent)
  // “Sail” is past its date and comes first, then the goal with a date, then the one without.
  await waitFor(() => expect(titles()).toEqual(['Sail', 'Run', 'Swim']))
  expect(card).toHaveTextContent('1 behind')
  await user.click(screen.getByRole('checkbox', { name: 'Mark “Sail” done' }))
  expect(card).toHaveTextContent('2 in progress')
  expect(titles()).toEqual(['Sail', 'Run', 'Swim'])
  await answer(server)
  expect(server.rows()[1]).toMatchObject({ status: 'done' })
  await user.click(screen.getByRole('heading', { name: 'Goals' }))
  await user.tab()
  // After the focus has left the list, the done goal moves to the end.
  expect(titles()).toEqual(['Run', 'Swim', 'Sail'])
})

test('a ticked step of the chosen goal also updates the status of the goal', async () => {
  const steps = [{ id: 'a', title: 'Buy shoes', done: false, weight: null }]
  const { server, user, card } = await open({
    kind: 'goals',
    resource: 'goals',
    view: 'goal',
    rows: [
      { title: 'Read more', status: 'todo', steps: [] },
      { title: 'Run', status: 'todo', steps },
    ],
  })
  // Without a choice the card starts with the first goal, which has no steps.
  await within(card).findByText('No steps yet. Add them on the goal and they appear here.')
  await user.click(button(/^Goal, /))
  await user.click(button('Run'))
  await user.click(button('1. Buy shoes'))
  // The parts of the header follow each other without spaces, since the text content of the
  // elements is simply joined. With its one step done the goal is at 100%, but its status becomes
  // “in progress” and not “done”.
  expect(card).toHaveTextContent('In progress100%1 of 1 steps')
  await answer(server)
  expect(server.rows()[1]).toMatchObject({ status: 'in_progress', steps: [{ ...steps[0], done: true }] })
})

test('the event that takes place now is updated as time passes', async () => {
  // Fakes the clock and the intervals alone; other timers go on in real time. Three minutes after
  // 10:58 it is 11:01, so the call that ends at 11:00 is over.
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'], now: new Date(`${today}T10:58`) })
  try {
    const { card } = await open({
      kind: 'calendar',
      resource: 'events',
      rows: [{ title: 'Call', start_at: `${today}T10:00`, end_at: `${today}T11:00` }],
    })
    expect(await within(card).findByText('Now')).toBeVisible()
    act(() => void vi.advanceTimersByTime(3 * 60_000))
    expect(within(card).queryByText('Now')).toBeNull()
    expect(card).toHaveTextContent('nothing left')
  } finally {
    // Runs even if an assertion fails, so the next tests get the real clock back.
    vi.useRealTimers()
  }
})

test('the budget shows only this month, and a new transaction is kept when another one is opened', async () => {
  // The day before the first of this month: for 2026-03-12 it is 2026-02-28. This works in any
  // month, whatever its length.
  const lastMonth = addDays(`${today.slice(0, 7)}-01`, -1)
  const { server, user, card } = await open({
    kind: 'budget',
    resource: 'budget/transactions',
    view: 'transactions',
    rows: [
      { name: 'Rent', kind: 'expense', amount_minor: 90_000, date: lastMonth },
      { name: 'Bread', kind: 'expense', amount_minor: 36_000, date: today, category: 'food' },
    ],
  })
  expect(await within(card).findByText('Bread')).toBeVisible()
  expect(within(card).queryByText('Rent')).toBeNull()
  expect(card).toHaveTextContent('1 over limit')
  await user.click(button('New transaction'))
  expect(screen.getByRole('textbox', { name: 'Name' })).toHaveValue('')
  expect(screen.getByRole('textbox', { name: 'Amount' })).toHaveFocus()
  // Opens another transaction while the new one is still blank. Unlike a blank task, the new
  // transaction is kept, which makes three rows on the server.
  await user.click(within(card).getByText('Bread'))
  await answer(server)
  expect(server.rows()).toHaveLength(3)
  expect(screen.getByRole('textbox', { name: 'Name' })).toHaveValue('Bread')
})

test('a session starts with the settings of its form, also as a stopwatch', async () => {
  const { user, card } = await open({ kind: 'focus', resource: 'focus-sessions', rows: [] })
  const pause = await within(card).findByRole('textbox', { name: 'Break in min' })
  await user.clear(pause)
  // The field may be empty while the user types and must not put a number back at once, or the 20
  // would be added to it.
  expect(pause).toHaveValue('')
  await user.type(pause, '20')
  await user.click(button('Stopwatch'))
  await user.click(button('Start'))
  expect(card).toHaveTextContent('A session is running.')
  const stored = JSON.parse(localStorage.getItem('nuvra:focus-session') ?? '') as unknown
  // The break was typed before the switch to the stopwatch and must survive it.
  expect(stored).toMatchObject({ session: { plan: { mode: 'stopwatch', breakMinutes: 20 } } })
})

test('the most recently used book is shown until its last page is logged', async () => {
  // The amount does not matter for the order; just the date of the session does.
  const session = (date: string) => [{ id: 's', date, amount: 5 }]
  const { server, user, card } = await open({
    kind: 'bookshelf',
    resource: 'books',
    rows: [
      { title: 'Emma', status: 'reading', length: 300, position: 120, sessions: session('2026-03-03') },
      { title: 'Ulysses', status: 'reading', date_started: '2026-03-05', sessions: [] },
      { title: 'Persuasion', status: 'reading', length: 200, position: 190, sessions: session('2026-03-10') },
      { title: 'Dubliners', status: 'tbr' },
    ],
  })
  // “Persuasion” was read on 03-10. “Ulysses” has no session, so its start on 03-05 counts, which
  // puts it before “Emma” with 03-03. “Dubliners” is not being read and is left out of the three.
  await within(card).findByRole('heading', { name: 'Persuasion' })
  expect(card).toHaveTextContent('3 on the go')
  await user.click(button(/^Book, /))
  const options = [...document.querySelectorAll('[data-option]')].map(({ textContent }) => textContent)
  expect(options).toEqual(['Persuasion', 'Ulysses', 'Emma'])
  await user.keyboard('{Escape}')
  await user.click(button('Log reading'))
  // 190 + 10 reaches the length of 200, so the book becomes “read” and leaves the open ones. The
  // card moves on to “Ulysses”, which has no length, before the server has answered.
  await user.type(await screen.findByRole('textbox', { name: 'How much did you read?' }), '10{Enter}')
  expect(within(card).getByRole('heading', { name: 'Ulysses' })).toBeVisible()
  expect(card).toHaveTextContent('length not set')
  await answer(server)
  expect(server.rows()[2]).toMatchObject({ status: 'read', position: 200 })
})
