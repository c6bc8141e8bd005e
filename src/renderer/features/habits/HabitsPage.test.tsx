/*
 * Tests the habits page as a user sees it, against a fake server that holds its answers until a
 * test releases them. This makes it possible to click while a request is still open and to refuse
 * a single request. `open` fills the server, renders the page and waits for its rows. After that,
 * tests act through the page and compare both the visible rows and the rows on the server.
 */
import { act, fireEvent, screen, waitFor, within } from '@testing-library/react'
import { beforeEach, expect, test } from 'vitest'
import { addDays, todayISO } from '@/lib/dates'
import { randomId } from '@/lib/randomId'
import { stageHandoff } from '@/workspace/revealBus'
import type { Page } from '@/workspace/types'
import { heldServer, type WireRow } from '../../../../test/renderer/heldServer'
import { aPage, aSpace, renderInWorkspace } from '../../../../test/renderer/render'
import { HabitsPage } from './HabitsPage'

/**
 * Read once for the whole file, so all tests and helpers mean the same day.
 */
const today = todayISO()
const yesterday = addDays(today, -1)
let server: ReturnType<typeof heldServer>
let page: Page
/**
 * Answers the waiting requests inside `act`, so that the resulting renders are finished before the
 * next check.
 */
const answer = () => act(() => server.answerAll())

// Each test gets its own server, so no rows or open requests are carried over.
beforeEach(() => {
  server = heldServer('/api/habits/', 'habits')
})

/**
 * Renders a page with the given habits and returns the simulated user. `fields` changes the page
 * itself, for example to lock it.
 */
async function open(rows: readonly Partial<WireRow>[], fields: Partial<Page> = {}) {
  // Uses a random id, so state that is kept per page can't pass from one test to the next.
  page = aPage(randomId('p'), 'habits', fields)
  server.add(...rows.map(({ title }) => String(title)))
  const always = { created_at: '2026-01-01T08:00:00', log: {} }
  // Later sources win: a row gets the common date and empty log first, then the values of the
  // test. Rows are matched by index, so the server has to keep the order in which they were added.
  server.rows().forEach((row, index) => Object.assign(row, always, rows[index]))
  const space = aSpace('s', 'Home', [page])
  const rendered = renderInWorkspace(<HabitsPage page={page} space={space} />, { spaces: [space] })
  await answer()
  // Archived habits are not shown at first, so they are not counted here.
  await waitFor(() => expect(names()).toHaveLength(rows.filter(({ archived }) => !archived).length))
  return rendered.user
}

/**
 * Reads the names in the order of the document, which is what the sorting tests compare.
 */
const names = () => [...document.querySelectorAll('.dt-title')].map(({ textContent }) => textContent)
const button = (name: string | RegExp) => screen.getByRole('button', { name })
/**
 * The label of a cell starts with the habit's name and a comma, and there is one such button per
 * day; `data-day` picks the right one. The name becomes part of a regular expression, so it should
 * be plain text.
 */
const cell = (name: string, day = today) =>
  screen
    .getAllByRole('button', { name: new RegExp(`^${name}, `) })
    .find((each) => each.dataset['day'] === day) as HTMLElement
/**
 * Reads the log on the server, not on the page, and therefore shows only what has been answered.
 */
const logOf = (title: string) => server.rows().find((row) => row.title === title)?.['log']

test('every click counts, even if the clicks are faster than the server', async () => {
  await open([{ title: 'Water', target: 8, log: { [yesterday]: 8 } }])
  const square = cell('Water')
  // All five clicks happen in one go, before the server has answered any of them. If each click
  // started from the last answered value, the result would be 1 and not 5.
  act(() => {
    for (let click = 0; click < 5; click += 1) square.click()
  })
  expect(cell('Water')).toHaveAccessibleName(
    'Water, ' + expectedDay() + ': 5 of 8 · right-click to fill the day',
  )
  await answer()
  expect(logOf('Water')).toEqual({ [yesterday]: 8, [today]: 5 })
  // A click with Shift takes one away, so today goes from 5 to 4. Yesterday is already full with 8
  // of 8, so a right-click empties it, and its entry disappears from the log. No menu may open on
  // these cells.
  fireEvent.click(cell('Water'), { shiftKey: true })
  fireEvent.contextMenu(cell('Water', yesterday))
  expect(screen.queryByRole('menu')).toBeNull()
  await answer()
  expect(logOf('Water')).toEqual({ [today]: 4 })
})

