/*
 * Pins down the rules of the task model: reading and showing effort, progress, sorting, filters,
 * search, reminders and repeat rules. The functions are called directly, with fixed dates passed
 * in where the result depends on the current time.
 */
import { describe, expect, test } from 'vitest'
import { sanitisePercent } from '@/lib/percent'
import { formatEffort, parseEffort } from './effort'
import {
  defaultTaskReminder,
  describeRecurrence,
  emptySubtask,
  emptyTask,
  isOverdue,
  nextTaskReminder,
  normalizeTaskReminders,
  progressOf,
  TASK_QUERY,
  withProgress,
  type Task,
  type TaskFilters,
} from './model'

const TODAY = '2026-03-10'
/**
 * Fills the fields that a case doesn't mention with the defaults of `emptyTask`.
 */
const task = (title: string, fields: Partial<Task> = {}) => emptyTask({ title, ...fields })
const subtasks = (...done: boolean[]) => done.map((each) => ({ ...emptySubtask('Step'), done: each }))

// Units with a count of zero are left out: 1441 is three days of 480 minutes plus 1, so no hours
// appear. Zero as a whole still needs a text.
test.each([
  [0, '0m'],
  [90, '1h 30m'],
  [480, '1d'],
  [1441, '3d 1m'],
])('%i minutes are shown as "%s", and read from it', (minutes, text) => {
  expect(formatEffort(minutes)).toBe(text)
  expect(parseEffort(text)).toBe(minutes)
})

// Decimals need a unit, so "1.5" is null while "90" means minutes. A comma can be a decimal sign
// or group thousands: "0,125h" is 7.5 minutes, rounded to 8, but "1,500m" is 1500.
test.each([
  ['90', 90],
  ['1.5h', 90],
  ['1,5h', 90],
  ['0,125h', 8],
  ['1,500m', 1500],
  ['2d 3h', 1140],
  ['1h30', 90],
  ['1 Day', 480],
  ['1.5', null],
  ['soon', null],
  ['', null],
])('the typed estimate “%s” means %s', (text, minutes) => {
  expect(parseEffort(text)).toBe(minutes)
})

// With 6 hours a day has 360 minutes, so 400 are a day and 40 minutes. NaN falls back to 8 hours,
// and -3 is raised to 1.
test('the length of a working day can be set, and an invalid one is corrected', () => {
  expect(parseEffort('1d', 6)).toBe(360)
  expect(formatEffort(400, 6)).toBe('1d 40m')
  expect(formatEffort(480, NaN)).toBe('1d')
  expect(parseEffort('1d', -3)).toBe(60)
})

// 90 minutes of focus on an estimate of 60 would be 1.5, but progress stops at 1. Without
// `needsFocus` the same times say nothing about progress.
test.each<[string, Partial<Task>, number | null]>([
  ['a value set by hand wins over subtasks', { progress: 0.9, subtasks: subtasks(true, true, false) }, 0.9],
  ['subtasks count otherwise', { subtasks: subtasks(true, true, false) }, 2 / 3],
  ['focus time counts towards the estimate', { needsFocus: true, effortMinutes: 60, actualMinutes: 90 }, 1],
  ['a done task is complete', { status: 'done' }, 1],
  ['it is unknown in all other cases', { actualMinutes: 90, effortMinutes: 60 }, null],
])('progress: %s', (_, fields, progress) => {
  expect(progressOf(task('A', fields))).toBe(progress)
})

// A typed 0 gives null like an empty text, so it isn't kept as progress set by hand.
test('typed percentages are limited to whole numbers from 0 to 100', () => {
  expect(['7%', '12.5', '0042', 'x'].map(sanitisePercent)).toEqual(['7', '100', '42', ''])
  expect(['40', '250', '0', '', 'x'].map((text) => withProgress(text).progress)).toEqual([
    0.4,
    1,
    null,
    null,
    null,
  ])
})

describe('sorting', () => {
  const titles = (tasks: Task[], sorts: unknown, sink = false) =>
    TASK_QUERY.sort(tasks, sorts, sink)
      .map(({ title }) => title)
      .join(' ')
  // The order matters: it is the manual order that ties fall back to. `soon` and `soon2` share a
  // due date for this.
  const rows = [
    task('none'),
    task('late', { dueDate: '2026-04-01', priority: 'high' }),
    task('done', { dueDate: '2026-03-01', status: 'done' }),
    task('soon', { dueDate: '2026-03-12' }),
    task('soon2', { dueDate: '2026-03-12' }),
  ]

  // In the third case `late` has the highest priority and the others tie, so their titles decide,
  // in descending order.
  test.each([
    [
      'sorts by due date, with undated tasks last and ties in the order of the page',
      [{ field: 'due', dir: 'asc' }],
      'done soon soon2 late none',
    ],
    [
      'reverses everything but ties in descending order',
      [{ field: 'due', dir: 'desc' }],
      'none late soon soon2 done',
    ],
    [
      'uses further rules for ties',
      [
        { field: 'priority', dir: 'asc' },
        { field: 'title', dir: 'desc' },
      ],
      'late soon2 soon none done',
    ],
    ['keeps the manual order without a rule', [], 'none late done soon soon2'],
  ])('%s', (_, sorts, order) => {
    expect(titles(rows, sorts)).toBe(order)
  })

  // `done` has the earliest date and would come first without the third argument.
  test('done tasks come after open ones, even if those are due later', () => {
    expect(titles(rows, [{ field: 'due', dir: 'asc' }], true)).toBe('soon soon2 late none done')
  })

  // A stored sort may be a single field name or a list of rules. Unknown fields and null entries
  // are dropped, which leaves the manual order.
  test('reads the stored sorts of all versions', () => {
    expect(TASK_QUERY.normalizeSorts('created')).toEqual([{ field: 'created', dir: 'asc' }])
    expect(
      [undefined, 'manual', 'gone', [{ field: 'gone', dir: 'asc' }, null]].map(TASK_QUERY.normalizeSorts),
    ).toEqual([[], [], [], []])
    expect(
      TASK_QUERY.describeSorts([
        { field: 'due', dir: 'asc' },
        { field: 'priority', dir: 'desc' },
      ]),
    ).toBe('Due date, then Priority')
    expect(TASK_QUERY.describeSorts('manual')).toBe('Manual')
  })
})

