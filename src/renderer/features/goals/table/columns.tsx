import { CellCheckbox } from '@/components/table/cells/CellCheckbox'
import { Empty } from '@/components/table/cells/cells'
import { ChosenPills } from '@/components/table/cells/ChosenPills'
import { ProgressCell } from '@/components/table/cells/ProgressCell'
import { RowName } from '@/components/table/cells/RowName'
import type { RowColumn } from '@/components/table/columns/rowColumn'
import { Pill } from '@/components/ui/Pill'
import { cx } from '@/lib/cx'
import { asDateOnly } from '@/lib/dates'
import { asPercent, sanitisePercent } from '@/lib/percent'
import { canonicalStatus, STATUSES, statusMeta } from '@/lib/statuses'
import {
  formatTargetDate,
  isBehind,
  isDone,
  progressHint,
  progressIsAuto,
  progressOf,
  withProgress,
  type Goal,
} from '../model'
import type { GoalSettings } from '../settings'
import { StepsCell } from './StepsCell'

/** What a goal's cells and menu need beside the goal. */
export interface GoalContext {
  settings: GoalSettings
  today: string
  onToggleAchieved: (goal: Goal) => void
}

export const GOAL_COLUMNS: readonly RowColumn<Goal, GoalContext>[] = [
  {
    id: 'check',
    label: '✓',
    width: '2.75rem',
    min: 2.75,
    align: 'center',
    fixed: true,
    sort: 'status',
    cell: (goal, { locked, onToggleAchieved }) => (
      <CellCheckbox
        label={`Mark "${goal.title}" ${isDone(goal) ? 'not achieved' : 'achieved'}`}
        checked={isDone(goal)}
        locked={locked}
        onToggle={() => onToggleAchieved(goal)}
      />
    ),
  },
  {
    id: 'name',
    label: 'Name',
    width: 'minmax(14rem, 2fr)',
    min: 14,
    indent: true,
    sort: 'title',
    cell: (goal) => <RowName name={goal.title} done={isDone(goal)} />,
    edit: {
      text: {
        read: (goal) => goal.title,
        write: (text) => ({ title: text.trim() }),
        placeholder: 'Goal name',
        indent: true,
      },
    },
  },
  {
    id: 'targetDate',
    label: 'Target date',
    width: '9rem',
    min: 9,
    phone: 1,
    sort: 'target',
    cell: (goal, { settings, today }) =>
      goal.targetDate ? (
        <span
          className={cx(
            'truncate',
            settings.highlightBehind && isBehind(goal, today) && 'font-medium text-danger-text',
          )}
        >
          {formatTargetDate(goal.targetDate)}
        </span>
      ) : (
        <Empty />
      ),
    edit: {
      day: { read: (goal) => goal.targetDate ?? '', write: (day) => ({ targetDate: asDateOnly(day) }) },
    },
  },
  {
    id: 'tags',
    label: 'Category',
    width: '10rem',
    min: 10,
    phone: false,
    cell: (goal, { settings }) => <ChosenPills ids={goal.tags} items={settings.tags} />,
    edit: { choices: { read: (goal) => goal.tags, write: (tags) => ({ tags }) } },
  },
  {
    id: 'status',
    label: 'Status',
    width: '8rem',
    min: 8,
    phone: 2,
    sort: 'status',
    quiet: (goal) => goal.status !== 'in_progress',
    cell: (goal) => <Pill color={statusMeta(goal.status).color}>{statusMeta(goal.status).label}</Pill>,
    edit: {
      choice: {
        options: STATUSES,
        read: (goal) => canonicalStatus(goal.status),
        write: (id) => ({ status: canonicalStatus(id) }),
      },
    },
  },
  {
    id: 'progress',
    label: 'Progress',
    width: '10rem',
    min: 10,
    phone: false,
    sort: 'progress',
    cell: (goal) => (
      <ProgressCell progress={progressOf(goal)} firm={!progressIsAuto(goal)} hint={progressHint(goal)} />
    ),
    edit: {
      text: {
        read: (goal) => (goal.progress === null ? '' : String(asPercent(goal.progress))),
        write: withProgress,
        sanitise: sanitisePercent,
        placeholder: '0–100',
        inputMode: 'numeric',
        suffix: '%',
        align: 'tabular',
      },
    },
  },
  {
    id: 'steps',
    label: 'Steps',
    width: '5.5rem',
    min: 5.5,
    align: 'center',
    phone: 3,
    cell: (goal) => <StepsCell steps={goal.steps} />,
  },
  {
    id: 'note',
    label: 'Note',
    width: 'minmax(10rem, 1fr)',
    min: 10,
    phone: false,
    cell: ({ notes }) =>
      notes ? <span className="truncate text-muted-foreground">{notes}</span> : <Empty />,
    edit: {
      text: { read: (goal) => goal.notes, write: (text) => ({ notes: text.trim() }), placeholder: 'Note' },
    },
  },
]
