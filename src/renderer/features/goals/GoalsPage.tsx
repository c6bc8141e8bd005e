/*
 * Shows the goals of a page as a diagram or as a table, with one toolbar, one menu and one detail
 * panel for both. `useRowsPage` holds the records, `useRowView` works out which of them are
 * visible, and folding and gestures build on these, so the hooks must be called in this order.
 * Both views get the same functions for completing a goal and for naming a new step, so a goal
 * behaves alike in each.
 */
import { ChevronsDownUp, ChevronsUpDown, Network, Table2 } from 'lucide-react'
import { useRef, type ReactNode } from 'react'
import { RowsBody, RowsPageFrame } from '@/components/page/RowsPageFrame'
import { sharedItems } from '@/components/page/rows/rowMenu'
import { RowsTable } from '@/components/page/rows/RowsTable'
import { useRowGestures } from '@/components/page/rows/useRowGestures'
import { useRowView } from '@/components/page/rows/useRowView'
import { FirstRows, NothingMatches } from '@/components/page/states'
import { useRowsPage } from '@/components/page/useRowsPage'
import { ViewSwitch, type View } from '@/components/page/ViewSwitch'
import { IconButton } from '@/components/ui/IconButton'
import { counted } from '@/lib/counted'
import { useToday } from '@/lib/useToday'
import { usePhone } from '@/lib/useMediaQuery'
import { GoalsIcon } from '@/workspace/pageGlyphs'
import type { Patch } from '@/workspace/records/types'
import type { PageProps } from '@/workspace/types'
import { goalsFromCsv, goalsToCsv } from './csv'
import { goals } from './data'
import { GoalDiagram } from './diagram/GoalDiagram'
import { goalMenu } from './goalMenu'
import { GoalsSkeleton } from './GoalsSkeleton'
import {
  duplicateOf,
  emptyGoal,
  GOAL_QUERY,
  adjustGoal,
  isDone,
  toggledDone,
  type Goal,
  type GoalStep,
} from './model'
import { GoalDetailPanel } from './panel'
import { useGoalSettings, type GoalSettings } from './settings'
import { GOAL_COLUMNS } from './table/columns'
import { stepLines } from './table/stepLines'
import { GoalToolbar } from './toolbar'
import { useFoldedGoals } from './useFoldedGoals'

/**
 * The ids are the values stored in the settings. The page checks only for "table" and draws the
 * diagram for everything else, so a further view would need a branch of its own below.
 */
const VIEWS: readonly View<GoalSettings['view']>[] = [
  { id: 'diagram', label: 'Diagram', icon: Network, hint: 'The route to each goal, step by step' },
  { id: 'table', label: 'Table', icon: Table2, hint: 'Every goal and its fields, in a grid' },
]

/**
 * The text for the question before a goal is deleted. It is there to mention the steps that go
 * with the goal, so a goal without steps gets undefined.
 */
const describeRemoval = ({ steps }: Goal) =>
  steps.length > 0
    ? `It will be removed from this page, along with its ${counted(steps.length, 'step')}. You can undo it.`
    : undefined

/**
 * With `bare`, the page has no view switch and shows the table whatever view is stored, because
 * the user would have no way to change it there.
 */
