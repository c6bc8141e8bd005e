/*
 * Checks the CSV export and import of habit logs: which days and habits are written, how columns
 * find their habits, how cells are read and which files are refused. Dates are counted back from
 * today, because the reach of a file depends on the current day.
 */
import { expect, test } from 'vitest'
import { parseCsv } from '@/components/page/csv/text'
import { addDays, asDateOnly, formatDate, todayISO } from '@/lib/dates'
import { habitsFromCsv, habitsToCsv } from './csv'
import { emptyHabit, streaksOf, type Habit } from './model'

const today = todayISO()
const ago = (days: number) => addDays(today, -days)
/**
 * Cells are joined without quoting, so one that contains a comma has to bring its own quotes.
 */
const file = (...rows: string[][]) => rows.map((cells) => cells.join(',')).join('\r\n')

test('a file begins with the first logged day, but goes back 91 days at most', () => {
  const walk = emptyHabit({ title: 'Walk', log: { [ago(10)]: 1 } })
  // The header plus 11 days, from ten days ago up to and including today.
  expect(parseCsv(habitsToCsv([walk]))).toHaveLength(12)
  // With nothing logged the file covers its full reach: the header, 91 days back and today.
  expect(parseCsv(habitsToCsv([emptyHabit()]))).toHaveLength(93)
  expect(parseCsv(habitsToCsv([emptyHabit({ archived: true })]))).toEqual([['Date']])

  const old = emptyHabit({ title: 'Read', log: { [ago(120)]: 4, [ago(1)]: 2.5 } })
  const text = habitsToCsv([walk, old])
  expect(parseCsv(text)).toHaveLength(93)
  // The entry from 120 days ago has no row in the file, and the merge leaves such days alone.
  expect(habitsFromCsv(text).mergeInto([walk, old])).toEqual([walk, old])
})

test('a column finds its habit by title, in any script and spelling, but titles without letters must match exactly', () => {
  const habits = ['Walk 30 minutes', 'Бег', 'Сон', '散歩', '+', '−'].map((title) => emptyHabit({ title }))
  const headers = ['walk 30 MINUTES!', 'сон', '散歩', '−', '✓']
  // The column without a header is skipped along with its 9. The plus and minus titles both reduce
  // to an empty key, so only an exact match tells them apart, and the tick becomes a new habit at
  // the end.
  const read = habitsFromCsv(
    file(['date ', '', ...headers], [today, '9', '1', '2', '3', '4', '5']),
  ).mergeInto(habits)
  expect(read.map(({ title, log }) => [title, log[today]])).toEqual([
    ['Walk 30 minutes', 1],
    ['Бег', undefined],
    ['Сон', 2],
    ['散歩', 3],
    ['+', undefined],
    ['−', 4],
    ['✓', 5],
  ])
})

test('an imported habit is as old as its first entry, so that all its days count', () => {
  const rows = [1, 2, 3].map((day) => [ago(day), '1', ''])
  const [swim, rest] = habitsFromCsv(file(['Date', 'Swim', 'Rest'], ...rows)).mergeInto([])
  expect(swim && streaksOf(swim, today, 1).current).toBe(3)
  // A column without entries gives no earlier date, so that habit starts today.
  expect([swim, rest].map((habit) => asDateOnly(habit?.createdAt))).toEqual([ago(3), today])
})

test('an entry is a number or a word such as "No", and other text leaves the day as it is', () => {
  const log = Object.fromEntries([1, 2, 3, 4, 5, 6, 7].map((day) => [ago(day), 3]))
  // Created before all the imported days, so the habit keeps its id.
  const read = emptyHabit({ title: 'Read', log, target: 4, createdAt: `${ago(9)}T10:00:00.000Z` })
  const { mergeInto, warnings } = habitsFromCsv(
    file(
      ['Date', 'Read'],
      [ago(1), '0'],
      [ago(2), 'TRUE'],
      [ago(3)],
      [ago(4), 'x'],
      [ago(5), 'No'],
      [ago(6), 'ill'],
      ['2026-02-30', '5'],
      [ago(92), '1'],
      [ago(93), ''],
      [`${today} 08:00`, '"2,5"'],
    ),
  )
  // TRUE and x raise 3 to the target of 4; 0, No and a missing cell clear the day; "ill" is
  // ignored, and the seventh day has no row.
  expect(mergeInto([read])).toEqual([
    { ...read, log: { [ago(2)]: 4, [ago(4)]: 4, [ago(6)]: 3, [ago(7)]: 3, [today]: 2.5 } },
  ])
  const reach = formatDate(ago(91), 'd MMMM')
  // The blank row from 93 days ago is not counted as left out.
  expect(warnings).toEqual([`1 day before ${reach} was left out.`, '1 date and 1 entry could not be read.'])
})

test('entries from before a habit was created replace it with an older row', () => {
  const habits = ['Swim', 'Rest'].map((title) => emptyHabit({ title, notes: title, log: { [ago(5)]: 1 } }))
  const rows = [5, 2, 1, 0].map((day) => [ago(day), '1', day === 5 ? '1' : ''])
  const [swim, rest] = habitsFromCsv(file(['Date', 'Swim', 'Rest'], ...rows)).mergeInto(habits)
  expect(swim && streaksOf(swim, today, 1).current).toBe(3)
  expect(swim).toMatchObject({ notes: 'Swim', id: expect.not.stringMatching(habits[0]?.id ?? '') as string })
  // Its only entry repeats a count that is already logged, so nothing calls for an older row.
  expect(rest).toEqual(habits[1])
})

test('importing an exported file changes nothing, even if several habits have the same name', () => {
  const read = (daysAgo: number, fields: Partial<Habit> = {}) =>
    emptyHabit({ title: 'Read', createdAt: `${ago(daysAgo)}T10:00:00.000Z`, ...fields })
  const page = [
    read(60, { archived: true, log: { [ago(50)]: 1, [ago(40)]: 1 } }),
    read(3, { log: { [ago(2)]: 1, [ago(1)]: 1 } }),
    read(1, { archived: true }),
  ]
  const file = habitsToCsv(page)
  // The third habit is archived and has no log, so it gets no column. The two columns are matched
  // from the last to the first.
  expect(habitsFromCsv(file).mergeInto(page)).toEqual(page)
  // The first habit has been deleted since the export.
  const left = page.slice(1)
  // Both columns now lead to the one remaining logged habit, and the last column, which is its
  // own, wins.
  expect(habitsFromCsv(file).mergeInto(left)).toEqual(left)
})

test.each([
  ['That file has no rows in it.', [['Date', 'Read']]],
  [
    'The first column of a habits file has to be Date',
    [
      ['Day', 'Read'],
      [today, '1'],
    ],
  ],
  [
    'That file has a Date column and no habits after it.',
    [
      ['Date', ''],
      [today, '1'],
    ],
  ],
  [
    'That file has no dated rows in it.',
    [
      ['Date', 'Read'],
      [ago(92), '1'],
    ],
  ],
])('refuses a file with the message "%s"', (message, rows) => {
  // A string given to toThrow only has to occur in the message, so the beginning is enough.
  expect(() => habitsFromCsv(file(...rows))).toThrow(message)
})
