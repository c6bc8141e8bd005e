/*
 * Tests the goals page from the user's side, against a test server that answers when the test
 * calls `answerAll`. Each test puts rows into the server, renders the page, acts on it and then
 * compares what the server has stored. Changes must therefore be answered before the rows are
 * read.
 */
import { act, screen, waitFor, within } from '@testing-library/react'
import { expect, test } from 'vitest'
import { randomId } from '@/lib/randomId'
import { heldServer } from '../../../../test/renderer/heldServer'
import { aPage, aSpace, renderPage } from '../../../../test/renderer/render'
import { GoalsPage } from './GoalsPage'

// Closing the question has the same result as keeping the examples: nothing is deleted, and the
// typed name stays.
test.each([
  ['Keep them', ['Buy new shoes']],
  ['Clear and start fresh', []],
  ['Close', ['Buy new shoes']],
])(
  'the question about example data waits until the user has finished typing, and is answered with "%s"',
  async (answer, left) => {
    const server = heldServer('/api/goals/', 'goals')
    server.add('Run a marathon')
    // The name is typed on to the end of "Buy", so the result shows that neither the old text nor
    // a typed letter was lost.
    const steps = [{ id: 'a', title: 'Buy', done: false, weight: null }]
    for (const row of server.rows()) Object.assign(row, { is_sample: true, status: 'todo', steps })
    // A new id for each case, so that settings kept under the id of a page do not carry over to
    // the next case.
    const page = aPage(randomId('p'), 'goals')
    const space = aSpace('s', 'Home', [page])
    const { user } = renderPage(<GoalsPage page={page} space={space} />, { spaces: [space] })
    await act(() => server.answerAll())
    await user.click(await screen.findByRole('button', { name: 'Open Run a marathon' }))
    const step = screen.getByRole('textbox', { name: 'Step name' })
    await user.type(step, ' new shoes')
    expect(step).toHaveValue('Buy new shoes')
    // The user can also type in the next field.
    await user.tab()
    await user.keyboard('50')
    expect(screen.getByRole('textbox', { name: 'Share of this goal' })).toHaveValue('50')
    // Takes the focus out of the fields. Moving from one field to the next was not enough to count
    // as finished.
    await user.click(document.body)
    const question = within(await screen.findByRole('dialog', { name: 'These are example goals' }))
    await user.click(question.getByRole('button', { name: answer }))
    await act(() => server.answerAll())
    // Collects the steps of all rows that are left, so the list is empty once the example goal is
    // gone.
    const stored = server.rows().flatMap((row) => row['steps'] as typeof steps)
    expect(stored.map(({ title }) => title)).toEqual(left)
  },
)

test('a double click on the status completes a goal in place, and another one undoes that', async () => {
  const server = heldServer('/api/goals/', 'goals')
  server.add('Run', 'Sail')
  // One step is done and one is not. Only with such a mix can the test tell whether undoing
  // restores the old ticks or just clears them all.
  const steps = [true, false].map((done, id) => ({ id: String(id), title: 'Train', done, weight: null }))
  for (const row of server.rows()) Object.assign(row, { status: 'in_progress', steps })
  const page = aPage(randomId('p'), 'goals')
  const space = aSpace('s', 'Home', [page])
  const { user } = renderPage(<GoalsPage page={page} space={space} />, { spaces: [space] })
  // Returns one flat list: the titles in the order on screen, then the status and the ticks of the
  // first row, which is "Run".
  const state = async () => {
    await act(() => server.answerAll())
    const titles = screen.getAllByRole('region').map((goal) => goal.getAttribute('aria-label'))
    const ticks = server.rows()[0]?.['steps'] as typeof steps
    return [...titles, server.rows()[0]?.['status'], ...ticks.map(({ done }) => done)]
  }
  await act(() => server.answerAll())
  const run = within(await screen.findByRole('region', { name: 'Run' }))
  await user.dblClick(run.getByText('In progress'))
  // "Run" still comes before "Sail", so the completed goal has kept its place.
  expect(await state()).toEqual(['Run', 'Sail', 'done', true, true])
  await user.dblClick(run.getByText('Done'))
  expect(await state()).toEqual(['Run', 'Sail', 'in_progress', true, false])
})

test.each(['Diagram', 'Table'])(
  'in the view "%s", a new step of a goal without a diagram is named in the panel',
  async (view) => {
    const server = heldServer('/api/goals/', 'goals')
    server.add('Run')
    // Without a diagram there is no place in the drawing to type the name of a step, so the panel
    // has to open for it.
    for (const row of server.rows()) Object.assign(row, { status: 'todo', diagram: 'none', steps: [] })
    const page = aPage(randomId('p'), 'goals')
    const space = aSpace('s', 'Home', [page])
    const { user } = renderPage(<GoalsPage page={page} space={space} />, { spaces: [space] })
    await act(() => server.answerAll())
    await user.click(await screen.findByRole('tab', { name: view }))
    await user.pointer({ keys: '[MouseRight]', target: await screen.findByText('Run') })
    await user.click(await screen.findByRole('menuitem', { name: 'Add a step' }))
    // The keys below go to whatever has the focus, so the test must wait until the field in the
    // panel has it.
    await waitFor(() => expect(screen.getByRole('textbox', { name: 'Step name' })).toHaveFocus())
    await user.keyboard('Buy shoes')
    await act(() => server.answerAll())
    // Compares only the title and the number of steps, since the new step has other fields as
    // well, such as its id.
    expect(server.rows()[0]?.['steps']).toMatchObject([{ title: 'Buy shoes' }])
  },
)
