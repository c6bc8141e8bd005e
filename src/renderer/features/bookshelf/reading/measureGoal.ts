/*
 * Counts how far a reading goal has been met from the books, and puts the result into words.
 * Nothing is stored, so editing a book or a session changes the figures at the next render.
 */
import { randomId } from '@/lib/randomId'
import { clamp01 } from '@/lib/percent'
import { formatAmount, inPeriod, unitMeta, type Book } from '../model'
import type { ReadingGoal } from '../settings'

export const GOAL_UNITS = [
  { id: 'books', label: 'Books', color: 'green' },
  { id: 'pages', label: 'Pages', color: 'sky' },
  { id: 'minutes', label: 'Minutes', color: 'violet' },
] as const

/**
 * The labels also appear in lower case in the text of describeGoal.
 */
export const GOAL_PERIODS = [
  { id: 'month', label: 'This month' },
  { id: 'year', label: 'This year' },
  { id: 'all', label: 'All time' },
] as const

export const emptyReadingGoal = (): ReadingGoal => ({
  id: randomId('rg-', 6),
  label: '',
  unit: 'books',
  target: 12,
  period: 'year',
})

interface GoalMeasure {
  done: number
  target: number
  /** 0 to 1 */
  fraction: number
}

/**
 * Book goals count finished books by finish date. Page and minute goals sum the sessions in the
 * period, from books measured in that unit only.
 */
function countRead({ unit, period }: ReadingGoal, books: readonly Book[], today: string): number {
  if (unit === 'books')
    return books.filter(
      ({ status, dateFinished }) => status === 'read' && inPeriod(dateFinished, period, today),
    ).length
  // Logged reading counts even if the book was abandoned.
  return books
    .filter((book) => unitMeta(book.unit).id === unit)
    .flatMap(({ sessions }) => sessions)
    .reduce((sum, { date, amount }) => (inPeriod(date, period, today) ? sum + amount : sum), 0)
}

export function measureGoal(goal: ReadingGoal, books: readonly Book[], today: string): GoalMeasure {
  const done = countRead(goal, books, today)
  // Keeps the target a whole number of at least 1, so the division is defined. Both 0 and NaN
  // become 1, and 12.6 becomes 13.
  const target = Math.max(1, Math.round(goal.target) || 1)
  return { done, target, fraction: clamp01(done / target) }
}

/** "3 of 12 books · this year" */
export function describeGoal({ unit, period }: ReadingGoal, { done, target }: GoalMeasure): string {
  // A period that is not in the list is described as all time.
  const over = GOAL_PERIODS.find(({ id }) => id === period) ?? { label: 'All time' }
  const [read, wanted] =
    unit === 'books' ? [done, `${target} books`] : [formatAmount(done, unit), formatAmount(target, unit)]
  return `${read} of ${wanted} · ${over.label.toLowerCase()}`
}
