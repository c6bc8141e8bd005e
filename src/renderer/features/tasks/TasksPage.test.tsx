/*
 * Drives the whole tasks page through its visible controls, and compares the table with the rows
 * of a held server. Requests wait until a test answers them, so it can look at the page before a
 * reply, after it, or after a refusal. `open` creates the page, fills the server and waits for the
 * table; the small helpers then find rows, buttons and the details panel. Most settings are
 * written to local storage, either before rendering or followed by a hand-made storage event.
 */
import { act, cleanup, fireEvent, screen, waitFor, within } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { addDays, todayISO } from '@/lib/dates'
import { randomId } from '@/lib/randomId'
import { queryClient } from '@/lib/queryClient'
import { discardRefused } from '@/workspace/records/sending/refused'
import { stageHandoff } from '@/workspace/revealBus'
import { spacesKey } from '@/workspace/spaces/operations'
import type { Page } from '@/workspace/types'
import { heldServer, type WireRow } from '../../../../test/renderer/heldServer'
import { aPage, aSpace, renderInWorkspace } from '../../../../test/renderer/render'
import { tasks } from './data'
import { TasksPage } from './TasksPage'

/**
 * Replaced before each test, so rows and open requests do not carry over.
 */
let server: ReturnType<typeof heldServer>
/**
 * Set by `open`; helpers that use `page.id` work only after it has run.
 */
let page: Page
/**
 * Wrapped in `act`, so that the renders caused by the replies are finished before the next
 * expectation.
 */
const answer = () => act(() => server.answerAll())

beforeEach(() => {
  server = heldServer('/api/tasks/', 'tasks')
})

/**
 * Fills the server before rendering, answers the first load and waits until the table has as many
 * titles as there are rows. Returns the user who operates the page.
 */
async function open(rows: readonly Partial<WireRow>[], fields: Partial<Page> = {}) {
  page = aPage(randomId('p'), 'tasks', fields)
  server.add(...rows.map(({ title }) => String(title)))
  server
    .rows()
    .forEach((row, index) => Object.assign(row, { status: 'todo', priority: 'medium' }, rows[index]))
  const space = aSpace('s', 'Home', [page])
  const rendered = renderInWorkspace(<TasksPage page={page} space={space} />, { spaces: [space] })
  await answer()
  await waitFor(() => expect(names()).toHaveLength(rows.length))
  return rendered.user
}

/**
 * Titles come in the order of the document, so comparing this list checks the sorting as well as
 * the content.
 */
const names = () => [...document.querySelectorAll('.dt-title')].map(({ textContent }) => textContent)
/**
 * The name has to occur once on the screen, or the lookup throws; with the panel open, that can
 * need a narrower selector.
 */
const row = (name: string) => within(screen.getByText(name).closest('[data-row-id]') as HTMLElement)
const button = (name: string | RegExp) => screen.getByRole('button', { name })
/**
 * Looks the panel up anew on every call, because it can close and open again within a test.
 */
const panel = () => within(screen.getByRole('complementary', { name: 'Task details' }))
/** Changes a task without using the page, as another view or another device would. */
const changeElsewhere = async (title: string, patch: object) => {
  // The title is searched among the rows of the server, so it must be the one stored there, not
  // one still being typed.
  const id = server.rows().find((each) => each.title === title)?.id ?? ''
  act(() => tasks.page(page.id).update.mutate({ id, patch }))
  await answer()
}

// Renders without `open`, because the page needs the fixed id that is listed among the exceptions.
test('the full table of a page that is exempt from focus mode can be edited', async () => {
  localStorage.setItem('nuvra:focus-mode', 'true')
  localStorage.setItem('nuvra:focus-exceptions', '["exempt"]')
  const space = aSpace('s', 'Home', [aPage('exempt', 'tasks')])
  renderInWorkspace(<TasksPage page={space.pages[0] as Page} space={space} bare />, { spaces: [space] })
  await answer()
  expect(await screen.findByRole('button', { name: 'New task' })).toBeVisible()
})

