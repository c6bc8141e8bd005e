/*
 * Renders a page of habits in one of three views (day tracker, table or statistics) with a summary
 * of today above them and a detail panel beside them. One rows object owns the records, the
 * selection and the panel; a view object derived from it holds the narrowed list, and a gestures
 * object adds, copies and deletes through both. These are bundled into one set of props that the
 * tracker and the table share, so an action behaves the same in either. Settings, today's date and
 * the first day of the week are read once here and passed down.
 */
import { CalendarCheck, ChartColumn, Repeat, Table } from 'lucide-react'
import { RowsBody, RowsPageFrame } from '@/components/page/RowsPageFrame'
import { FirstRows } from '@/components/page/states'
import { RowsTable } from '@/components/page/rows/RowsTable'
import { useRowGestures } from '@/components/page/rows/useRowGestures'
import { useRowView } from '@/components/page/rows/useRowView'
import { useRowsPage } from '@/components/page/useRowsPage'
import { ViewSwitch, type View } from '@/components/page/ViewSwitch'
import { TableSkeleton } from '@/components/table/TableSkeleton'
import { counted } from '@/lib/counted'
import { useAppSettings } from '@/lib/settings/AppSettingsProvider'
import { useToday } from '@/lib/useToday'
import { useTabState } from '@/workspace/tabState'
import type { PageProps } from '@/workspace/types'
import { ArchivedToggle } from './ArchivedToggle'
import { habitsFromCsv, habitsToCsv } from './csv'
import { habits } from './data'
import {
  dayScore,
  duplicateOf,
  emptyHabit,
  HABIT_QUERY,
  withLogStep,
  perfectRun,
  type Habit,
  type LogStep,
} from './model'
import { HabitDetailPanel } from './panel'
import { useHabitSettings, type HabitsView } from './settings'
import { HabitStatistics } from './statistics/HabitStatistics'
import { HABIT_COLUMNS } from './table/columns'
import { TABLE_MENU } from './habitMenu'
import { TodayCard } from './TodayCard'
import { HabitToolbar } from './toolbar'
import { HabitTracker } from './tracker/HabitTracker'
import { RangeControl } from './tracker/RangeControl'
import { useTrackerDays } from './tracker/useTrackerDays'

/**
 * The ids double as the check on the remembered view: an id that is not in this list is not shown.
 */
const VIEWS: readonly View<HabitsView>[] = [
  { id: 'tracker', label: 'Tracker', icon: CalendarCheck, hint: 'Every habit, day by day' },
  { id: 'table', label: 'Table', icon: Table, hint: 'Schedules, targets and categories' },
  { id: 'stats', label: 'Statistics', icon: ChartColumn, hint: 'How it has been going' },
]

