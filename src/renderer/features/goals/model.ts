import { anyOf, oneOf, rowQuery, vocabulary } from '@/components/table/toolbar/rowQuery'
import { ascending, byName, missingLast } from '@/components/table/toolbar/sorting'
import type { VocabularyItem } from '@/components/ui/Pill'
import { daysUntil, isPastDay, type DayLike } from '@/lib/dates'
import { randomId } from '@/lib/randomId'
import { clamp01, clampPercent } from '@/lib/percent'
import { STATUSES, statusMeta, type Status } from '@/lib/statuses'
import type { PropertyValues, RowLink } from '@/workspace/records/types'

export type DiagramStyle = 'none' | 'roadmap' | 'tree'

export interface GoalStep {
  id: string
  title: string
  done: boolean
  /** The share of the goal from 0 to 1, if it was set by hand. Steps with null divide the rest evenly. */
  weight: number | null
}

export interface Goal {
  id: string
  title: string
  notes: string
  noteLink: RowLink | null
  status: Status
  tags: string[]
  color: string | null
  diagram: DiagramStyle
  targetDate: string | null
  /** From 0 to 1 if it was set by hand. Null if it is computed from the steps. */
  progress: number | null
  steps: GoalStep[]
  /** The ids of the tasks that count towards this goal. Set by the server. */
  taskIds: string[]
  createdAt: string
  completedAt: string | null
  properties: PropertyValues
  isSample?: boolean | undefined
}

export function emptyStep(title = ''): GoalStep {
  return { id: randomId('st-', 6), title, done: false, weight: null }
}

export function emptyGoal(overrides: Partial<Goal> = {}): Goal {
  return {
    id: randomId('tmp-'),
    title: '',
    notes: '',
    noteLink: null,
    status: 'todo',
    tags: [],
    color: null,
    diagram: 'roadmap',
    targetDate: null,
    progress: null,
    steps: [],
    taskIds: [],
    createdAt: new Date().toISOString(),
    completedAt: null,
    properties: {},
    ...overrides,
  }
}

/**
 * Returns a new goal with the same content. Its steps get ids of their own, so that ticking one does not affect the
 * other goal.
 */
export function duplicateOf(goal: Goal): Goal {
  const { id, createdAt, completedAt, isSample } = emptyGoal()
  const title = goal.title && `${goal.title} (copy)`
  const steps = goal.steps.map((step) => ({ ...step, id: emptyStep().id }))
  return { ...goal, id, createdAt, completedAt, isSample, taskIds: [], title, steps }
}

export const titleOf = ({ title }: Pick<Goal, 'title'>) => title.trim() || 'Untitled goal'
export const stepTitle = ({ title }: Pick<GoalStep, 'title'>) => title.trim() || 'Untitled step'

export const isDone = ({ status }: Pick<Goal, 'status'>) => status === 'done'

/** Returns the patch that ticks or unticks a goal. The steps stay as they are. */
export const toggledDone = (goal: Pick<Goal, 'status'>): Pick<Goal, 'status'> => ({
  status: isDone(goal) ? 'in_progress' : 'done',
})

/** How a goal shows its steps. `hint` tells the user what the style is good for. */
export const DIAGRAM_STYLES: readonly (VocabularyItem & { id: DiagramStyle; hint: string })[] = [
  { id: 'none', label: 'None', color: 'grey', hint: 'Just the goal on one line.' },
  {
    id: 'roadmap',
    label: 'Road map',
    color: 'sky',
    hint: 'The steps end to end, in the order you do them. How far along, and what is next.',
  },
  {
    id: 'tree',
    label: 'Tree',
    color: 'green',
    hint: 'The steps branching off the goal. What this goal is made of — the question you ask while you are still planning.',
  },
]

/** Returns a road map for a style that this version does not know. */
export const diagramStyle = (id: string | null | undefined): DiagramStyle =>
  DIAGRAM_STYLES.find((style) => style.id === id)?.id ?? 'roadmap'

// Steps and progress