// The search "pai" matches "Paint", but the filter for high priority excludes it, as rows default
// to medium. Adding a task has to lift both.
test('adding a task clears the search and the filters, and the new task can be named at the end of the table', async () => {
  const user = await open([
    { title: 'Paint' },
    { title: 'Call', due_date: todayISO() },
    { title: 'Old', status: 'done' },
  ])
  await user.click(button('Search tasks'))
  await user.type(screen.getByRole('textbox', { name: 'Search tasks' }), 'pai')
  await user.click(button('Filter'))
  await user.click(button('Add condition'))
  await user.click(button('Priority'))
  await user.click(button('High'))
  await user.keyboard('{Escape}')
  expect(screen.getByText('Nothing matches')).toBeVisible()

  await user.click(button('Add a new task'))
  await user.type(screen.getByRole('textbox', { name: 'Name' }), 'New{Enter}')
  // "Call" leads because it is due today, and "Old" follows the open tasks because it is done.
  // "New" stands even after "Old" while it is fresh, instead of being sorted in.
  expect(names()).toEqual(['Call', 'Paint', 'Old', 'New'])
  await answer()
  expect(server.rows().at(-1)).toMatchObject({ title: 'New', status: 'todo' })
})

// Tries the checkbox, the name and the focus mark in turn; no field may open.
test('a locked page shows everything, but nothing can be changed', async () => {
  const user = await open([{ title: 'Paint' }], { locked: true })
  await user.click(row('Paint').getByRole('checkbox'))
  await user.click(screen.getByText('Paint'))
  await user.click(button('Mark as needing focus'))
  expect(screen.queryByRole('textbox')).toBeNull()
  await user.click(button('Actions for Paint'))
  expect(screen.getAllByRole('menuitem').map(({ textContent }) => textContent)).toEqual(['Open details'])
  // No open request shows that none of the clicks reached the server, not just that the table
  // looks the same.
  expect(server.open()).toEqual([])
})

// The subtasks are unfolded first, and then the only one is removed. Adding another from the menu
// must still show it in the row.
test('a subtask that is added from the menu is visible, even after the last one was removed', async () => {
  const user = await open([{ title: 'Paint', subtasks: [{ id: 's-1', title: 'Sand', done: false }] }])
  await user.click(button('Show subtasks'))
  await user.click(button('Open Paint'))
  await user.click(button('Remove Sand'))
  await user.click(button('Actions for Paint'))
  await user.click(await screen.findByRole('menuitem', { name: 'Add a subtask' }))
  // Searched inside the table, since the open panel could contain the same text.
  expect(within(screen.getByRole('table')).getByText('New subtask')).toBeVisible()
})

// The first click only asks; the task goes after the second "Delete", which is looked up inside
// the dialog.
test('deleting a task has to be confirmed, and closes its panel', async () => {
  const user = await open([{ title: 'Paint' }, { title: 'Call' }])
  await user.click(button('Open Paint'))
  await user.click(button('Delete task'))
  const question = within(screen.getByRole('dialog', { name: 'Delete “Paint”?' }))
  await user.click(question.getByRole('button', { name: 'Delete' }))
  await answer()
  expect(names()).toEqual(['Call'])
  expect(screen.queryByRole('complementary')).toBeNull()
})

// Follows the keyboard focus through a full round trip, and then through a deletion that removes
// the row it came from.
test('the focus moves into the panel, back to the row, and to the next row after a deletion', async () => {
  const user = await open([{ title: 'Paint' }, { title: 'Call' }])
  button('Open Paint').focus()
  await user.keyboard('{Enter}')
  expect(panel().getByRole('textbox', { name: 'Task name' })).toHaveFocus()
  await user.keyboard('{Escape}')
  await waitFor(() => expect(button('Open Paint')).toHaveFocus())
  // The cell of the row that was used last stays reachable with Tab.
  expect(screen.getByRole('cell', { name: 'Paint' })).toHaveAttribute('tabindex', '0')

  button('Actions for Paint').focus()
  // Opens the menu, jumps to its last item and chooses it, which brings up the question about
  // deleting.
  await user.keyboard('{Enter}{End}{Enter}')
  await user.click(within(await screen.findByRole('dialog')).getByRole('button', { name: 'Delete' }))
  // The lookup throws while two checkboxes exist, so this also waits until the deleted row is
  // gone.
  await waitFor(() => expect(screen.getByRole('checkbox')).toHaveFocus())
  expect(names()).toEqual(['Call'])
})

// Both tasks are a day late, but the finished one is not marked, so the count starts at 1 and
// drops to 0 when "Late" is ticked.
test('a due date in the past is marked until its task is done', async () => {
  const yesterday = addDays(todayISO(), -1)
  const user = await open([
    { title: 'Late', due_date: yesterday },
    { title: 'Done', due_date: yesterday, status: 'done' },
  ])
  const marked = () => document.querySelectorAll('[data-label="Due date"] .text-danger-text').length
  expect(marked()).toBe(1)
  await user.click(row('Late').getByRole('checkbox'))
  expect(marked()).toBe(0)
})

