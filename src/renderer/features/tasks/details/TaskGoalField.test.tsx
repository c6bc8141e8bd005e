/*
 * Checks the sentence below a linked goal against what the link points to: a whole goal, one of
 * its steps, or something that no longer exists.
 */
import { act, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { heldServer } from '../../../../../test/renderer/heldServer'
import { renderInWorkspace } from '../../../../../test/renderer/render'
import { TaskGoalField } from './TaskGoalField'

const ACHIEVED = 'Finishing this task marks the goal achieved.'
const TICKED = 'Finishing this task ticks that step.'

// Each case has its own page id, which keeps the cached goals of one case out of the next. A null
// promise means that no hint may appear.
test.each([
  ['a goal', { goalId: 's1', goalPageId: 'whole', goalStepId: '' }, 'Run', ACHIEVED],
  ['a step of a goal', { goalId: 's1', goalPageId: 'step', goalStepId: 'a' }, 'Run', TICKED],
  [
    'a deleted step',
    { goalId: 's1', goalPageId: 'no step', goalStepId: 'b' },
    'Run',
    'Finishing this task leaves the goal as it is.',
  ],
  ['a deleted goal', { goalId: 's2', goalPageId: 'no goal', goalStepId: 'a' }, 'This goal is gone', null],
  ['a goal without a page', { goalId: 's1', goalPageId: null, goalStepId: 'a' }, 'This goal is gone', null],
])('the hint for a task with %s says only what will happen', async (_, task, title, promise) => {
  const server = heldServer('/api/goals/', 'goals')
  server.add('Run')
  // The one goal on the server gets a single step `a`, so step `b` and goal `s2` count as deleted.
  Object.assign(server.rows()[0] ?? {}, { steps: [{ id: 'a', title: 'Shoes', done: false }] })
  renderInWorkspace(<TaskGoalField task={task} locked={false} onPatch={vi.fn()} />)
  await act(() => server.answerAll())
  expect(screen.getByRole('button', { name: title })).toBeVisible()
  const hint = screen.queryByText(/^Finishing this task/)
  // `title` is the name of the button, which changes to a fixed text when the goal is gone.
  if (promise) expect(hint).toHaveTextContent(promise)
  else expect(hint).toBeNull()
})