/** Returns the share of each step in the goal. Steps without a share set by hand divide the rest evenly. */
export function stepWeights(steps: readonly GoalStep[]): number[] {
  const set = steps.map(({ weight }) => (typeof weight === 'number' ? clamp01(weight) : null))
  const assigned = set.reduce<number>((sum, weight) => sum + (weight ?? 0), 0)
  const even = Math.max(0, 1 - assigned) / set.filter((weight) => weight === null).length
  return set.map((weight) => weight ?? even)
}

export const stepsDone = (steps: readonly GoalStep[]) => steps.filter(({ done }) => done).length

/** Returns a number from 0 to 1, or null if the progress is unknown. A value that was set by hand takes precedence. */
export function progressOf(goal: Goal): number | null {
  if (goal.progress !== null) return clamp01(goal.progress)
  if (goal.steps.length === 0) return isDone(goal) ? 1 : null
  const shares = stepWeights(goal.steps)
  return clamp01(goal.steps.reduce((sum, { done }, index) => sum + (done ? (shares[index] ?? 0) : 0), 0))
}

export const progressIsAuto = ({ progress }: Pick<Goal, 'progress'>) => progress === null

/** Returns the index of the first step that is not done, or -1. */
export const nextStepIndex = (steps: readonly GoalStep[]) => steps.findIndex(({ done }) => !done)

/** Returns the patch for a typed percentage. Only an empty text returns to the computed progress. */
export function withProgress(percent: string | number | null | undefined): Pick<Goal, 'progress'> {
  const text = String(percent ?? '').trim()
  const value = text === '' ? NaN : Number(text)
  return { progress: Number.isFinite(value) ? clampPercent(value) / 100 : null }
}

/** Returns a patch that changes one step of a goal. */
export const withStep =
  ({ id }: GoalStep, fields: Partial<GoalStep>) =>
  ({ steps }: Goal): Pick<Goal, 'steps'> => ({
    steps: steps.map((step) => (step.id === id ? { ...step, ...fields } : step)),
  })

export const toggledStep = (step: GoalStep) => withStep(step, { done: !step.done })

const countWeighted = (steps: readonly GoalStep[]) => steps.filter(({ weight }) => weight !== null).length

/** Returns the text beside the progress bar. */
export function progressSummary({ progress, steps }: Goal): string {
  if (progress !== null) return 'Set by hand'
  if (steps.length === 0) return 'No steps yet'
  const byHand = countWeighted(steps)
  return byHand > 0
    ? `${stepsDone(steps)}/${steps.length} steps · ${byHand} weighted`
    : `${stepsDone(steps)} of ${steps.length} steps`
}

/** Explains where the progress comes from. */
export function progressHint({ progress, steps }: Goal): string {
  if (progress !== null) return 'Set by hand — this overrides the steps.'
  if (steps.length === 0)
    return 'Nothing to measure yet — break the goal into steps, or type a percentage in.'
  const done = `${stepsDone(steps)} of ${steps.length} steps done`
  const byHand = countWeighted(steps)
  if (byHand === 0) return `${done}, each worth the same share.`
  const which = byHand === 1 ? 'One of them is' : `${byHand} of them are`
  return `${done}. ${which} weighted by hand; the rest split what is left evenly.`
}

// A status that follows the steps

function statusFromSteps(steps: readonly GoalStep[]): Status | null {
  if (steps.length === 0) return null
  return steps.some(({ done }) => done) ? 'in_progress' : 'todo'
}

const statusFromProgress = (progress: number | null | undefined): Status | null =>
  clamp01(progress ?? 0) >= 1 ? 'done' : null

/**
 * Adds the status that follows from a patch. Ticking all steps does not complete a goal: only the user can say that it
 * is done.
 */
export function withAutoStatus(
  patch: Partial<Goal>,
  goal: Goal,
  { autoStatus }: { autoStatus?: boolean | undefined },
): Partial<Goal> {
  if (autoStatus === false || patch.status !== undefined) return patch
  if (patch.progress !== undefined) {
    const status = statusFromProgress(patch.progress)
    return status && !isDone(goal) ? { ...patch, status } : patch
  }
  if (!patch.steps || isDone(goal)) return patch
  const status = statusFromSteps(patch.steps)
  // A status that was set by hand stays until the steps lead to another one.
  return status && status !== statusFromSteps(goal.steps) ? { ...patch, status } : patch
}