// The panel starts from "Blue" and the user appends " or green", while elsewhere the text becomes
// "Red". The field keeps what is being typed; once the panel has closed, both changes are merged
// into "Red or green".
test('text in the panel is kept when it closes, and merged with the changes of another window', async () => {
  const user = await open([{ title: 'Paint', notes: 'Blue' }])
  await user.click(button('Open Paint'))
  await user.type(panel().getByRole('textbox', { name: 'Add a subtask' }), 'Buy brushes')
  await user.type(panel().getByRole('textbox', { name: 'Notes' }), ' or green')
  await changeElsewhere('Paint', { notes: 'Red' })
  expect(panel().getByRole('textbox', { name: 'Notes' })).toHaveValue('Blue or green')

  await user.click(button('Close details'))
  await user.click(button('Open Paint'))
  // This draft was not submitted as a subtask, yet it survives closing the panel.
  expect(panel().getByRole('textbox', { name: 'Add a subtask' })).toHaveValue('Buy brushes')
  expect(panel().getByRole('textbox', { name: 'Notes' })).toHaveValue('Red or green')
  await answer()
  expect(server.rows()[0]).toMatchObject({ notes: 'Red or green' })
})

// The longest accepted name has 10,000 characters. One more must neither be sent nor lost, in the
// panel as well as in the cell.
test('a name that is too long for the server stays in its field until it is shortened', async () => {
  const user = await open([{ title: 'Paint' }])
  const long = 'a'.repeat(10_001)
  // Sets the whole value with one change event and then leaves the field, which is what triggers
  // saving.
  const write = (field: HTMLElement, value: string) => {
    fireEvent.change(field, { target: { value } })
    fireEvent.blur(field)
  }
  await user.click(button('Open Paint'))
  const name = panel().getByRole('textbox', { name: 'Task name' })
  write(name, long)
  await user.click(button('Close details'))
  await user.click(button('Open Paint'))
  expect(panel().getByRole('textbox', { name: 'Task name' })).toHaveValue(long)
  expect(server.open()).toEqual([])
  // Cutting one letter leaves exactly 10,000, so this write goes through.
  write(panel().getByRole('textbox', { name: 'Task name' }), long.slice(1))
  await answer()
  expect(server.rows()[0]?.title).toHaveLength(10_000)

  await user.click(button('Close details'))
  await user.click(screen.getByText(/^aaa/, { selector: '.dt-title' }))
  const cell = screen.getByRole('textbox', { name: 'Name' })
  fireEvent.change(cell, { target: { value: long } })
  await user.click(document.body)
  expect(cell).toHaveValue(long)
  expect(server.open()).toEqual([])
})

// "Done" closes the panel in both halves. The blank task disappears with it, while the one handed
// over with a title remains, although the user did not edit it.
test('an untouched new task is deleted when its panel closes, but one that was sent to the page stays', async () => {
  const user = await open([{ title: 'Paint' }])
  await user.click(button('New task'))
  await user.click(button('Done'))
  await answer()
  expect(server.rows()).toHaveLength(1)

  act(() => stageHandoff(page.id, { title: 'Sent', notes: '' }))
  await waitFor(() => expect(panel().getByRole('textbox', { name: 'Task name' })).toHaveValue('Sent'))
  await user.click(button('Done'))
  await answer()
  expect(server.rows().map(({ title }) => title)).toEqual(['Paint', 'Sent'])
})

// The effort of 90 minutes reads "1h 30m", and must read so again after a 7 was typed and
// discarded. The loop also shows that the panel survives Escape in a number field, since the
// second field is then found in it.
test('Escape discards a number in the panel, but saves a name, and closes the panel only then', async () => {
  const user = await open([{ title: 'Paint', effort_minutes: 90 }])
  await user.click(button('Open Paint'))
  for (const [name, before] of [
    ['Estimated effort', '1h 30m'],
    ['Progress percentage', ''],
  ] as const) {
    const field = panel().getByRole('textbox', { name })
    await user.type(field, '7{Escape}')
    expect(field).toHaveValue(before)
  }
  // In the name field, one Escape does both: it keeps the typed " it" and closes the panel.
  await user.type(panel().getByRole('textbox', { name: 'Task name' }), ' it{Escape}')
  expect(screen.queryByRole('complementary')).toBeNull()
  await answer()
  expect(server.rows()).toMatchObject([{ title: 'Paint it', effort_minutes: 90 }])
})

