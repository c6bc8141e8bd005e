/*
 * Renders tasks, goals and habits in the places listed here and checks that ticking a row off has
 * the same effect on the server's row in each, and that a blank name reads as untitled. ROWS holds
 * what is expected per type, PLACES pairs each type with a screen, and open builds the server, the
 * pages and the settings for one pair before the tests act on it.
 */
import { act, screen } from '@testing-library/react'
import type { ReactNode } from 'react'
import { Route, Routes } from 'react-router'
import { expect, test, vi } from 'vitest'
import { DashboardPage } from '@/features/dashboard/DashboardPage'
import { newWidget, SETTINGS_KEY } from '@/features/dashboard/settings'
import { FocusPage } from '@/features/focus/FocusPage'
import { GoalsPage } from '@/features/goals/GoalsPage'
import { HabitsPage } from '@/features/habits/HabitsPage'
import { NoteEditorPage } from '@/features/notes/editor/NoteEditorPage'
import { TasksPage } from '@/features/tasks/TasksPage'
import { formatWeekday, todayISO } from '@/lib/dates'
import { itemRoute } from '@/workspace/routes'
import type { PageProps } from '@/workspace/types'
import { heldServer } from '../../../test/renderer/heldServer'
import { aPage, aSpace, renderPage } from '../../../test/renderer/render'

const today = todayISO()
const line = { id: 'a', title: 'Sand', done: false }

/** For each type: a row, the control that ticks it off, and the changes to the row after each press. */
const ROWS = {
  tasks: {
    row: { status: 'todo', needs_focus: true, subtasks: [line] },
    box: ['checkbox', /Door/],
    presses: [{ status: 'done' }, { status: 'todo' }],
  },
  goals: {
    row: { status: 'todo', steps: [{ ...line, weight: null }] },
    box: ['checkbox', /Door/],
    presses: [{ status: 'done' }, { status: 'in_progress' }],
  },
  habits: {
    row: { target: 2, log: {} },
    box: ['button', new RegExp(`^Door, (today|${formatWeekday(today)}):`)],
    presses: [{ log: { [today]: 1 } }, { log: { [today]: 2 } }, { log: {} }],
  },
} as const

/**
 * Has a page render only its table, through the prop `bare`.
 */
const inTable = (Page: (props: PageProps) => ReactNode) => (props: PageProps) => <Page {...props} bare />

/**
 * The second entry is more than wording for the test name: open looks at whether it starts with
 * “their”.
 */
type Place = [keyof typeof ROWS, string, (props: PageProps) => ReactNode]

const PLACES: Place[] = [
  ['tasks', 'their page', TasksPage],
  ['tasks', 'the dashboard', DashboardPage],
  ['tasks', 'the Focus page', FocusPage],
  ['tasks', 'a note', NoteEditorPage],
  ['goals', 'their table', inTable(GoalsPage)],
  ['goals', 'the dashboard', DashboardPage],
  ['habits', 'their tracker', HabitsPage],
  ['habits', 'their table', inTable(HabitsPage)],
  ['habits', 'the dashboard', DashboardPage],
]

async function open([type, place, Screen]: Place, title: string) {
  const server = heldServer(`/api/${type}/`, type)
  // Taken before the stub below replaces it, since requests for the rows under test still go
  // through this fetch.
  const fetchRows = fetch
  server.add(title)
  Object.assign(server.rows()[0] ?? {}, ROWS[type].row)

  const page = aPage('rows', type)
  // The label stays “Door” even when the row has a blank title, so a note that showed the label
  // would fail the second test.
  const target = { kind: 'task', pageId: page.id, rowId: 's1', label: 'Door' }
  const block = { id: 'b', type: 'link', text: '', target, editable: true }
  const note = { id: 'n1', title: 'Plans', sheets: [{ id: 'sh', blocks: [block] }] }
  vi.stubGlobal('fetch', (address: string, request: RequestInit) =>
    address.includes(`/api/${type}/`)
      ? fetchRows(address, request)
      : Promise.resolve(new Response(JSON.stringify(address.includes('/api/notes/') ? [note] : []))),
  )
  // A type's own page shows its rows itself; any other screen gets a second page, with the rows'
  // page beside it in the space.
  const shown = place.startsWith('their') ? page : aPage('other', 'other')
  const widgets = [{ ...newWidget(type), view: 'table' }]
  localStorage.setItem(SETTINGS_KEY(shown.id), JSON.stringify({ widgets }))
  const space = aSpace('s', 'Home', [page, shown])
  const { user } = renderPage(
    <Routes>
      <Route path="/p/:pageId/n/:itemId" element={<Screen page={shown} space={space} />} />
    </Routes>,
    { spaces: [space], path: itemRoute(shown.id, note.id) },
  )
  await act(() => server.answerAll())
  return { server, user }
}

test.each(PLACES)('ticking one of the %s on %s changes it as everywhere else', async (...place) => {
  const { row, box, presses } = ROWS[place[0]]
  const { server, user } = await open(place, 'Door')
  // For habits with a target of 2, the log of today goes from empty to 1, then 2, then empty
  // again.
  for (const after of presses) {
    await user.click(await screen.findByRole(box[0], { name: box[1] }))
    await act(() => server.answerAll())
    // The whole row is compared, so a press that also altered another field, such as needs_focus,
    // would fail.
    expect(server.rows()).toEqual([{ id: 's1', title: 'Door', ...row, ...after }])
  }
})

test.each(PLACES)('one of the %s with a blank name is called untitled on %s', async (...place) => {
  await open(place, ' ')
  expect(await screen.findByText(/^Untitled/)).toBeVisible()
})
