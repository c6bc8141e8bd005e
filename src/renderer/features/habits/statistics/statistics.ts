import { addDays, daysFrom } from '@/lib/dates'
import { completionRate, dayScore, logCount, scoreOf, type Habit, type Score } from '../model'

/** The ids are the numbers of days. */
export const STATS_WINDOWS = [
  { id: 30, label: '30 days' },
  { id: 90, label: '90 days' },
  { id: 365, label: 'A year' },
] as const
export type StatsWindow = (typeof STATS_WINDOWS)[number]['id']

export interface DayPoint extends Score {
  day: string
}

/** Returns what was done and what was due on each of the last `days` days. */
export function scoresOf(
  habits: readonly Habit[],
  today: string,
  days: number,
  weekStartsOn: number,
): DayPoint[] {
  const active = habits.filter(({ archived }) => !archived)
  return daysFrom(addDays(today, 1 - days), days).map((day) => ({
    day,
    ...dayScore(active, day, weekStartsOn),
  }))
}

export const totalOf = (points: readonly Score[]): Score =>
  scoreOf(
    points.reduce((sum, { done }) => sum + done, 0),
    points.reduce((sum, { due }) => sum + due, 0),
  )

/** Returns the average of the days on which something was due. */
export function meanOf(points: readonly Score[]): { mean: number; days: number } {
  const due = points.filter((point) => point.due > 0)
  const sum = due.reduce((total, { fraction }) => total + fraction, 0)
  return { mean: due.length > 0 ? sum / due.length : 0, days: due.length }
}

export const timesLogged = (habits: readonly Habit[], points: readonly DayPoint[]) =>
  habits.reduce((sum, habit) => points.reduce((total, { day }) => total + logCount(habit, day), sum), 0)

/** Sorts the habit with the best rate first, and habits that were never due last. */
export function ranked(habits: readonly Habit[], from: string, to: string, weekStartsOn: number) {
  const place = ({ due, fraction }: Score) => (due === 0 ? -1 : fraction)
  return habits
    .map((habit) => ({ habit, rate: completionRate(habit, from, to, weekStartsOn) }))
    .sort((a, b) => place(b.rate) - place(a.rate))
}
