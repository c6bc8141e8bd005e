import { expect, test } from 'vitest'
import { parseCsv } from '@/components/page/csv'
import { addDays, asDateOnly, todayISO } from '@/lib/dates'
import { habitsFromCsv, habitsToCsv } from './csv'
import { emptyHabit, streaksOf } from './model'

const today = todayISO()
const ago = (days: number) => addDays(today, -days)
const file = (...rows: string[][]) => rows.map((cells) => cells.join(',')).join('\r\n')

test('a file reaches back to the first logged day, but no further than 91 days', () => {
  const walk = emptyHabit({ title: 'Walk', log: { [ago(10)]: 1 } })
  expect(parseCsv(habitsToCsv([walk]))).toHaveLength(12)
  expect(parseCsv(habitsToCsv([emptyHabit()]))).toHaveLength(93)
  expect(parseCsv(habitsToCsv([emptyHabit({ archived: true })]))).toEqual([['Date']])

  const old = emptyHabit({ title: 'Read', log: { [ago(120)]: 4, [ago(1)]: 2.5 } })
  const text = habitsToCsv([walk, old])
  expect(parseCsv(text)).toHaveLength(93)
  expect(habitsFromCsv(text, [walk, old])).toEqual([walk, old])
})

test('columns find their habits by title, in every script, and never by what little is left of it', () => {
  const habits = ['Walk 30 minutes', 'Бег', 'Сон', '散歩', '+', '−'].map((title) => emptyHabit({ title }))
  const headers = ['walk 30 MINUTES!', 'сон', '散歩', '−', '✓']
  const read = habitsFromCsv(file(['date ', '', ...headers], [today, '9', '1', '2', '3', '4', '5']), habits)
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

test('a habit made by a file is as old as its log, so that its days count', () => {
  const rows = [1, 2, 3].map((day) => [ago(day), '1', ''])
  const [swim, rest] = habitsFromCsv(file(['Date', 'Swim', 'Rest'], ...rows), [])
  expect(swim && streaksOf(swim, today, 1).current).toBe(3)
  expect([swim, rest].map((habit) => asDateOnly(habit?.createdAt))).toEqual([ago(3), today])
})

test('what is no count takes a day’s entry away, and what is no day is passed over', () => {
  const read = emptyHabit({ title: 'Read', log: { [ago(1)]: 3, [ago(2)]: 3, [ago(3)]: 3, [ago(4)]: 3 } })
  const [{ log } = read] = habitsFromCsv(
    file(
      ['Date', 'Read'],
      [ago(1), '0'],
      [ago(2), 'Yes'],
      [ago(3)],
      ['2026-02-30', '5'],
      [`${today} 08:00`, '"2,5"'],
    ),
    [read],
  )
  expect(log).toEqual({ [ago(4)]: 3, [today]: 2.5 })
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
])('%s', (message, rows) => {
  expect(() => habitsFromCsv(file(...rows), [])).toThrow(message)
})
