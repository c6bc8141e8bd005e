/*
 * Turns a list of days into the columns of the tracker, so that a row is a habit and each cell
 * between the name and the streak is one day. The name column is taken from the habit table, with
 * its widths and sorting replaced after the spread. The day string serves as the column id, so a
 * day may occur only once in the list.
 */
import type { RowColumn } from '@/components/table/columns/rowColumn'
import { cx } from '@/lib/cx'
import { formatDate } from '@/lib/dates'
import type { Habit } from '../model'
import { HabitCell, StreakBadge } from '../parts'
import { NAME_COLUMN, type HabitContext } from '../table/columns'

type Column = RowColumn<Habit, HabitContext>

interface DayHeadProps {
  day: string
  isToday: boolean
  /** Shows the month instead of the weekday: above the first column, and on the first of a month. */
  showsMonth: boolean
}

/**
 * The number is cut from the day string: “2026-03-09” leaves “09”, and Number removes the zero.
 */
function DayHead({ day, isToday, showsMonth }: DayHeadProps) {
  return (
    <span
      title={`${isToday ? 'Today, ' : ''}${formatDate(day, 'EEEE d MMMM')}`}
      className={cx('grid justify-items-center', isToday && 'text-primary-strong')}
    >
      <span className="text-tiny/3.5 font-normal">{formatDate(day, showsMonth ? 'MMM' : 'EEEEE')}</span>
      <span
        className={cx(
          'font-display text-small/4 font-semibold tabular-nums',
          !isToday && 'text-soft-foreground',
        )}
      >
        {Number(day.slice(8))}
      </span>
    </span>
  )
}

/**
 * Returns the columns of the tracker: the name, a column for each day, and the streak. `nameWidth` is the smallest
 * width in rem.
 */
export function dayColumns(days: readonly string[], today: string, nameWidth: number): Column[] {
  // Each row has a single tab stop, on today or else on the last day shown; the other cells get -1
  // and are reached with the arrow keys. Without this, Tab would stop at every day of every habit.
  const tabStop = days.includes(today) ? today : days.at(-1)
  return [
    {
      ...NAME_COLUMN,
      width: `minmax(${nameWidth}rem, 4fr)`,
      min: nameWidth,
      limits: [8.75, 35],
      resizeOnly: true,
      sort: undefined,
    },
    ...days.map((day, index): Column => ({
      id: day,
      label: formatDate(day, 'EEEE d MMMM'),
      width: 'minmax(36px, 1fr)',
      min: 2.25,
      align: 'center',
      fixed: true,
      highlighted: day === today,
      head: <DayHead day={day} isToday={day === today} showsMonth={index === 0 || day.endsWith('-01')} />,
      cell: (habit, { locked, onLog }) => (
        <HabitCell
          habit={habit}
          day={day}
          today={today}
          locked={locked}
          tabIndex={day === tabStop ? 0 : -1}
          onLog={onLog}
        />
      ),
    })),
    {
      id: 'streak',
      label: 'Streak',
      width: '80px',
      min: 5,
      align: 'center',
      fixed: true,
      // The streak is counted for today and not for the last day shown, so paging back doesn't
      // change it.
      cell: (habit, { weekStartsOn }) => (
        <StreakBadge habit={habit} today={today} weekStartsOn={weekStartsOn} />
      ),
    },
  ]
}
