/*
 * Covers the CSV export and import of goals against the default settings. The tests export goals,
 * sometimes edit the text as a user would in a spreadsheet, import it and compare the result with
 * what went in. Other tests feed in short files written by hand, or files that must be refused.
 */
import { expect, test } from 'vitest'
import { goalsFromCsv, goalsToCsv } from './csv'
import { emptyGoal, emptyStep, type Goal } from './model'
import { DEFAULT_SETTINGS } from './settings'

/**
 * Merges into an empty list, so every row becomes a new goal.
 */
const read = (text: string) => goalsFromCsv(text, DEFAULT_SETTINGS).mergeInto([])

test('importing an exported file restores a goal, and its steps get ids of their own', () => {
  // The comma, the quotes, the line break and the non-Latin tag have to survive the CSV quoting.
  const goal: Goal = emptyGoal({
    title: 'Run, “slowly”',
    notes: 'Two\nlines',
    status: 'done',
    tags: ['health', '旅行'],
    color: 'teal',
    diagram: 'tree',
    targetDate: '2026-05-01',
    progress: 0.01,
    steps: [
      { ...emptyStep('Buy shoes'), done: true, weight: 0.25 },
      { ...emptyStep('5 km (flat)'), weight: null },
    ],
    completedAt: '2026-04-30T10:00:00.000Z',
  })
  const [back] = read(goalsToCsv([goal], DEFAULT_SETTINGS))
  const own = { id: expect.any(String) as string }
  expect(back).toEqual({ ...goal, ...own, steps: goal.steps.map((step) => ({ ...step, ...own })) })
  // The matcher above accepts any string, even the same one twice, so this checks that the two ids
  // differ.
  expect(new Set(back?.steps.map(({ id }) => id)).size).toBe(2)
})

test('a step keeps its id unless the file renames it, so that tasks can still tick it', () => {
  const goal = (title: string, day: string, ...steps: string[]) =>
    emptyGoal({ title, createdAt: `${day}T10:00:00.000Z`, steps: steps.map(emptyStep) })
  // Run and Swim share a creation time, so that alone cannot tell them apart. Climb has its own
  // and is still matched after its title becomes Dive.
  const goals = [
    goal('Run', '2026-03-01', 'Plan', 'Shoes'),
    goal('Swim', '2026-03-01', 'Plan', 'Goggles', 'Plan'),
    goal('Climb', '2026-03-02', 'Plan'),
  ]
  const text = goalsToCsv(goals, DEFAULT_SETTINGS).replace('Goggles', 'Race').replace('Climb', 'Dive')
  const ids = (rows: readonly Goal[]) => rows.map(({ steps }) => steps.map(({ id }) => id))
  const [run, swim = [], climb] = ids(goals)
  const [first, second = [], third] = ids(goalsFromCsv(text, DEFAULT_SETTINGS).mergeInto(goals))
  expect([first, third]).toEqual([run, climb])
  // Swim has two steps called Plan: the first keeps id 0, the second id 2, and the renamed Goggles
  // gets a new id, hence -1.
  expect(second.map((id) => swim.indexOf(id))).toEqual([0, -1, 2])
})

test.each([
  ['Title,Status\nRun,in_progress', { status: 'in_progress', diagram: 'roadmap', progress: null }],
  ['Goal,Progress,Diagram\nRun,0.35,road map', { title: 'Run', progress: 0.35, diagram: 'roadmap' }],
  ['Name,Progress,Completed\nRun,250%,2026-01-01', { progress: 1, status: 'todo', completedAt: null }],
  [
    'Title,Steps\nRun,Reach 8k (25 %) [Completed]',
    { steps: [{ title: 'Reach 8k', weight: 0.25, done: true }] },
  ],
])('reads a spreadsheet made by hand: %j', (text, fields) => {
  // Only the listed fields are compared. The third case shows that 250% is cut to 1 and that a
  // completion date is dropped unless the status is done.
  expect(read(text)).toMatchObject([fields])
})

test('a file without goals is refused with a reason', () => {
  expect(() => read('Title\n')).toThrow('That file has no rows in it.')
  expect(() => read('Colour\nred')).toThrow('no Title column')
})