/**
 * Noon without a time zone is read as local time. A date alone would be read as UTC and could show
 * the day before, depending on the time zone.
 */
const expectedDay = () =>
  new Date(`${today}T12:00`).toLocaleDateString('en-US', { weekday: 'short', day: 'numeric', month: 'short' })

test('a refused entry is rolled back without the others', async () => {
  await open([{ title: 'Walk' }])
  act(() => cell('Walk', yesterday).click())
  // Holds the request for yesterday, so that today is logged while it is still open. Only the
  // first one is refused: yesterday goes back to "not logged", and today has to stay done.
  const first = await server.request('PATCH')
  act(() => cell('Walk').click())
  await act(() => first.refuse())
  await answer()
  expect(cell('Walk', yesterday)).toHaveAccessibleName(/not logged/)
  expect(cell('Walk')).toHaveAccessibleName(/done/)
  expect(logOf('Walk')).toEqual({ [today]: 1 })
})

// Read starts with one logged day and Walk with none. After the direction is switched by a click
// on "Asc", Read comes first.
test('logging leaves rows where they are, and they are sorted again before a new one is added', async () => {
  const log = { [yesterday]: 1 }
  const user = await open([{ title: 'Walk' }, { title: 'Read', log }])
  await user.click(button('Sort'))
  await user.click(button('Add sort'))
  await user.click(button('Streak'))
  await user.click(button('Asc'))
  await user.keyboard('{Escape}')
  expect(names()).toEqual(['Read', 'Walk'])
  await user.click(cell('Walk'))
  await user.click(cell('Walk', yesterday))
  await user.click(cell('Walk', addDays(today, -2)))
  // Walk now has three days in a row against one, but the rows must not move under the pointer.
  // The order changes only when a habit is added: Walk, Read and then the new one.
  expect(names()).toEqual(['Read', 'Walk'])
  await user.click(button('Add a new habit'))
  await user.keyboard('Draw{Enter}')
  expect(names()).toEqual(['Walk', 'Read', 'Draw'])
})

test('the arrow keys move between the days, and Tab stops at one day per row', async () => {
  const user = await open([{ title: 'Walk' }, { title: 'Read' }])
  cell('Walk').focus()
  // Starts at today in the first row, goes one day back and one row down, and logs that day with
  // Enter.
  await user.keyboard('{ArrowLeft}{ArrowDown}{Enter}')
  expect(cell('Read', yesterday)).toHaveFocus()
  expect(cell('Read', yesterday)).toHaveAccessibleName(/done/)
  // Read is the last row, so the arrow down stays there. Home goes to the first day shown, six
  // days before today.
  await user.keyboard('{ArrowDown}{Home}')
  expect(cell('Read', addDays(today, -6))).toHaveFocus()
  // Two rows give two tab stops, however many days were visited.
  expect(document.querySelectorAll('[data-day][tabindex="0"]')).toHaveLength(2)
})

test('a new habit is named in its row beside its open panel, and is deleted if nothing was entered', async () => {
  const user = await open([{ title: 'Walk' }])
  button('New habit').focus()
  await user.keyboard('{Enter}')
  expect(screen.getByRole('complementary', { name: 'Habit details' })).toBeVisible()
  // The panel opens as well, but the focus belongs to the name field in the table, so that typing
  // can start at once.
  expect(within(screen.getByRole('table')).getByRole('textbox')).toHaveFocus()
  await user.keyboard('Read{Enter}')
  await user.click(button('Done'))
  await answer()
  expect(server.rows().map(({ title }) => title)).toEqual(['Walk', 'Read'])

  // This time nothing is typed before the panel is closed, so the new habit must not remain and
  // the server still has two rows.
  await user.click(button('New habit'))
  await user.click(button('Done'))
  await answer()
  expect(server.rows()).toHaveLength(2)
})