test.each(['Add a new task', 'New task'])(
  'after a task was added with "%s" and named, the next letter starts another one',
  async (add) => {
    const user = await open([{ title: 'Paint' }])
    await user.click(button(add))
    // After Enter, the B of "Book train" both starts the next task and becomes its first letter.
    // The P with Shift checks that a capital works too.
    await user.keyboard('Call{Enter}Book train{Enter}{Shift>}P{/Shift}ack{Enter}')
    expect(names()).toEqual(['Paint', 'Call', 'Book train', 'Pack'])
    await user.keyboard('{Escape}')
    await waitFor(() => expect(button(add)).toHaveFocus())
    // Each of these keys ends the series, so the "xy" after it must not create a task. That is why
    // three plain "Sing" rows are expected below.
    for (const first of ['{ArrowDown}', '{Escape}', '{Control>}b{/Control}']) {
      await user.click(button(add))
      await user.keyboard(`Sing{Enter}${first}xy`)
    }
    await user.click(button(add))
    await user.keyboard('Rest{Enter}')
    // A click elsewhere ends the series as well.
    await user.click(screen.getByRole('heading', { level: 1 }))
    await user.keyboard('xy')
    await answer()
    const titles = server.rows().map(({ title }) => title)
    expect(titles).toEqual(['Paint', 'Call', 'Book train', 'Pack', 'Sing', 'Sing', 'Sing', 'Rest'])
  },
)

// The second Enter confirms a change to an existing name, not the naming of a new task, so "xy"
// has to go nowhere.
test('a letter does not start another task after a name was only changed', async () => {
  const user = await open([{ title: 'Paint' }])
  await user.click(button('New task'))
  await user.keyboard('Call{Enter}')
  await user.type(panel().getByRole('textbox', { name: 'Task name' }), ' Ben{Enter}')
  await user.keyboard('xy')
  expect(names()).toEqual(['Paint', 'Call Ben'])
})

test.each([
  { where: 'opens the panel on a phone', phone: true, editing: false },
  { where: 'opens the panel while focus mode prevents editing in cells', phone: false, editing: false },
  { where: 'is missing while focus mode prevents all editing', phone: false, editing: true },
])('the menu item "Rename" $where', async ({ phone, editing }) => {
  // The stub matches whatever media query is asked, which makes the page take its phone layout.
  if (phone)
    vi.stubGlobal('matchMedia', () => ({ matches: true, addEventListener() {}, removeEventListener() {} }))
  else localStorage.setItem('nuvra:focus-mode', 'true')
  // With `editing` false, focus mode still allows changes in the panel; with true it blocks them,
  // and the item is gone.
  localStorage.setItem('nuvra:focus-scopes', JSON.stringify({ editing }))
  const user = await open([{ title: 'Paint' }])
  await user.pointer({ keys: '[MouseRight]', target: screen.getByText('Paint') })
  await screen.findByRole('menu')
  const rename = screen.queryByRole('menuitem', { name: 'Rename' })
  if (editing) {
    expect(rename).toBeNull()
    return
  }
  await user.click(rename as HTMLElement)
  // The typed " it" lands behind "Paint", so the field has to be focused with the caret at the
  // end.
  await user.keyboard(' it{Enter}')
  expect(screen.getByRole('textbox', { name: 'Task name' })).toHaveValue('Paint it')
  vi.unstubAllGlobals()
})

// Goes through the ways of leaving a fresh row. What counts is whether a value was changed, not
// whether a cell was visited.
test('a new task is deleted if nothing was entered in its cells, but stays if a value was chosen', async () => {
  const user = await open([{ title: 'Paint' }])
  for (const leave of ['{Escape}', '{Enter}', '{Tab}{Escape}']) {
    await user.click(button('Add a new task'))
    await user.keyboard(leave)
    // The key is part of the compared value, so a failure tells which round it was.
    expect([leave, names()]).toEqual([leave, ['Paint']])
    expect(button('Add a new task')).toHaveFocus()
  }
  // Moving to another control discards the row too, and the server must be left with "Paint"
  // alone.
  await user.click(button('Add a new task'))
  await user.click(button('Search tasks'))
  await answer()
  expect(server.rows()).toHaveLength(1)

  await user.click(button('Add a new task'))
  await user.keyboard('{Tab}')
  // Selects the status that the task already has.
  await user.keyboard('{Enter}')
  // The row still stands while it is in use; the click outside then removes it, because choosing
  // the same status changes nothing.
  expect(names()).toEqual(['Paint', 'Untitled task'])
  await user.click(document.body)
  expect(names()).toEqual(['Paint'])

  await user.click(button('Add a new task'))
  // Takes the last empty cell, which belongs to the new row at the end of the table.
  const [ownCell = document.body] = screen.getAllByRole('cell', { name: '—' }).slice(-1)
  await user.pointer({ keys: '[MouseRight]', target: ownCell })
  await screen.findByRole('menu')
  await user.keyboard('{Escape}')
  // Opening and closing a context menu on the row does not count as leaving it.
  expect(names()).toEqual(['Paint', 'Untitled task'])
  await user.click(document.body)
  expect(names()).toEqual(['Paint'])

  await user.click(button('Add a new task'))
  // The arrow moves to a different status before Enter, so a real value is chosen and the row is
  // kept.
  await user.keyboard('{Tab}{ArrowDown}{Enter}')
  await user.click(document.body)
  expect(names()).toEqual(['Paint', 'Untitled task'])
})

