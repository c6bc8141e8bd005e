/*
 * Shows the streaks, total, first day and recent rate of one habit, all derived from its log on
 * each render. No state is kept here, so an edited log shows up in the figures at once.
 */
import { counted } from '@/lib/counted'
import { formatDayDate } from '@/lib/dates'
import { RATE_DAYS, recentRate, streaksOf, streakUnit, totalLogged, type Habit } from '../model'
import { RateMeter } from '../parts'

interface HabitHistoryProps {
  habit: Habit
  today: string
  weekStartsOn: number
}

/** Statistics from the log of a habit. */
export function HabitHistory({ habit, today, weekStartsOn }: HabitHistoryProps) {
  const { current, best } = streaksOf(habit, today, weekStartsOn)
  // Both streak figures share this unit, since it depends on the habit's schedule and not on the
  // run.
  const unit = streakUnit(habit)
  const total = totalLogged(habit)
  // The total reads "12 km" for a habit measured in km and "12×" for one without a unit. Log keys
  // are ISO dates, so sorting them as text puts the earliest first; an empty log has none and
  // shows a dash.
  const figures = [
    ['Current streak', counted(current, unit)],
    ['Longest run', counted(best, unit)],
    ['Total logged', habit.unit ? `${total} ${habit.unit}` : `${total}×`],
    ['First logged', formatDayDate(Object.keys(habit.log).sort()[0]) || '—'],
  ]
  return (
    <section className="border-t border-border pt-3.5">
      <h3 className="mb-2 font-display text-card">History</h3>
      <dl className="grid grid-cols-2 gap-x-4 gap-y-2.5">
        {figures.map(([label, value]) => (
          <div key={label} className="min-w-0">
            <dt className="text-label text-muted-foreground">{label}</dt>
            <dd className="truncate font-display font-medium tabular-nums">{value}</dd>
          </div>
        ))}
      </dl>
      <div className="mt-3 mb-1 text-label text-muted-foreground">Last {RATE_DAYS} days</div>
      <RateMeter rate={recentRate(habit, today, weekStartsOn)} />
      <p className="mt-3 text-label text-muted-foreground">
        All five are worked out from the log, so filling in a day you forgot repairs them. Nothing here is
        stored, and nothing here can be typed over.
      </p>
    </section>
  )
}
