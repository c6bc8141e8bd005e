/*
 * Lists the habits of a page on a dashboard card, with those due today on top, and lets today's
 * entry be logged in each row. `useWidgetRows` applies the scope, the order and the toolbar, and
 * supplies the functions that write patches. Logging in a row and editing in the detail panel both
 * end in such a patch. Today and the first day of the week are read once here and passed down, so
 * the score, the cells and the streaks agree on them.
 */
import { habits } from '@/features/habits/data'
import {
  dayScore,
  emptyHabit,
  HABIT_QUERY,
  withLogStep,
  onDayList,
  type Habit,
} from '@/features/habits/model'
import { HabitDetailPanel } from '@/features/habits/panel'
import { HabitCell, HabitGlyph, StreakBadge } from '@/features/habits/parts'
import { useHabitSettings } from '@/features/habits/settings'
import { HabitToolbar } from '@/features/habits/toolbar'
import { counted } from '@/lib/counted'
import { useWeekStartsOn } from '@/lib/settings/AppSettingsProvider'
import { useToday } from '@/lib/useToday'
import { useWidgetRows } from '../card/useWidgetRows'
import { WidgetCard } from '../card/WidgetCard'
import { WIDGET_ROW, WidgetList } from '../card/WidgetList'
import { NOTHING_MATCHES, WidgetNote } from '../card/WidgetNote'
import type { WidgetProps } from '../card/widgetProps'
import { RowTitle, WidgetRow } from '../card/WidgetRow'

/** Puts the habits that are due today first. Otherwise they keep the order of their page. */
function todayFirst(all: readonly Habit[], today: string, weekStartsOn: number) {
  // Splits the list in two passes that each keep the page order: of A, B and C with only B due,
  // the result is B, A, C. The set holds the habit objects themselves, which works because both
  // passes go over the same array.
  const due = new Set(all.filter((habit) => onDayList(habit, today, weekStartsOn)))
  return [...due, ...all.filter((habit) => !due.has(habit))]
}

export function HabitsWidget(props: WidgetProps) {
  const { page } = props
  const { settings } = useHabitSettings(page.id)
  const today = useToday()
  const weekStartsOn = useWeekStartsOn()
  const rows = useWidgetRows(props, {
    records: habits,
    query: HABIT_QUERY,
    vocabulary: settings.tags,
    titleOf: ({ title }) => title,
    // The log has one key per day, so the number of keys is the number of logged days. An empty
    // log gives false and is not described.
    describeContents({ log }) {
      const days = Object.keys(log).length
      return days > 0 && `its ${counted(days, 'logged day')}`
    },
    // Archived habits stay out of the list. The panel's `onArchive` flips this flag, so archiving
    // the open habit also takes it out of the scope.
    scope: ({ archived }) => !archived,
    rank: todayFirst,
  })
  const { all, ids, panelRow, locked } = rows
  // Scored over `all` and not over the visible rows, so a search does not change the summary. If
  // nothing is due, the summary is left out instead of reading “0 of 0 done”.
  const { done, due } = dayScore(all, today, weekStartsOn)

  return (
    <>
      <WidgetCard
        {...props}
        {...rows.card}
        summary={due > 0 ? `${done} of ${due} done` : null}
        toolbar={(tools) => (
          <HabitToolbar {...rows.toolbar} {...tools} onAdd={() => rows.add(emptyHabit())} />
        )}
      >
        {rows.visible.length === 0 ? (
          <WidgetNote>{all.length > 0 ? NOTHING_MATCHES : 'No habits yet.'}</WidgetNote>
        ) : (
          <WidgetList {...rows.list} heightOf={() => WIDGET_ROW}>
            {(habit) => (
              <WidgetRow open={habit === panelRow}>
                <HabitCell
                  habit={habit}
                  day={today}
                  today={today}
                  locked={locked}
                  onLog={({ id }, day, step) => rows.patchInPlace(id, withLogStep(day, step))}
                />
                <HabitGlyph habit={habit} />
                <RowTitle title={habit.title} untitled="Untitled habit" onOpen={() => rows.open(habit.id)} />
                <StreakBadge habit={habit} today={today} weekStartsOn={weekStartsOn} />
              </WidgetRow>
            )}
          </WidgetList>
        )}
      </WidgetCard>
      {panelRow && (
        <HabitDetailPanel
          key={ids.key(panelRow.id)}
          {...rows.panel}
          habit={panelRow}
          pageId={page.id}
          settings={settings}
          today={today}
          weekStartsOn={weekStartsOn}
          onPatch={rows.patch}
          onArchive={({ id, archived }) => rows.patch(id, { archived: !archived })}
        />
      )}
    </>
  )
}