// The new task first gets a due date and then a priority that the filter excludes. It must stay in
// view at the end all the same, until "Paint" is used.
test.each(['Add a new task', 'New task'])(
  'a task that was added with "%s" keeps its place until another one is used',
  async (add) => {
    const user = await open([
      { title: 'Paint', due_date: '2050-01-01' },
      { title: 'Call', due_date: '2060-01-01' },
    ])
    // Opens the cell of one column in the named row and picks a value in the dialog that follows.
    const choose = async (name: string, column: string, value: string) => {
      const cells = screen.getByText(name, { selector: '.dt-title' }).closest('[data-row-id]')
      await user.click(cells?.querySelector(`[data-label="${column}"]`) ?? document.body)
      await user.click(within(await screen.findByRole('dialog')).getByRole('button', { name: value }))
    }
    await user.click(button('Filter'))
    await user.click(button('Add condition'))
    await user.click(button('Priority'))
    await user.click(button('Medium'))
    await user.keyboard('{Escape}')

    await user.click(button(add))
    await user.keyboard('First{Enter}')
    await answer()
    await choose('First', 'Due date', 'Today')
    await choose('First', 'Priority', 'High')
    expect(names()).toEqual(['Paint', 'Call', 'First'])
    // "Paint" already has this status, so it is the use of another row, not a change of data, that
    // lets "First" drop out of the filter.
    await choose('Paint', 'Status', 'Not started')
    expect(names()).toEqual(['Paint', 'Call'])
  },
)

// Ticking "Paint" would sort it behind "Call". Opening its own name must not trigger the move, but
// opening "Call" does.
test('the cells of a ticked task open in place, and it moves only when another task is used', async () => {
  const user = await open([{ title: 'Paint' }, { title: 'Call' }, { title: 'Old', status: 'done' }])
  const openName = (name: string) => user.click(screen.getByText(name, { selector: '.dt-title' }))
  await user.click(row('Paint').getByRole('checkbox'))
  await openName('Paint')
  expect(screen.getByRole('textbox', { name: 'Name' })).toHaveValue('Paint')
  await user.keyboard('{Escape}')
  expect(names()).toEqual(['Paint', 'Call', 'Old'])
  await openName('Call')
  await user.keyboard('{Escape}')
  expect(names()).toEqual(['Call', 'Paint', 'Old'])
})

test('text that is being typed into a task is sent although another window deletes it, and no button gets the focus', async () => {
  const user = await open([{ title: 'Paint' }, { title: 'Call' }])
  await user.click(button('Open Paint'))
  await user.type(panel().getByRole('textbox', { name: 'Notes' }), 'Two')
  // The row vanishes on the server alone; the page learns of it through the refetch that is
  // started next.
  server.rows().shift()
  act(() => void queryClient.invalidateQueries({ queryKey: ['tasks', page.id] }))
  await act(async () => (await server.request('GET')).answer())
  await waitFor(() => expect(names()).toEqual(['Call']))
  // Waits one frame, so that a focus change scheduled for it would have happened before the check.
  await act(() => new Promise((resolve) => requestAnimationFrame(resolve)))
  expect(document.body).toHaveFocus()
  // The typed text is sent even though its row has left the table, and the server then answers
  // that the task is gone.
  const write = await server.request('PATCH')
  expect(write.body).toEqual({ notes: 'Two' })
  await act(() => write.refuse(404))
  await answer()
  act(discardRefused)
})