test('Escape saves the name of a new habit, but discards a later change', async () => {
  const user = await open([{ title: 'Walk' }])
  await user.click(button('New habit'))
  // For a new habit, Escape keeps what was typed. On the second edit it drops " more", so the
  // server still has "Read".
  await user.keyboard('Read{Escape}')
  await user.click(screen.getByText('Read'))
  await user.keyboard(' more{Escape}')
  await answer()
  expect(server.rows().map(({ title }) => title)).toEqual(['Walk', 'Read'])
})

test('a habit that is sent to the page is shown in the tracker, even if the statistics were open', async () => {
  const user = await open([{ title: 'Walk' }])
  await user.click(screen.getByRole('tab', { name: 'Statistics' }))
  expect(screen.getByText('Every habit, best first — over the last 90 days')).toBeVisible()
  // The habit arrives from outside the page while the statistics are open. The names exist only in
  // the tracker, so finding them proves that the page has switched back.
  act(() => stageHandoff(page.id, { title: 'Sent', notes: '' }))
  await waitFor(() => expect(names()).toEqual(['Walk', 'Sent']))
})

// The click on the cell and the click on the name must both do nothing, and the menu is reduced to
// the one entry that changes nothing.
test('a locked page shows everything, but nothing can be logged', async () => {
  const user = await open([{ title: 'Walk' }], { locked: true })
  await user.click(cell('Walk'))
  await user.click(screen.getByText('Walk'))
  expect(screen.queryByRole('textbox')).toBeNull()
  fireEvent.contextMenu(cell('Walk'))
  const items = await screen.findAllByRole('menuitem')
  expect(items.map(({ textContent }) => textContent)).toEqual(['Open details'])
  // No request is waiting, so the click on the cell was not sent to the server.
  expect(server.open()).toEqual([])
})

test('archiving removes a habit from the tracker and keeps its history', async () => {
  const user = await open([{ title: 'Walk', log: { [yesterday]: 1 } }, { title: 'Read' }])
  await user.click(button('Open Walk'))
  await user.click(button('Archive habit'))
  await answer()
  expect(names()).toEqual(['Read'])
  expect(screen.queryByRole('complementary')).toBeNull()
  await user.click(button('Show archived habits'))
  // Archived habits come after the active ones, although Walk was added first.
  expect(names()).toEqual(['Read', 'Walk'])
  expect(logOf('Walk')).toEqual({ [yesterday]: 1 })

  await user.click(button('Open Walk'))
  await user.click(button('Delete habit'))
  // Deleting, unlike archiving, takes the history along, so the question names the number of
  // logged days.
  expect(screen.getByText(/^Its 1 logged day goes with it\./)).toBeVisible()
})

// The only habit is hidden, so the page starts without rows, and clearing the filters has to
// reveal archived habits too.
test('if all habits of a page are archived, "Clear filters" shows them', async () => {
  const user = await open([{ title: 'Walk', archived: true }])
  await user.click(button('Clear filters'))
  expect(names()).toEqual(['Walk'])
})

test('all digits typed into the target field are undone in one step', async () => {
  const user = await open([{ title: 'Read' }])
  await user.click(button('Open Read'))
  const target = screen.getByRole('textbox', { name: 'Target a day' })
  await user.clear(target)
  // The leading zero is dropped, so "0150" is stored as 150. At this value the "More" button is
  // disabled.
  await user.type(target, '0150')
  await answer()
  expect(server.rows()[0]).toMatchObject({ target: 150 })
  expect(button('More')).toHaveAttribute('aria-disabled', 'true')
  // Leaves the field first, so that the undo is not typed into it. One undo then goes back to 1,
  // past every digit and the clearing of the field.
  await user.tab()
  await user.keyboard('{Control>}z{/Control}')
  await answer()
  expect(server.rows()[0]).toMatchObject({ target: 1 })
})
