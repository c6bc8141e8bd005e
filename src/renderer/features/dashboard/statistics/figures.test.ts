import { afterEach, beforeEach, expect, test } from 'vitest'
import { emptyBook } from '@/features/bookshelf/model'
import { emptyTransaction } from '@/features/budget/model'
import { DEFAULT_PLAN, newSession } from '@/features/focus/model'
import { emptyHabit } from '@/features/habits/model'
import { emptyTask } from '@/features/tasks/model'
import { USD } from '@/lib/money'
import { bookFigures, budgetFigures, focusFigures, habitFigures, taskFigures, type Figures } from './figures'
import { rangeOf } from './period'

const { env } = (globalThis as unknown as { process: { env: { TZ?: string } } }).process
const home = env.TZ
beforeEach(() => void (env.TZ = 'America/Los_Angeles'))
afterEach(() => {
  if (home === undefined) delete env.TZ
  else env.TZ = home
})

/** Returns each value with its hint, such as "100% | 1 of 1". */
const texts = ({ tiles, note }: Figures) => [
  ...tiles.map(({ value, hint }) => [value, hint].filter(Boolean).join(' | ')),
  [note.value, note.meta].filter(Boolean).join(' | '),
]

test.each([
  ['week', '2026-03-04'],
  ['month', '2026-02-09'],
  ['year', '2025-03-11'],
  ['all', null],
  ['decade', '2026-02-09'],
])('the period "%s" ends today', (period, start) => {
  expect(rangeOf(period, '2026-03-10')).toEqual({ start, end: '2026-03-10' })
})

test('evening work counts for the local day, also when the clocks change', () => {
  const at = (completedAt: string) => emptyTask({ createdAt: '2026-03-01T12:00:00Z', completedAt })
  // 8 p.m. on the 7th, then 8 p.m. and 7 p.m. on the 8th. The clocks went forward in between.
  const tasks = [at('2026-03-08T04:00:00Z'), at('2026-03-09T03:00:00Z'), at('2026-03-09T02:00:00Z')]
  const range = rangeOf('week', '2026-03-08')
  expect(taskFigures(tasks, range)).toMatchObject({
    tiles: [{ value: '3' }, { value: '0' }, { value: '—' }],
    note: { value: 'Mar 8, 2026', meta: '2 finished' },
  })
  expect(taskFigures(tasks, rangeOf('month', '2026-03-08')).tiles[2].value).toBe('100%')

  const session = { ...newSession({ plan: DEFAULT_PLAN }), startedAt: '2026-03-09T03:00:00Z' }
  const sessions = [
    { ...session, focusMinutesLogged: 125, completed: true },
    { ...session, focusMinutesLogged: 50, isSample: true },
  ]
  expect(texts(focusFigures(sessions, range))).toEqual([
    '2h 5m',
    '1',
    '100% | 1 of 1',
    'Mar 8, 2026 | 1 session',
  ])
})

test('the latest of several equally busy days is shown', () => {
  const days = ['2026-03-05', '2026-03-07', '2026-03-05', '2026-03-07', '2026-03-01']
  const tasks = days.map((completedAt) => emptyTask({ completedAt }))
  expect(taskFigures(tasks, rangeOf('month', '2026-03-08')).note).toMatchObject({
    value: 'Mar 7, 2026',
    meta: '2 finished',
  })
})

test('future transactions belong to no period', () => {
  const spent = (name: string, amount: number, date: string) => emptyTransaction({ name, amount, date })
  const all = [
    spent('Bread', 500, '2026-03-08'),
    spent('', 9000, '2026-03-01'),
    spent('Rent', 90_000, '2026-03-09'),
    emptyTransaction({ kind: 'income', amount: 20_000, date: '2026-02-27' }),
  ]
  expect(texts(budgetFigures(all, rangeOf('all', '2026-03-08'), USD))).toEqual([
    '$200.00',
    '$95.00',
    '+$105.00 | 3 transactions',
    'Untitled | $90.00',
  ])
  expect(texts(budgetFigures([], rangeOf('all', '2026-03-08'), USD))[3]).toBe('—')
})

test('the habit figures name the best and the most missed habit', () => {
  const habit = (title: string, done: readonly string[], archived = false) =>
    emptyHabit({
      title,
      archived,
      createdAt: '2026-03-05T12:00:00Z',
      log: Object.fromEntries(done.map((day) => [`2026-03-0${day}`, 1])),
    })
  const all = [habit('Read', ['5', '6', '7', '8']), habit('', ['5', '8']), habit('Old', [], true)]
  const range = rangeOf('week', '2026-03-08')
  expect(texts(habitFigures(all, range, 1))).toEqual([
    '1 | day, everything done',
    '4 | Read',
    '75% | of what was due',
    'Untitled habit | 50%',
  ])
  expect(texts(habitFigures(all.slice(0, 1), range, 1))[3]).toBe('—')
  expect(texts(habitFigures([], range, 1))).toEqual([
    '0 | days, everything done',
    '0',
    '— | of what was due',
    '—',
  ])
})

test('listening time does not count as pages, and "all time" begins with the first session', () => {
  const read = (unit: 'pages' | 'minutes', ...sessions: [date: string, amount: number][]) =>
    emptyBook({ unit, sessions: sessions.map(([date, amount]) => ({ id: date, date, amount })) })
  const listened = read('minutes', ['2026-03-08', 90])
  const range = rangeOf('all', '2026-03-08')
  expect(texts(bookFigures([listened], range))).toEqual([
    '0',
    '0 | + 1h 30m listening',
    '1 | days with a session',
    '—',
  ])
  const books = [listened, read('pages', ['2026-03-05', 30], ['2026-03-07', 10])]
  expect(texts(bookFigures(books, range)).slice(2)).toEqual([
    '3 | days with a session',
    '10.0 pages | per day',
  ])
})