/** Corrects the status after a merge, since somebody else may have ticked other steps. */
export function withStepsStatus(
  patch: Partial<Goal>,
  _now: Goal,
  _before: Partial<Goal>,
  after: Partial<Goal>,
): Partial<Goal> {
  const status = patch.steps && statusFromSteps(patch.steps)
  const isNew = status && status !== statusFromSteps(after.steps ?? [])
  return isNew && patch.status && patch.status !== 'done' ? { ...patch, status } : patch
}

/** The ticks that a goal had before it was completed with all its steps, by the ids of the goal and its steps. */
const ticksBefore = new Map<string, ReadonlyMap<string, boolean>>()

export function withFullCompletion({ id, steps }: Goal): Pick<Goal, 'steps' | 'status'> {
  ticksBefore.set(id, new Map(steps.map((step) => [step.id, step.done])))
  return { steps: steps.map((step) => ({ ...step, done: true })), status: 'done' }
}

/**
 * Forgets the ticks from an earlier full completion if a goal is now completed without its steps, so that reopening the
 * goal does not restore them.
 */
export function forgetOldTicks({ status, steps }: Partial<Goal>, goal: Goal) {
  if (status === 'done' && !steps && !isDone(goal)) ticksBefore.delete(goal.id)
}

/** Restores the ticks from before the full completion. Steps that were added or renamed since stay as they are. */
export function withoutFullCompletion(goal: Goal): Pick<Goal, 'steps' | 'status'> {
  const ticks = ticksBefore.get(goal.id)
  ticksBefore.delete(goal.id)
  const steps = goal.steps.map((step) => ({ ...step, done: ticks?.get(step.id) ?? step.done }))
  return { steps, status: statusFromSteps(steps) ?? 'todo' }
}

/** Returns a patch with all changes that follow from it. */
export function adjustGoal(...[patch, goal, settings]: Parameters<typeof withAutoStatus>): Partial<Goal> {
  const adjusted = withAutoStatus(patch, goal, settings)
  forgetOldTicks(adjusted, goal)
  return adjusted
}

/** Whether the target date has passed. */
export const isBehind = (goal: Pick<Goal, 'status' | 'targetDate'>, today: DayLike = new Date()) =>
  !isDone(goal) && isPastDay(goal.targetDate, today)

// Search, filters and sorts

export interface GoalFilters {
  target: string | null
  statuses: readonly string[]
  tags: readonly string[]
}

const within = (days: number) => (goal: Goal, today: DayLike) => {
  const ahead = daysUntil(goal.targetDate, today)
  return ahead >= 0 && ahead <= days
}

export const GOAL_QUERY = rowQuery<Goal, GoalFilters>({
  texts: ({ title, notes, steps }) => [title, notes, ...steps.map((step) => step.title)],
  valueIds: ({ tags }) => tags,
  filters: {
    target: oneOf('Target date', [
      { id: 'behind', label: 'Behind', passes: isBehind },
      { id: 'month', label: 'This month', passes: within(31) },
      { id: 'quarter', label: 'Next 3 months', passes: within(92) },
      { id: 'year', label: 'This year', passes: within(366) },
      { id: 'none', label: 'No target date', passes: ({ targetDate }) => !targetDate },
    ]),
    statuses: anyOf('Status', STATUSES, ({ status }) => [status]),
    tags: anyOf('Category', vocabulary, ({ tags }) => tags),
  },
  sorts: {
    target: { label: 'Target date', compare: missingLast((goal) => goal.targetDate) },
    status: { label: 'Status', compare: ascending((goal) => statusMeta(goal.status).rank) },
    title: { label: 'Title', compare: missingLast((goal) => goal.title, byName) },
    progress: { label: 'Progress', compare: missingLast(progressOf) },
    created: { label: 'Created', compare: ascending((goal) => goal.createdAt) },
  },
  defaultSorts: [{ field: 'target', dir: 'asc' }],
  rank: (goal) => Number(isDone(goal)),
})