// The ranges include both ends and start today: 7 days still count as a week and 31 as a month. An
// overdue task is in neither.
test.each([
  [0, ['today', 'week', 'month']],
  [7, ['week', 'month']],
  [8, ['month']],
  [31, ['month']],
  [32, []],
  [-1, ['overdue']],
])('a task due in %i days matches the due date filters %s', (days, passed) => {
  // Days beyond the end of March roll over into April, so 32 gives 11 April. Building and reading
  // the date in UTC keeps the time zone from shifting it.
  const dueDate = new Date(Date.UTC(2026, 2, 10 + days)).toISOString().slice(0, 10)
  const due = (id: string) =>
    TASK_QUERY.matchesFilters(task('A', { dueDate }), { ...TASK_QUERY.emptyFilters, due: id }, TODAY)
  expect(['overdue', 'today', 'week', 'month', 'none'].filter(due)).toEqual(passed)
  // Finishing a task ends its being overdue, whatever its date.
  expect(isOverdue(task('A', { dueDate, status: 'done' }), TODAY)).toBe(false)
})

// Values within a filter are alternatives, but each filter in use has to match: the right status
// doesn't make up for the wrong priority.
test('a task matches if it has one of the chosen values for each filter', () => {
  const row = task('A', { status: 'in_progress', tags: ['work', 'home'], needsFocus: true })
  const passes = (filters: Partial<TaskFilters>) =>
    TASK_QUERY.matchesFilters(row, { ...TASK_QUERY.emptyFilters, ...filters }, TODAY)
  expect(passes({ statuses: ['in_progress', 'done'], tags: ['errand', 'home'], focus: ['yes'] })).toBe(true)
  expect(passes({ statuses: ['in_progress'], priorities: ['high'] })).toBe(false)
  expect(passes({ due: 'none' })).toBe(true)
  // Counts chosen values, not filters: two statuses, one priority and the due date make 4.
  expect(
    TASK_QUERY.countFilters({
      ...TASK_QUERY.emptyFilters,
      statuses: ['a', 'b'],
      priorities: ['c'],
      due: 'week',
    }),
  ).toBe(4)
})

// A tag is searched by its label, so "deep" from the id `deep-work` finds nothing. The tag
// `deleted` has no label here and is found by its id. An empty search matches.
test('the search covers titles, notes, subtasks and the names of tags, and ignores case', () => {
  const row = task('Plan', {
    notes: 'Ask INÉS',
    tags: ['deep-work', 'deleted'],
    subtasks: [emptySubtask('Call the Printer')],
  })
  const tags = [{ id: 'deep-work', label: 'Thinking time', color: 'sky' }]
  const texts = [' pLAN ', 'inés', 'thinking TIME', 'deleted', 'printer', '', 'deep']
  expect(texts.filter((text) => !TASK_QUERY.matchesQuery(row, text, tags))).toEqual(['deep'])
})

// Seconds are cut off, which makes the first two entries equal and leaves one. A date without a
// time means midnight, 27:80 is limited to 23:59, and what isn't a date is dropped.
test('any stored reminders are read as valid times in order', () => {
  const stored = ['2025-03-04T09:00:30', '2025-03-04T09:00', 'word', '2025-03-01', null, '2025-03-02T27:80']
  expect(normalizeTaskReminders(stored)).toEqual(['2025-03-01T00:00', '2025-03-02T23:59', '2025-03-04T09:00'])
  expect(normalizeTaskReminders('2025-03-01')).toEqual([])
})

// The first choice is 09:00 on the due date. If that has passed, or there is no date, the next
// full hour is taken, which may fall on the next day.
test.each([
  ['2026-03-11', '2026-03-10T13:20', '2026-03-11T09:00'],
  ['2026-03-10', '2026-03-10T10:15', '2026-03-10T11:00'],
  [null, '2026-03-10T23:30', '2026-03-11T00:00'],
])('for a task due %s, the first reminder that is added at %s is set to %s', (dueDate, now, moment) => {
  expect(defaultTaskReminder({ dueDate }, new Date(now))).toBe(moment)
})

// At 22:10 the first proposal is 23:00. As it is taken, the search goes on in steps of 15 minutes
// to the first free moment.
test('more reminders follow every quarter of an hour, also past midnight', () => {
  const now = new Date('2026-03-10T22:10')
  const late = ['2026-03-10T23:00', '2026-03-10T23:15', '2026-03-10T23:30', '2026-03-10T23:45']
  expect(nextTaskReminder(null, late.slice(0, 3), now)).toBe('2026-03-10T23:45')
  expect(nextTaskReminder(null, late, now)).toBe('2026-03-11T00:00')
})

// The cast lets the test pass rules that the type forbids, as stored data may hold them. A missing
// interval reads as 1, and an unknown unit gives null.
test('repeat rules are described in words', () => {
  const words = [{ every: 'week' }, { every: 'month', interval: 3 }, { every: 'moon' }, null]
  expect(words.map((rule) => describeRecurrence(rule as Task['recurrence']))).toEqual([
    'Every week',
    'Every 3 months',
    null,
    null,
  ])
})
