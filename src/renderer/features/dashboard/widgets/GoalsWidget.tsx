/*
 * Shows the goals of a page on a dashboard card, as a list, as status rows or as one chosen goal
 * with its steps. `useWidgetRows` supplies the rows, the toolbar state, the open row and the
 * functions that write patches. The lists follow the toolbar, while the single goal and the
 * summary are taken from all unfinished goals. The detail panel is rendered next to the card and
 * opens from a row.
 */
import { ChoiceField } from '@/components/ui/fields/ChoiceField'
import { goals } from '@/features/goals/data'
import {
  emptyGoal,
  GOAL_QUERY,
  adjustGoal,
  isBehind,
  isDone,
  titleOf,
  toggledDone,
  toggledStep,
  type Goal,
} from '@/features/goals/model'
import { GoalDetailPanel } from '@/features/goals/panel'
import { useGoalSettings } from '@/features/goals/settings'
import { GoalToolbar } from '@/features/goals/toolbar'
import { counted } from '@/lib/counted'
import { useToday } from '@/lib/useToday'
import { useWidgetRows } from '../card/useWidgetRows'
import { WidgetCard, type CardTools } from '../card/WidgetCard'
import { WidgetList } from '../card/WidgetList'
import { NOTHING_MATCHES, WidgetNote } from '../card/WidgetNote'
import type { WidgetProps } from '../card/widgetProps'
import { GoalRow, GoalStatus, statusHeight } from './goalRows'
import { rankGoals } from './rankGoals'
import { SingleGoal } from './SingleGoal'

/** Counts the goals that are behind, or if there are none, those in progress. */
function summaryOf(live: readonly Goal[], today: string): string | null {
  // With five live goals of which two are behind, the result is “2 behind”; with none behind it is
  // “5 in progress”. Finished goals have to be removed by the caller.
  const behind = live.filter((goal) => isBehind(goal, today)).length
  if (behind > 0) return `${behind} behind`
  return live.length > 0 ? `${live.length} in progress` : null
}

export function GoalsWidget(props: WidgetProps) {
  const { page, view, option, onOption } = props
  const { settings } = useGoalSettings(page.id)
  const today = useToday()
  const rows = useWidgetRows(props, {
    records: goals,
    query: GOAL_QUERY,
    vocabulary: settings.tags,
    titleOf: ({ title }) => title,
    // Gives false for a goal without steps, so that it is not described as having 0 of them.
    describeContents: ({ steps }) => steps.length > 0 && `its ${counted(steps.length, 'step')}`,
    rank: rankGoals,
    adjust: (patch, goal) => adjustGoal(patch, goal, settings),
  })
  const { all, ids, panelRow, locked } = rows
  // Taken from all rows and not from the visible ones, so a search in the toolbar changes neither
  // the summary nor the choice of goals.
  const live = all.filter((goal) => !isDone(goal))
  // A goal that gets done drops out of `live`, and the first one left takes its place. If none is
  // left, `chosen` is undefined.
  const chosen = live.find(({ id }) => id === ids.current(String(option))) ?? live[0]

  const toolbar = (tools: CardTools) => (
    <GoalToolbar
      {...rows.toolbar}
      {...tools}
      onAdd={() => rows.add(emptyGoal({ diagram: settings.defaults.diagram }))}
    />
  )
  // Used in the `goal` view only, and only if there is a chosen goal. Once all are done, the card
  // gets no toolbar there.
  const goalChoice = () => (
    <ChoiceField
      overflow
      aria-label="Goal"
      options={live.map((goal) => ({ id: goal.id, label: titleOf(goal), color: 'grey' }))}
      value={chosen?.id}
      onChange={onOption}
      placeholder="Pick a goal"
      className="-ml-1.5"
    />
  )
  const rowProps = (goal: Goal) => ({
    goal,
    today,
    open: goal === panelRow,
    onOpen: () => rows.open(goal.id),
  })

  // The order of the checks matters. An empty page is handled first, so that the later notes can
  // speak of goals that are done or do not match. The single goal comes before the check of the
  // visible rows, because it does not depend on the toolbar.
  const body = () => {
    if (all.length === 0) return <WidgetNote>No goals yet.</WidgetNote>
    if (view.id === 'goal') {
      if (!chosen) return <WidgetNote>Every goal on this page is done.</WidgetNote>
      return (
        <SingleGoal
          goal={chosen}
          today={today}
          locked={locked}
          onToggle={(step) => rows.patch(chosen.id, toggledStep(step))}
        />
      )
    }
    if (rows.visible.length === 0) return <WidgetNote>{NOTHING_MATCHES}</WidgetNote>
    if (view.id === 'status')
      return (
        <WidgetList {...rows.list} heightOf={statusHeight}>
          {(goal) => <GoalStatus {...rowProps(goal)} />}
        </WidgetList>
      )
    return (
      <WidgetList {...rows.list}>
        {(goal) => (
          <GoalRow
            {...rowProps(goal)}
            locked={locked}
            onToggle={() => rows.patchInPlace(goal.id, toggledDone(goal))}
          />
        )}
      </WidgetList>
    )
  }

  return (
    <>
      <WidgetCard
        {...props}
        {...rows.card}
        summary={summaryOf(live, today)}
        toolbar={view.id !== 'goal' ? toolbar : chosen && goalChoice}
      >
        {body()}
      </WidgetCard>
      {panelRow && (
        <GoalDetailPanel
          key={ids.key(panelRow.id)}
          {...rows.panel}
          goal={panelRow}
          pageId={page.id}
          settings={settings}
          onPatch={rows.patch}
        />
      )}
    </>
  )
}
