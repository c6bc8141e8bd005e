/*
 * Runs small goals through the model: shares and progress, automatic status, completion and
 * reopening, copies, and the filter by target date. `steps` builds steps from short marks, and
 * `ticks` turns them back into a string to compare. The tests of full completion depend on a map
 * that the model keeps between calls by goal id, so the order of calls within them matters.
 */
import { expect, test } from 'vitest'
import type { Status } from '@/lib/statuses'
import {
  duplicateOf,
  emptyGoal,
  emptyStep,
  GOAL_QUERY,
  forgetOldTicks,
  progressHint,
  progressOf,
  stepWeights,
  withAutoStatus,
  withFullCompletion,
  withoutFullCompletion,
  withProgress,
  withStepsStatus,
  type Goal,
  type GoalStep,
} from './model'

/**
 * Passed to the filter explicitly, so that the result does not depend on the clock.
 */
const TODAY = '2026-03-10'

/** "x" is a done step, and "-" an open one. The number is the share that was set by hand. */
const steps = (...given: ['x' | '-', number?][]): GoalStep[] =>
  given.map(([mark, weight = null], index) => ({
    id: `st-${index}`,
    title: `Step ${index}`,
    done: mark === 'x',
    weight,
  }))
const ticks = (goal: Pick<Goal, 'steps'>) => goal.steps.map(({ done }) => (done ? 'x' : '-')).join('')

test.each<[string, Partial<Goal>, number[], number | null]>([
  ['equal shares', { steps: steps(['x'], ['x'], ['-']) }, [1 / 3, 1 / 3, 1 / 3], 2 / 3],
  ['a share by hand', { steps: steps(['x', 0.5], ['-'], ['-']) }, [0.5, 0.25, 0.25], 0.5],
  ['too much by hand', { steps: steps(['x', 0.7], ['x', 0.6], ['x']) }, [0.7, 0.6, 0], 1],
  ['too little by hand', { steps: steps(['x', 0.1], ['x', 0.2]) }, [0.1, 0.2], 0.3],
  ['progress by hand', { progress: 0, steps: steps(['x']) }, [1], 0],
  ['done without steps', { status: 'done' }, [], 1],
  ['nothing to measure', {}, [], null],
])('computes the shares of the steps and the progress of the goal: %s', (_, fields, shares, progress) => {
  const goal = emptyGoal(fields)
  // NaN makes the comparison fail if there are more shares than expected.
  stepWeights(goal.steps).forEach((share, index) => expect(share).toBeCloseTo(shares[index] ?? NaN))
  if (progress === null) expect(progressOf(goal)).toBeNull()
  else expect(progressOf(goal)).toBeCloseTo(progress)
})

// A check for falsy values would confuse 0 with an empty field, which returns to the computed
// progress.
test('a typed percentage sets the progress, also to 0', () => {
  expect(withProgress('0')).toEqual({ progress: 0 })
  expect(withProgress('')).toEqual({ progress: null })
})

test('explains where the progress comes from', () => {
  const hint = (...given: Parameters<typeof steps>) => progressHint(emptyGoal({ steps: steps(...given) }))
  expect(hint(['x'], ['-'])).toBe('1 of 2 steps done, each worth the same share.')
  expect(hint(['x', 0.2], ['-'])).toBe(
    '1 of 2 steps done. One of them is weighted by hand; the rest split what is left evenly.',
  )
})

test.each<[string, Status, GoalStep[], Partial<Goal>, Status | undefined]>([
  ['the first tick', 'todo', steps(['-'], ['-']), { steps: steps(['x'], ['-']) }, 'in_progress'],
  ['the last tick', 'in_progress', steps(['x'], ['-']), { steps: steps(['x'], ['x']) }, undefined],
  ['no tick left', 'in_progress', steps(['x']), { steps: steps(['-']) }, 'todo'],
  ['a step of a done goal', 'done', steps(['x']), { steps: steps(['-']) }, undefined],
  ['a new step beside open ones', 'in_progress', steps(['-']), { steps: steps(['-'], ['-']) }, undefined],
  ['100 %', 'in_progress', [], { progress: 1 }, 'done'],
  ['99 %', 'todo', [], { progress: 0.99 }, undefined],
  ['a status in the patch itself', 'todo', [], { progress: 1, status: 'todo' }, 'todo'],
])('changes the status only when it should: %s', (_, status, before, patch, after) => {
  const goal = emptyGoal({ status, steps: before })
  expect(withAutoStatus(patch, goal, { autoStatus: true }).status).toBe(after)
  // `toBe` demands the very same patch object, not just an equal one.
  expect(withAutoStatus(patch, goal, { autoStatus: false })).toBe(patch)
})