test('text that is being typed into a task is sent although another window deletes its page', async () => {
  const user = await open([{ title: 'Paint' }])
  await user.click(button('Open Paint'))
  await user.type(panel().getByRole('textbox', { name: 'Notes' }), 'Two')
  // Emptying the spaces takes the page away, and the cleanup unmounts the panel with the text
  // still unsaved. The update has to leave without any component on the screen.
  act(() => void queryClient.setQueryData(spacesKey, []))
  cleanup()
  const write = await server.request('PATCH')
  expect(write.body).toEqual({ notes: 'Two' })
  await write.refuse(404)
  await answer()
  discardRefused()
})

// Only "Example" is marked as a sample. The task sent over arrives before the examples are
// cleared, and must not be swept away with them.
test('a task that is sent to a page with example data is still there when the examples are cleared', async () => {
  const user = await open([{ title: 'Example', is_sample: true }])
  act(() => stageHandoff(page.id, { title: 'Sent', notes: '' }))
  await user.click(await screen.findByRole('button', { name: 'Clear and start fresh' }))
  await user.click(button('Done'))
  await answer()
  expect(server.rows().map(({ title }) => title)).toEqual(['Sent'])
})

test('the settings of the page determine how long "1d" is', async () => {
  const user = await open([{ title: 'Paint', effort_minutes: 480 }])
  localStorage.setItem(`nuvra:tasks-settings:${page.id}`, '{"hoursPerDay":6}')
  // Browsers do not fire this event in the window that wrote the value, so it is dispatched by
  // hand to make the page read the settings again.
  act(() => void dispatchEvent(new StorageEvent('storage')))
  // At 6 hours, a day has 360 minutes, so 480 minutes are one day and 120 minutes. Typing "2d"
  // below gives 2 × 360 = 720.
  expect(row('Paint').getByText('1d 2h')).toBeVisible()
  await user.click(button('Open Paint'))
  await user.clear(panel().getByRole('textbox', { name: 'Estimated effort' }))
  await user.type(panel().getByRole('textbox', { name: 'Estimated effort' }), '2d{Enter}')
  await answer()
  expect(server.rows()[0]).toMatchObject({ effort_minutes: 720 })
})

type User = Awaited<ReturnType<typeof open>>
// Runs the same check for four ways of completing a task, which must all lead to the same stored
// result.
test.each<[string, (user: User) => Promise<void>]>([
  ['its checkbox', (user) => user.click(row('Door').getByRole('checkbox'))],
  [
    'its menu',
    async (user) => {
      await user.click(button('Actions for Door'))
      await user.click(await screen.findByRole('menuitem', { name: 'Mark done' }))
    },
  ],
  [
    'its status cell',
    async (user) => {
      await user.click(row('Door').getByText('Not started'))
      await user.click(button('Done'))
    },
  ],
  [
    'its panel',
    async (user) => {
      await user.click(button('Open Door'))
      await user.click(panel().getByRole('button', { name: /^Status/ }))
      await user.click(within(await screen.findByRole('dialog')).getByRole('button', { name: 'Done' }))
    },
  ],
])('completing a task with %s also completes its subtasks, if that is turned on', async (_, complete) => {
  const subtask = { id: 'a', title: 'Sand', done: false }
  const user = await open([{ title: 'Door', subtasks: [subtask] }])
  // Written after `open`, because the key contains the id of the page.
  localStorage.setItem(`nuvra:tasks-settings:${page.id}`, '{"completeSubtasksWithTask":true}')
  act(() => void dispatchEvent(new StorageEvent('storage')))
  await complete(user)
  await answer()
  // Both the status and the subtask are compared on the server, where the subtask keeps its other
  // fields.
  expect(server.rows()[0]).toMatchObject({ status: 'done', subtasks: [{ ...subtask, done: true }] })
})

test('all subtasks are ticked, even if the clicks are faster than rendering', async () => {
  const subtasks = ['Sand', 'Prime', 'Paint'].map((title) => ({ id: title, title, done: false }))
  const user = await open([{ title: 'Door', subtasks }])
  await user.click(button('Open Door'))
  const boxes = panel().getAllByRole('checkbox')
  // The three clicks share one `act`, so nothing is rendered in between. If each started from the
  // rendered list, the last write would undo the first two and leave only "Paint" ticked.
  act(() => {
    for (const box of boxes) box.click()
  })
  await answer()
  expect(server.rows()[0]).toMatchObject({ subtasks: subtasks.map((each) => ({ ...each, done: true })) })
})
