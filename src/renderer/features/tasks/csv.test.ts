/*
 * Checks the CSV import and export of tasks: a round trip through both, then files with foreign
 * headers, units and date formats, and finally files that are refused. Most cases use `read`,
 * which imports a few lines into an empty page with the default settings. The cases that depend on
 * the length of a working day pass their own settings.
 */
import { expect, test } from 'vitest'
import { tasksFromCsv, tasksToCsv } from './csv'
import { emptyTask, type Task } from './model'
import { DEFAULT_SETTINGS } from './settings'

/**
 * The first line is the header. Merging into an empty list returns just the imported tasks.
 */
const read = (...lines: string[]) => tasksFromCsv(lines.join('\n'), DEFAULT_SETTINGS).mergeInto([])

test('importing an exported file restores the tasks', () => {
  // The comma, the quotes and the line break only survive if cells are quoted properly. The second
  // task is nearly empty, so it checks that empty cells come back as the defaults.
  const tasks = [
    emptyTask({
      title: 'Paint, "the fence"',
      notes: 'Two\nlines',
      status: 'done',
      priority: 'low',
      tags: ['deep-work', 'unknown'],
      dueDate: '2026-03-12',
      effortMinutes: 90,
      actualMinutes: 20,
      progress: 0.01,
      needsFocus: true,
      subtasks: [
        { id: 's-1', title: 'Buy paint', done: true },
        { id: 's-2', title: 'Sand it', done: false },
      ],
      reminders: ['2026-03-12T09:00'],
      completedAt: '2026-03-11T10:00:00.000Z',
    }),
    emptyTask({ createdAt: '2026-01-01T00:00:00.000Z' }),
  ]
  const text = tasksToCsv(tasks, DEFAULT_SETTINGS)
  expect(text).toContain('Buy paint [completed]; Sand it,2026-03-12 09:00')
  const back = tasksFromCsv(text, DEFAULT_SETTINGS).mergeInto([])
  // The file has no column for ids, so the imported tasks and subtasks have new ones. They are
  // blanked on both sides; everything else has to match, including `createdAt`.
  const content = (task: Task) => ({
    ...task,
    id: '',
    subtasks: task.subtasks.map((each) => ({ ...each, id: '' })),
  })
  expect(back.map(content)).toEqual(tasks.map(content))
})

// A bare number is a fraction, so "1" means finished while "1%" is 0.01. Values above the maximum
// are capped at 1, and an empty cell stays null, which differs from 0.
test.each([
  ['40%', 0.4],
  ['0.4', 0.4],
  ['1%', 0.01],
  ['1', 1],
  ['250%', 1],
  ['"37,5%"', 0.375],
  ['', null],
])('the progress “%s” is read as %s', (cell, progress) => {
  expect(read('Title,Progress', `A,${cell}`)[0]?.progress).toBe(progress)
})

// Headers match regardless of case and underscores, and "Labels" and "Steps" are other names for
// the tags and subtasks.
test('the columns of other programs are recognised by their names', () => {
  const [first, second] = read(
    'NAME,due_date,Status,Completed,Labels,Steps,Reminders',
    'Tax return,2026-05-31,DONE,,Deep Work; Side Project,Sort papers [COMPLETED],2026-05-03 9:00; 2026-05-03 09:00',
    'Call Ann,,Waiting,2026-01-01,,,',
  )
  // The task is done but has no completion time, so the import fills one in. Equal reminders are
  // both kept.
  expect(first).toMatchObject({
    title: 'Tax return',
    dueDate: '2026-05-31',
    status: 'done',
    completedAt: expect.any(String) as string,
    tags: ['deep-work', 'side-project'],
    subtasks: [{ title: 'Sort papers', done: true }],
    reminders: ['2026-05-03T09:00', '2026-05-03T09:00'],
  })
  expect(second).toMatchObject({ status: 'todo', priority: 'medium', dueDate: null, completedAt: null })
})

test.each([
  ['Status', 'Completed', { status: 'done' }],
  ['Status', 'closed', { status: 'done' }],
  ['Status', '✓', { status: 'done' }],
  ['Status', 'No', { status: 'todo' }],
  ['Estimate', '2h', { effortMinutes: 120 }],
  ['Estimate', '1h 30m', { effortMinutes: 90 }],
  ['Estimate', '90 min', { effortMinutes: 90 }],
  ['Estimate', '90.0', { effortMinutes: 90 }],
  ['Logged', '1d', { actualMinutes: 360 }],
  ['Due', '31.03.2026 14:00', { dueDate: '2026-03-31' }],
])('a file with the %s “%s” is understood', (header, cell, fields) => {
  // With 6 hours per day, "1d" is 6 × 60 = 360 minutes.
  const page = { ...DEFAULT_SETTINGS, hoursPerDay: 6 }
  expect(tasksFromCsv(`Title,${header}\nA,${cell}`, page).mergeInto([])).toMatchObject([fields])
})

test('creation and completion times are read in any format, and exported ones stay exactly the same', () => {
  const [task] = read('Title,Status,Created,Completed', 'A,Done,3.2.2026 9:30,2026-02-04T10:00:00.000Z')
  expect(task).toMatchObject({ createdAt: '2026-02-03T09:30', completedAt: '2026-02-04T10:00:00.000Z' })
})

test('a file without tasks is refused with a reason', () => {
  expect(() => read('Title')).toThrow('That file has no rows in it.')
  expect(() => read('Amount,Date', '1,2')).toThrow('That file has no Title column')
})