export function HabitsPage({ page, space, bare = false }: PageProps) {
  const { settings, update: updateSettings } = useHabitSettings(page.id)
  const { showArchived } = settings
  const { weekStartsOn } = useAppSettings().settings
  const today = useToday()
  // The view is kept per page id, and the page's own setting is the starting value.
  const [storedView, setView] = useTabState<HabitsView>(`habits:${page.id}:view`, settings.view)
  // An embedded (bare) page is pinned to the table whatever the tab remembers. Otherwise a stored
  // id that matches none of the views falls back to the tracker, so the body is not left blank.
  const shownView = bare ? 'table' : (VIEWS.find(({ id }) => id === storedView)?.id ?? 'tracker')
  const tracker = useTrackerDays(page.id, settings.historyDays)

  /** The statistics can't show a row that was just created, or opened from elsewhere. */
  const leaveStatistics = () => {
    // Only the statistics are left; someone in the table stays in the table.
    if (shownView === 'stats') setView('tracker')
  }

  const rows = useRowsPage<Habit>({
    page,
    records: habits,
    titleOf: ({ title }) => title,
    clearLabel: 'clear all data',
    file: { write: habitsToCsv, read: habitsFromCsv },
    // The callback uses view, which is declared further down. That works because it runs after the
    // render has finished; calling it during the render would throw. The row is made visible first
    // and shown afterwards.
    onReveal(habit, show) {
      leaveStatistics()
      view.ensureVisible(habit)
      show()
    },
  })
  const { all, ids, locked } = rows
  // Also needed when archived habits are shown: the toggle's count is the difference between the
  // two lists.
  const active = all.filter(({ archived }) => !archived)
  // Only the list is swapped; the other members of rows are passed on as they are. Hiding archived
  // habits here, before search and filters, means that clearing the filters alone does not bring
  // them back.
  const view = useRowView({
    rows: { ...rows, all: showArchived ? all : active },
    query: HABIT_QUERY,
    vocabulary: settings.tags,
    sortsOnAdd: true,
  })

  // Gets the full rows rather than the narrowed ones, so archived habits are within its reach even
  // while hidden.
  const gestures = useRowGestures({
    rows,
    view: {
      // Wraps the view's own method so that adding or copying a row from the statistics first
      // switches to a view that has rows.
      ensureVisible(...row) {
        leaveStatistics()
        view.ensureVisible(...row)
      },
    },
    // The given fields come last and win over the page's defaults.
    createRow: (fields) => emptyHabit({ ...settings.defaults, ...fields }),
    copyRow: duplicateOf,
    confirmDelete: settings.confirmDelete,
    // Counts days, not amounts: a day logged three times is one key in the log. With an empty log
    // the result is undefined, as there is no history to warn about.
    describeRemoval({ log }) {
      const count = Object.keys(log).length
      return count > 0
        ? `Its ${counted(count, 'logged day')} ${count === 1 ? 'goes' : 'go'} with it. You can undo this — or archive it instead, which keeps the history and takes it off the tracker.`
        : undefined
    },
    bare,
  })

  const context = {
    settings,
    today,
    weekStartsOn,
    // The freeze receives the rows as they are shown at the moment of the click, before the log
    // changes. The archived toggle, the view switch and the range control each thaw again.
    onLog(habit: Habit, day: string, step: LogStep) {
      rows.freeze(view.visible, habit.id)
      rows.select(habit.id)
      rows.patch(habit.id, withLogStep(day, step), 'log habit', { keepOrder: true })
    },
    onArchive: ({ id, archived }: Habit) => {
      // True only if archiving would take the open habit out of the list. With archived habits
      // shown, or when restoring one, the panel stays open. It is worked out before the patch,
      // from the state the user acted on.
      const hides = !archived && !showArchived && rows.panelRow?.id === id
      rows.patch(id, { archived: !archived }, archived ? 'restore habit' : 'archive habit', {
        onApply: () => hides && rows.closePanel(),
      })
    },
  }

  // A function because the width is known only to the component that renders the toolbar.
  const toolbar = (width: number) => (
    <HabitToolbar
      {...view.toolbar}
      {...gestures.toolbar}
      onAdd={() => gestures.add('both')}
      width={width}
      viewActions={
        <ArchivedToggle
          count={all.length - active.length}
          shown={showArchived}
          onChange={(shown) => {
            rows.thaw()
            updateSettings({ showArchived: shown })
          }}
        />
      }
    />
  )
  const table = {
    rows,
    view: {
      ...view,
      // If every habit is archived, clearing the filters would still list nothing, so the archived
      // ones are switched on as well.
      showAll() {
        view.showAll()
        if (active.length === 0) updateSettings({ showArchived: true })
      },
    },
    gestures,
    context,
    toolbar,
    keepsSorted: true,
  }

  // The summary and the statistics get all habits, archived ones included, whatever the toggle
  // says. The panel is keyed by habit, so opening another one mounts a fresh panel instead of
  // carrying over its local state.
  return (
    <>
      <RowsPageFrame rows={rows} space={space} bare={bare}>
        {!bare && all.length > 0 && (
          <>
            <TodayCard
              score={dayScore(all, today, weekStartsOn)}
              run={perfectRun(all, today, weekStartsOn)}
            />
            <div className="mb-3.5 flex flex-wrap items-center justify-between gap-x-4 gap-y-2">
              <ViewSwitch
                views={VIEWS}
                value={shownView}
                label="Habits view"
                onChange={(next) => {
                  rows.thaw()
                  setView(next)
                }}
              />
              {shownView === 'tracker' && (
                <RangeControl
                  {...tracker}
                  onStep={(pages) => {
                    // Both handlers come after the spread and so replace the tracker's own, which
                    // they call once the rows are thawed.
                    rows.thaw()
                    tracker.onStep(pages)
                  }}
                  onRange={(range) => {
                    rows.thaw()
                    tracker.onRange(range)
                  }}
                />
              )}
            </div>
          </>
        )}
        <RowsBody
          rows={rows}
          skeleton={<TableSkeleton />}
          empty={
            <FirstRows
              icon={Repeat}
              title="No habits yet"
              description="A habit is something you repeat rather than finish. Give it a schedule so a day off does not read as a day missed, and a target if doing it once is not the whole of it."
              locked={locked}
              addLabel="New habit"
              onAdd={() => gestures.add('both')}
              onFill={rows.fill}
            />
          }
        >
          {shownView === 'tracker' && (
            <HabitTracker {...table} days={tracker.days} onSettings={updateSettings} />
          )}
          {shownView === 'table' && (
            <RowsTable
              {...table}
              addTo="both"
              columns={HABIT_COLUMNS}
              menu={TABLE_MENU}
              settings={settings}
              onSettings={updateSettings}
              vocabulary={{ items: settings.tags, noun: 'categories', section: 'categories' }}
              isFaded={({ archived }) => archived}
              bare={bare}
            />
          )}
          {shownView === 'stats' && (
            <HabitStatistics pageId={page.id} habits={all} today={today} weekStartsOn={weekStartsOn} />
          )}
        </RowsBody>
      </RowsPageFrame>

      {rows.panelRow && (
        <HabitDetailPanel
          key={ids.key(rows.panelRow.id)}
          habit={rows.panelRow}
          pageId={page.id}
          settings={settings}
          today={today}
          weekStartsOn={weekStartsOn}
          locked={locked}
          isNamedInRow={rows.editedCell !== null}
          onPatch={rows.patch}
          onArchive={context.onArchive}
          onDelete={gestures.remove}
          onClose={rows.closePanel}
        />
      )}
    </>
  )
}
