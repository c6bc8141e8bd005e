import { parseCsv, parseNumber, toCsv } from '@/components/page/csv'
import { addDays, asDateOnly, daysBetween, daysFrom, todayISO } from '@/lib/dates'
import { withPoint } from '@/lib/decimal'
import { sameLabel } from '@/lib/slug'
import { emptyHabit, withLog, type Habit, type HabitLog } from './model'

/** A habits file holds the logs alone: a row a day, a column a habit. */

/** How far back files reach. */
const REACH = 91

/** A title without what differs between two ways to write it; letters and digits of every script stay. */
const keyOf = (title: string) => title.toLowerCase().replace(/[^\p{L}\p{M}\p{N}]/gu, '')

export function habitsToCsv(habits: readonly Habit[]): string {
  const kept = habits.filter(({ archived, log }) => !archived || Object.keys(log).length > 0)
  const headers = ['Date', ...kept.map(({ title }) => title || 'Untitled')]
  if (kept.length === 0) return toCsv(headers, [])
  const today = todayISO()
  const reach = addDays(today, -REACH)
  const logged = kept.flatMap(({ log }) => Object.keys(log)).sort()[0] ?? reach
  const first = logged > reach ? logged : reach
  const days = daysFrom(first, Math.max(1, daysBetween(first, today) + 1))
  return toCsv(
    headers,
    days.map((day) => [day, ...kept.map(({ log }) => log[day])]),
  )
}

/** The last habit that a column can mean: by its title as written, else by what is left of it. */
function findHabit(habits: readonly Habit[], header: string): Habit | undefined {
  const key = keyOf(header)
  return (
    habits.findLast(({ title }) => sameLabel(title, header)) ??
    habits.findLast(({ title }) => key !== '' && keyOf(title) === key)
  )
}

/**
 * A new habit is as old as its log, or none of those days would count. No two rows of a page are made at the same
 * moment.
 */
function birthOf(log: HabitLog, today: string, place: number): string {
  const [first = today] = [today, ...Object.keys(log)].sort()
  return `${first}T00:00:00.${String(place).padStart(3, '0')}`
}

/** The page's habits with the counts of the file. Throws with a message for the user when it holds none. */
export function habitsFromCsv(text: string, habits: readonly Habit[]): Habit[] {
  const [headers = [], ...lines] = parseCsv(text)
  if (lines.length === 0) throw new Error('That file has no rows in it.')
  if (keyOf(headers[0] ?? '') !== 'date')
    throw new Error('The first column of a habits file has to be Date, with one habit per column after it.')
  const columns = headers
    .map((header, place) => ({ header: header.trim(), place }))
    .filter(({ header, place }) => header && place > 0)
  if (columns.length === 0) throw new Error('That file has a Date column and no habits after it.')

  const today = todayISO()
  const reach = addDays(today, -REACH)
  const rows = lines.flatMap((cells) => {
    const day = (cells[0] ?? '').trim().slice(0, 10)
    return asDateOnly(day) === day && day >= reach ? { day, cells } : []
  })
  if (rows.length === 0) throw new Error('That file has no dated rows in it.')

  const known = new Map(habits.map((habit) => [habit, habit]))
  for (const { header, place } of columns) {
    const found = findHabit(habits, header)
    const habit = found ?? emptyHabit({ title: header })
    let { log } = known.get(habit) ?? habit
    for (const { day, cells } of rows)
      log = withLog({ log }, day, parseNumber(withPoint(cells[place] ?? '')) ?? 0)
    known.set(habit, { ...habit, log, ...(found ? {} : { createdAt: birthOf(log, today, place) }) })
  }
  return [...known.values()]
}
