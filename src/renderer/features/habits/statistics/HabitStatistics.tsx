/*
 * Shows the statistics of a page: four tiles, a heat map, a trend line and a ranked list of
 * habits. The chosen window sets the first day, and the scores of its days are worked out once per
 * render. The total, the heat map and the trend all read these scores, while the list is ranked
 * from the habits themselves with the same first day. The window is kept in the state of the tab,
 * under a key that contains the page id.
 */
import { Flame } from 'lucide-react'
import type { ReactNode } from 'react'
import { Choice } from '@/components/ui/settings/settingsForm'
import { counted } from '@/lib/counted'
import { cx } from '@/lib/cx'
import { addDays, formatDayDate, formatShortDay } from '@/lib/dates'
import { asPercent } from '@/lib/percent'
import { useTabState } from '@/workspace/tabState'
import { dayScore, perfectRun, streaksOf, streakUnit, titleOf, type Habit } from '../model'
import { HabitGlyph, RateMeter, ScheduleChip, StreakBadge } from '../parts'
import { CompletionTrend } from './CompletionTrend'
import { HabitHeatmap } from './HabitHeatmap'
import { ranked, scoresOf, STATS_WINDOWS, timesLogged, totalOf, type StatsWindow } from './statistics'

interface HabitStatisticsProps {
  pageId: string
  /** All habits of the page, including archived ones. */
  habits: readonly Habit[]
  /**
   * Handed down to the heat map, the streaks and the ranking, so that all of them end on the same
   * day.
   */
  today: string
  weekStartsOn: number
}

export function HabitStatistics({ pageId, habits, today, weekStartsOn }: HabitStatisticsProps) {
  const [stored, setDays] = useTabState<StatsWindow>(`habits:${pageId}:stats-range`, 90)
  // A stored value that is no longer among the windows falls back to 90, so the choice, the dates
  // and the scores agree on one that exists.
  const days = STATS_WINDOWS.find(({ id }) => id === stored)?.id ?? 90
  // Both ends count: a window of 90 days starts 89 days before today.
  const from = addDays(today, 1 - days)
  const points = scoresOf(habits, today, days, weekStartsOn)
  // Lets the heat map find a day without searching the list. The map shows whole weeks and may ask
  // for days outside the window: 90 days become 13 weeks, so on the last day of a week it has 91
  // cells. Such days are scored by dayScore when asked for.
  const byDay = new Map(points.map((point) => [point.day, point]))
  const total = totalOf(points)
  const run = perfectRun(habits, today, weekStartsOn)
  // Archived habits are subtracted from the number of tracked ones, but the scores and the ranking
  // still receive the complete list.
  const archived = habits.filter((habit) => habit.archived).length
  // A period of 365 days begins and ends on almost the same date, so the first one needs its year.
  const first = days === 365 ? formatDayDate(from) : formatShortDay(from)
  // Used for the heat map and the trend alike. The end date carries the year, so shorter windows
  // can leave it out at the start.
  const caption = `${first} – ${formatDayDate(today)}`

  // The breakpoints with @ follow the width of this container, not that of the window. The column
  // may shrink below its content, so a wide heat map scrolls inside its card instead of stretching
  // the page.
  return (
    <div className="@container grid grid-cols-[minmax(0,1fr)] gap-3.5">
      <div className="flex flex-wrap items-center justify-between gap-x-4 gap-y-2 text-small text-muted-foreground">
        Everything below reads the same window.
        <Choice aria-label="Window" options={STATS_WINDOWS} value={days} onChange={setDays} />
      </div>
      <div className="grid gap-3.5 @md:grid-cols-2 @4xl:grid-cols-4">
        <Tile
          label="Completed"
          value={`${asPercent(total.fraction)}%`}
          hint={`${total.done} of ${total.due} that were due`}
        />
        <Tile
          label="Days with everything logged"
          value={run}
          hint={run === 0 ? 'Counting from today' : 'In a row, up to today'}
          icon={<Flame className={cx('size-5', run > 0 ? 'text-primary-strong' : 'text-faint')} />}
        />
        <Tile
          label="Habits tracked"
          value={habits.length - archived}
          hint={archived > 0 ? `${archived} archived` : 'All active'}
        />
        <Tile label="Times logged" value={timesLogged(habits, points)} hint={`In the last ${days} days`} />
      </div>
      <Card>
        <HabitHeatmap
          scoreFor={(day) => byDay.get(day) ?? dayScore(habits, day, weekStartsOn)}
          today={today}
          weeks={Math.ceil(days / 7)}
          weekStartsOn={weekStartsOn}
          caption={caption}
        />
      </Card>
      <Card>
        <CompletionTrend points={points} caption={caption} />
      </Card>
      <Card>
        <h3 className="mb-3 font-display text-card">Every habit, best first — over the last {days} days</h3>
        <ul>
          {ranked(habits, from, today, weekStartsOn).map(({ habit, rate }) => {
            // streaksOf receives today but not the first day of the window, whereas the rate
            // beside it was ranked from that day on. The tooltip adds the unit, which depends on
            // the habit.
            const { best } = streaksOf(habit, today, weekStartsOn)
            return (
              <li
                key={habit.id}
                className="flex min-h-11 flex-wrap items-center gap-x-3 gap-y-1 border-t border-border py-1.5"
              >
                <HabitGlyph habit={habit} />
                <span
                  className={cx(
                    'line-clamp-2 min-w-32 flex-1 leading-4.5 font-medium',
                    (habit.archived || !habit.title.trim()) && 'text-muted-foreground',
                    !habit.title.trim() && 'italic',
                  )}
                >
                  {titleOf(habit)}
                  {habit.archived && <span className="ml-2 text-label font-normal">archived</span>}
                </span>
                <ScheduleChip habit={habit} />
                <span className="flex w-16 justify-end">
                  <StreakBadge habit={habit} today={today} weekStartsOn={weekStartsOn} />
                </span>
                <span
                  title={`Longest run: ${counted(best, streakUnit(habit))}`}
                  className="w-9 text-right text-small text-muted-foreground tabular-nums"
                >
                  {best}
                </span>
                <span className="flex w-full justify-end @3xl:w-48">
                  <RateMeter rate={rate} />
                </span>
              </li>
            )
          })}
        </ul>
      </Card>
    </div>
  )
}

interface TileProps {
  label: string
  value: ReactNode
  hint: string
  icon?: ReactNode
}

/**
 * min-w-0 lets a tile become narrower than its texts, without which the label and the hint would
 * widen the column instead of being cut off.
 */
function Tile({ label, value, hint, icon }: TileProps) {
  return (
    <section className="min-w-0 rounded-card border border-border bg-card px-4.5 py-3.5 shadow-card">
      <h3 className="truncate text-small text-muted-foreground">{label}</h3>
      <p className="flex items-center gap-2.5 font-display text-amount tabular-nums">
        {value}
        {icon}
      </p>
      <p className="truncate text-small text-muted-foreground">{hint}</p>
    </section>
  )
}

/**
 * The frame around both charts and the list. It has no heading, so the content brings its own
 * where it needs one.
 */
function Card({ children }: { children: ReactNode }) {
  return (
    <section className="min-w-0 rounded-card border border-border bg-card p-5 shadow-card">
      {children}
    </section>
  )
}
