import { parseBool, parseNumber } from '@/components/page/csv/cells'
import { momentReader } from '@/components/page/csv/moments'
import { createReport } from '@/components/page/csv/report'
import { unnamed } from '@/components/page/csv/table'
import { parseCsv, toCsv } from '@/components/page/csv/text'
import type { FileRows } from '@/components/page/rows/rowFile'
import { counted } from '@/lib/counted'
import { addDays, asDateOnly, dayOf, daysBetween, daysFrom, formatDate, todayISO } from '@/lib/dates'
import { sameLabel } from '@/lib/slug'
import { emptyHabit, targetOf, withLog, type Habit } from './model'

/** A habits file contains only the logs, with a row for each day and a column for each habit. */

/** How many days files go back. */
const MAX_DAYS = 91

/** Removes case, spaces and punctuation from a title, so that it matches in any spelling. Works for all scripts. */
const keyOf = (title: string) => title.toLowerCase().replace(/[^\p{L}\p{M}\p{N}]/gu, '')

const isInFile = ({ archived, log }: Habit) => !archived || Object.keys(log).length > 0

export function habitsToCsv(habits: readonly Habit[]): string {
  const exported = habits.filter(isInFile)
  const headers = ['Date', ...exported.map(({ title }) => title || 'Untitled')]
  if (exported.length === 0) return toCsv(headers, [])
  const today = todayISO()
  const earliest = addDays(today, -MAX_DAYS)
  const logged = exported.flatMap(({ log }) => Object.keys(log)).sort()[0] ?? earliest
  const first = logged > earliest ? logged : earliest
  const days = daysFrom(first, Math.max(1, daysBetween(first, today) + 1))
  return toCsv(
    headers,
    days.map((day) => [day, ...exported.map(({ log }) => log[day])]),
  )
}

/**
 * Returns the habits that a column may stand for: those with its title, or else those with the same key. Habits that
 * are not exported are only used if there are no others.
 */
function habitsNamed(habits: readonly Habit[], header: string): readonly Habit[] {
  const key = keyOf(header)
  const same = habits.filter(({ title }) => sameLabel(title, header))
  const named = same.length > 0 ? same : habits.filter(({ title }) => key !== '' && keyOf(title) === key)
  const exported = named.filter(isInFile)
  return exported.length > 0 ? exported : named
}

/**
 * Returns the habit of each column. If several habits have the same name, they are matched from the last column to the
 * first.
 */
function findHabits(habits: readonly Habit[], columns: readonly { title: string }[]) {
  const free = new Set(habits)
  const upwards = columns.toReversed().map(({ title }) => {
    const named = habitsNamed(habits, title)
    const habit = named.findLast((each) => free.has(each)) ?? named[0]
    if (habit) free.delete(habit)
    return habit
  })
  return upwards.reverse()
}

/** Returns a creation time that differs between columns: the server tells rows apart by it. */
const creationTimeOn = (day: string, index: number) => `${day}T00:00:00.${String(index).padStart(3, '0')}`

interface Entry {
  day: string
  /** A count, or whether the day is done. */
  value: number | boolean
}

/** Returns the habit with the entries of a column. */
function withEntries(habit: Habit, entries: readonly Entry[], index: number): Habit {
  const counts = entries.map(({ day, value }) => {
    const now = habit.log[day] ?? 0
    return { day, now, count: value === true ? Math.max(now, targetOf(habit)) : Math.max(0, Number(value)) }
  })
  const log = counts.reduce((all, { day, count }) => withLog({ log: all }, day, count), habit.log)
  const logged = { ...habit, log, isSample: false }
  // Days before the creation of a habit don't count, so earlier entries need an earlier creation time. The server tells
  // rows apart by that time, so the habit is replaced by a new row.
  const createdOn = asDateOnly(habit.createdAt) ?? ''
  if (!counts.some(({ day, now, count }) => day < createdOn && count > now)) return logged
  const [first = createdOn] = counts.flatMap(({ day, count }) => (count > 0 ? day : [])).sort()
  return { ...logged, id: emptyHabit().id, createdAt: creationTimeOn(first, index) }
}

/** Throws an error with a message for the user if there is nothing to import. */
export function habitsFromCsv(file: string): FileRows<Habit> {
  const [headers = [], ...lines] = parseCsv(file)
  if (lines.length === 0) throw new Error('That file has no rows in it.')
  if (keyOf(headers[0] ?? '') !== 'date')
    throw new Error('The first column of a habits file has to be Date, with one habit per column after it.')
  const titles = headers
    .map((header, column) => ({ title: header.trim(), column }))
    .filter(({ title, column }) => title && column > 0)
  if (titles.length === 0) throw new Error('That file has a Date column and no habits after it.')

  const report = createReport()
  const today = todayISO()
  const earliest = addDays(today, -MAX_DAYS)
  const readDay = momentReader(lines.map(([cell = '']) => cell))
  const dated = lines.flatMap((cells) => {
    const moment = readDay((cells[0] ?? '').trim())
    return moment ? { day: dayOf(moment), cells } : (report.noteUnreadable('date', []) ?? [])
  })
  const rows = dated.filter(({ day }) => day >= earliest)
  if (rows.length === 0) throw new Error('That file has no dated rows in it.')

  const entriesIn = (column: number) =>
    rows.flatMap(({ day, cells }): Entry[] => {
      const cell = (cells[column] ?? '').trim()
      const value = cell
        ? (parseNumber(cell) ?? parseBool(cell) ?? report.noteUnreadable<number>('entry'))
        : false
      return value === undefined ? [] : [{ day, value }]
    })
  const columns = titles.map(({ title, column }) => ({ title, column, entries: entriesIn(column) }))

  const older = dated.filter(
    ({ day, cells }) => day < earliest && cells.slice(1).some((cell) => cell.trim()),
  ).length
  const olderWarning = `${counted(older, 'day')} before ${formatDate(earliest, 'd MMMM')} ${older === 1 ? 'was' : 'were'} left out.`
  return {
    count: columns.length,
    warnings: [...(older > 0 ? [olderWarning] : []), ...report.sentences(unnamed(headers, lines))],
    keepsAll: true,
    mergeInto(page) {
      const merged = new Map(page.map((habit) => [habit, habit]))
      const found = findHabits(page, columns)
      for (const [index, { title, column, entries }] of columns.entries()) {
        const habit = found[index] ?? emptyHabit({ title, createdAt: creationTimeOn(today, column) })
        // If two columns stand for the same habit, the last one is used.
        if (!found.includes(habit, index + 1)) merged.set(habit, withEntries(habit, entries, column))
      }
      return [...merged.values()]
    },
  }
}