test('reopening a fully completed goal restores its ticks, and keeps what was changed since', () => {
  const goal = emptyGoal({ steps: steps(['x'], ['-']) })
  // This also stores the old ticks "x-" under the id of the goal, which `changed` keeps.
  const done = { ...goal, ...withFullCompletion(goal) }
  expect(ticks(done)).toBe('xx')
  const [first, ...others] = done.steps
  const changed = {
    ...done,
    steps: [{ ...(first as GoalStep), title: 'Renamed' }, ...others, emptyStep('New')],
  }
  const back = { ...changed, ...withoutFullCompletion(changed) }
  // The first two ticks come from the stored ones. The new step is not among them and keeps its
  // own state, and the one tick left gives "in_progress".
  expect([ticks(back), back.status]).toEqual(['x--', 'in_progress'])
  expect(back.steps.map(({ title }) => title)).toEqual(['Renamed', 'Step 1', 'New'])
  // The first reopening used up the stored ticks, so a second one leaves the steps as they are.
  expect(ticks(withoutFullCompletion(done))).toBe('xx')
})

test('old ticks are not restored if the full completion was undone before the goal was marked done', () => {
  const goal = emptyGoal({ steps: steps(['-'], ['-']) })
  // Called only to store the ticks "--"; the returned patch is dropped, as if the completion had
  // been undone.
  withFullCompletion(goal)
  const later = { ...goal, steps: steps(['x'], ['-']) }
  // The patch completes an open goal without touching its steps, which deletes the stored ticks.
  // Otherwise, the next line would get "--".
  forgetOldTicks({ status: 'done' }, later)
  expect(ticks(withoutFullCompletion({ ...later, status: 'done' }))).toBe('x-')
})

// `left` are the steps after the undo, and `status` is what the undo would restore. The status
// changes only if `left` suggests another one than the steps in `after`, which are all open.
test.each<[string, Status, GoalStep[], Status]>([
  ['with a step that was ticked since', 'todo', steps(['-'], ['x']), 'in_progress'],
  ['without other ticks', 'todo', steps(['-'], ['-']), 'todo'],
  ['that was started by hand', 'in_progress', steps(['-'], ['-']), 'in_progress'],
])('undoing a tick leaves a goal %s with the right status', (_, status, left, fits) => {
  const after = { status, steps: steps(['-'], ['-']) }
  // `emptyGoal()` and `{}` only fill two parameters that `withStepsStatus` does not read.
  expect(withStepsStatus({ status, steps: left }, emptyGoal(), {}, after).status).toBe(fits)
})

test('the steps of a copied goal get ids of their own', () => {
  const goal = emptyGoal({ title: 'Learn Spanish', steps: steps(['x', 0.5]), taskIds: ['t1'] })
  // The copy starts without tasks, but keeps ticks and shares.
  const copy = duplicateOf(goal)
  expect(copy).toMatchObject({
    title: 'Learn Spanish (copy)',
    taskIds: [],
    steps: [{ done: true, weight: 0.5 }],
  })
  expect(copy.steps[0]?.id).not.toBe(goal.steps[0]?.id)
})

// The ranges include both ends: today is 0 days ahead, and April 10 is exactly 31. A date that has
// passed is in neither range, while a done goal with a date ahead still is.
test.each([
  ['behind', ['late']],
  ['month', ['today', 'in 31 days', 'reached']],
  ['quarter', ['today', 'in 31 days', 'in 32 days', 'reached']],
  ['none', ['some day']],
])('the target date filter “%s” finds %j', (target, found) => {
  const goals = Object.entries({
    late: '2026-03-09',
    today: TODAY,
    'in 31 days': '2026-04-10',
    'in 32 days': '2026-04-11',
    'some day': null,
    reached: '2026-03-20',
  }).map(([title, targetDate]) =>
    emptyGoal({ title, targetDate, status: title === 'reached' ? 'done' : 'todo' }),
  )
  // The other filters stay empty, so only the target date decides.
  const filters = { ...GOAL_QUERY.emptyFilters, target }
  const passing = goals.filter((goal) => GOAL_QUERY.matchesFilters(goal, filters, TODAY))
  expect(passing.map(({ title }) => title)).toEqual(found)
})
