/*
 * Shows the habits as rows with one column per day, by giving the general rows table its own
 * columns, menu and settings. Logging goes through the context to the day cells, while key presses
 * and double clicks bubble up to the wrapping element and are handled there once for the whole
 * table. The width of the name column is the one layout choice that is kept, as
 * `trackerNameWidth`; null stands for the default width.
 */
import type { ReactNode } from 'react'
import { RowsTable } from '@/components/page/rows/RowsTable'
import type { RowGestures } from '@/components/page/rows/useRowGestures'
import type { RowView } from '@/components/page/rows/useRowView'
import type { RowsPage } from '@/components/page/useRowsPage'
import { usePhone } from '@/lib/useMediaQuery'
import type { Habit, HabitFilters } from '../model'
import type { HabitsSettings } from '../settings'
import type { HabitContext } from '../table/columns'
import { TRACKER_MENU } from '../habitMenu'
import { dayColumns } from './dayColumns'
import { moveAmongDays } from './moveAmongDays'

/** The width of the name column in rem. */
const NAME_WIDTH = 13
/** On a phone, the days need the space. */
const PHONE_NAME_WIDTH = 8.75

interface HabitTrackerProps {
  rows: RowsPage<Habit>
  view: RowView<Habit, HabitFilters>
  gestures: RowGestures<Habit>
  context: HabitContext
  /** Oldest first. May include future days. */
  days: readonly string[]
  onSettings: (patch: Partial<HabitsSettings>) => void
  toolbar: (width: number) => ReactNode
}

/** A table with all habits and a column for each day. */
export function HabitTracker({ rows, context, days, onSettings, ...table }: HabitTrackerProps) {
  const { settings, today } = context
  const phone = usePhone()
  // A phone ignores the stored width but doesn't erase it, so it applies again on a wider screen.
  const width = phone ? null : settings.trackerNameWidth
  // The column choices in the habit settings are blanked out after the spread, so they don't reach
  // the tracker, whose columns are days. Settings other than these still pass through.
  const ownColumns = {
    ...settings,
    properties: [],
    columns: {},
    columnOrder: [],
    columnLabels: {},
    columnWidths: width === null ? {} : { name: width },
  }
  return (
    <div
      // Shift+click and double clicks have other functions here, so they must not select text.
      className="select-none"
      onKeyDown={moveAmongDays}
      onDoubleClick={({ target }) => {
        if (!(target instanceof Element)) return
        // A double click on a column's resize handle drops the chosen width.
        if (target.closest('[role=separator]')) onSettings({ trackerNameWidth: null })
        // Quick clicks on a button or in an input must not open the details. The id is then
        // undefined, as it also is outside a row, and no habit matches it.
        const id = target.closest('button, input') ? undefined : target.closest('[data-row-id]')
        const habit = rows.all.find((each) => each.id === id?.getAttribute('data-row-id'))
        if (habit) table.gestures.openDetails(habit)
      }}
    >
      <RowsTable
        {...table}
        rows={rows}
        addTo="both"
        columns={dayColumns(days, today, phone ? PHONE_NAME_WIDTH : NAME_WIDTH)}
        context={context}
        menu={TRACKER_MENU}
        settings={ownColumns}
        onSettings={({ columnWidths }) => onSettings({ trackerNameWidth: columnWidths?.['name'] ?? null })}
        vocabulary={{ items: settings.tags, noun: 'categories', section: 'categories' }}
        isFaded={({ archived }) => archived}
        bare={false}
        keepsColumns
        end={`${days.length} days to ${days.at(-1)}`}
      />
    </div>
  )
}