export function GoalsPage({ page, space, bare = false }: PageProps) {
  const { settings, update: updateSettings } = useGoalSettings(page.id)
  const today = useToday()
  const phone = usePhone()

  // The hook serves other kinds of rows too, so everything that is particular to goals is passed
  // in: the title, the CSV format and the adjustment of a change.
  const rows = useRowsPage<Goal>({
    page,
    records: goals,
    titleOf: ({ title }) => title,
    file: {
      // Writing and reading get the same settings, so a file exported from this page is read back
      // under the settings it was written with, unless they were changed in between.
      write: (all) => goalsToCsv(all, settings),
      read: (text) => goalsFromCsv(text, settings),
    },
    adjust: (patch, goal) => adjustGoal(patch, goal, settings),
  })
  const { ids, locked } = rows
  // With `sinkCompleted`, the order depends on whether a goal is done, so completing a goal could
  // move it. `toggleAchieved` below deals with that.
  const view = useRowView({
    rows,
    query: GOAL_QUERY,
    vocabulary: settings.tags,
    ranked: settings.sinkCompleted,
  })
  // Gets the visible goals as well as the rows. If `folded.all` is null, there is no button to
  // fold or unfold everything.
  const folded = useFoldedGoals(rows, view.visible)

  const gestures = useRowGestures({
    rows,
    view,
    createRow: (fields) => emptyGoal({ ...settings.defaults, ...fields }),
    copyRow: duplicateOf,
    confirmDelete: settings.confirmDelete,
    describeRemoval,
    bare,
  })

  // The id of a step that was just added and still needs a name, for the detail panel to read. As
  // a ref, it can be set without rendering the page again.
  const newStepRef = useRef<string>(null)
  // Opens the panel for a new step that cannot be named where it was added. The id must be set
  // first, so that it is in place when the panel renders.
  const nameInDetails = (goal: Goal, { id }: GoalStep) => {
    newStepRef.current = id
    gestures.openDetails(goal)
  }

  // Completes a goal or reopens it. A caller can pass its own change, but the description of the
  // action still comes from the goal as it was before: a goal that is done gives "reopen goal".
  // Such a change must therefore really switch the goal between done and not done.
  const toggleAchieved = (goal: Goal, change: Patch<Goal> = toggledDone(goal)) => {
    // Holds the goals in the order that is on screen. Otherwise, a completed goal could sink away
    // from under the pointer, and a second double click to undo it would hit another goal.
    // `keepOrder` in the patch belongs to this, so change the two together.
    rows.freeze(view.visible, goal.id)
    rows.patch(goal.id, change, isDone(goal) ? 'reopen goal' : 'achieve goal', { keepOrder: true })
  }

  // A function, because the view that shows the toolbar supplies the width. The diagram adds its
  // fold button, which can also be `false`; React renders nothing for that.
  const toolbar = (width: number, foldButton?: ReactNode) => (
    <GoalToolbar {...view.toolbar} {...gestures.toolbar} width={width} viewActions={foldButton} />
  )

  // In the diagram, selecting a goal on a phone opens its details directly. The panel has a key
  // for each goal, so going from one goal to another mounts a new panel, and unfinished input in
  // the first cannot end up in the second.
  return (
    <>
      <RowsPageFrame rows={rows} space={space} bare={bare}>
        {!bare && rows.all.length > 0 && (
          <ViewSwitch
            label="Goals view"
            views={VIEWS}
            value={settings.view}
            onChange={(next) => {
              // Otherwise, the editor for the name of a new goal would open again.
              rows.editCell(null, 'picked')
              updateSettings({ view: next })
            }}
            className="mb-3.5"
          />
        )}
        <RowsBody
          rows={rows}
          skeleton={<GoalsSkeleton />}
          empty={
            <FirstRows
              icon={GoalsIcon}
              title="No goals yet"
              description="A goal is somewhere you are trying to get to. Break it into steps and the diagram will show you how far along you are."
              locked={locked}
              addLabel="New goal"
              onAdd={gestures.toolbar.onAdd}
              onFill={rows.fill}
            />
          }
        >
          {bare || settings.view === 'table' ? (
            <RowsTable
              rows={rows}
              view={view}
              gestures={gestures}
              columns={GOAL_COLUMNS}
              context={{ settings, today, onToggleAchieved: toggleAchieved }}
              menu={goalMenu}
              lines={stepLines}
              onLineAdded={nameInDetails}
              settings={settings}
              onSettings={updateSettings}
              vocabulary={{ items: settings.tags, noun: 'categories', section: 'categories' }}
              striped
              bare={bare}
              toolbar={toolbar}
            />
          ) : (
            <GoalDiagram
              goals={view.visible}
              ids={ids}
              highlightBehind={settings.highlightBehind}
              locked={locked}
              selectedId={rows.selectedId}
              foldedIds={folded.ids}
              reveal={rows.reveal}
              onAdd={() => gestures.add('both')}
              toolbar={(width) =>
                toolbar(
                  width,
                  folded.all !== null && (
                    <IconButton
                      label={folded.all ? 'Expand all' : 'Collapse all'}
                      title={
                        folded.all
                          ? 'Show every goal’s steps'
                          : 'Hide every goal’s steps — leaves the titles and the percentages'
                      }
                      onClick={folded.toggleAll}
                    >
                      {folded.all ? <ChevronsUpDown /> : <ChevronsDownUp />}
                    </IconButton>
                  ),
                )
              }
              empty={
                <NothingMatches
                  description="No goal matches the current search and filters."
                  onClear={view.showAll}
                />
              }
              actions={{
                onFold: folded.toggle,
                onSelect: phone ? gestures.openDetails : ({ id }) => rows.select(id),
                onOpenDetails: gestures.openDetails,
                onNameInDetails: nameInDetails,
                onToggleAchieved: toggleAchieved,
                onPatch: rows.patch,
                // The diagram passes only an id, so the goal is looked up when the menu is built
                // and its state is current. If it no longer exists, the menu is empty.
                menuOf({ id }, onAddLine) {
                  const goal = rows.find(id)
                  if (!goal) return []
                  // The table gets `goalMenu` and `stepLines` as props, while the diagram's menu
                  // is put together here. Using the same two keeps both menus alike. `onAddLine`
                  // comes from the diagram, which decides what happens after a step is added.
                  const { open, addLine, duplicate, move, remove } = sharedItems(goal, {
                    rows,
                    gestures,
                    lines: stepLines,
                    onAddLine,
                  })
                  // Duplicating gets a separator before it. The item is copied for that, so the
                  // shared one stays as it was.
                  return goalMenu(
                    goal,
                    { locked, onToggleAchieved: toggleAchieved },
                    { open, addLine, duplicate: { ...duplicate, separatorBefore: true }, move, remove },
                  )
                },
              }}
            />
          )}
        </RowsBody>
      </RowsPageFrame>

      {rows.panelRow && (
        <GoalDetailPanel
          key={ids.key(rows.panelRow.id)}
          goal={rows.panelRow}
          pageId={page.id}
          settings={settings}
          locked={locked}
          newStepRef={newStepRef}
          onPatch={rows.patch}
          onDelete={gestures.remove}
          onClose={rows.closePanel}
        />
      )}
    </>
  )
}
