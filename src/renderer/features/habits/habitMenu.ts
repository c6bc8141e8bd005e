import { Archive, ArchiveRestore, Check } from 'lucide-react'
import type { RowMenu } from '@/components/page/rows/rowMenu'
import { isDone, type Habit } from './model'
import type { HabitContext } from './table/columns'

/** The menu of a habit. Only the table needs an item to log today: in the tracker, the user can click on the day. */
const habitMenu =
  (logsToday: boolean): RowMenu<Habit, HabitContext> =>
  (habit, { locked, today, onLog, onArchive }, items) => {
    if (locked) return [items.open]
    const done = isDone(habit, today)
    return [
      items.open,
      logsToday && {
        id: 'log',
        label: done ? 'Logged' : 'Log today',
        icon: Check,
        disabled: done,
        onSelect: () => onLog(habit, today, 'fill'),
      },
      items.rename,
      items.duplicate,
      {
        id: 'archive',
        label: habit.archived ? 'Restore habit' : 'Archive habit',
        icon: habit.archived ? ArchiveRestore : Archive,
        onSelect: () => onArchive(habit),
      },
      items.move,
      items.remove,
    ]
  }

export const TABLE_MENU = habitMenu(true)
export const TRACKER_MENU = habitMenu(false)
