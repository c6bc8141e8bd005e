import { randomId } from '@/lib/ids'
import type { PropertyValues, RowLink } from '@/workspace/records/types'

export type GoalStatus = 'todo' | 'in_progress' | 'done'
export type DiagramStyle = 'none' | 'roadmap' | 'tree'

export interface GoalStep {
  id: string
  title: string
  done: boolean
  /** The share of the goal set by hand, 0 to 1; null is an even share of what the others leave. */
  weight: number | null
}

export interface Goal {
  id: string
  title: string
  notes: string
  /** The note that the goal came out of. */
  noteLink: RowLink | null
  status: GoalStatus
  tags: string[]
  color: string | null
  diagram: DiagramStyle
  targetDate: string | null
  /** Set by hand, 0 to 1; null is worked out from the steps. */
  progress: number | null
  steps: GoalStep[]
  /** Ids of the tasks that name this goal; the server's to say. */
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

/** Styles that this version does not know are drawn as a road map. */
export function diagramStyle(goal: Pick<Goal, 'diagram'>): DiagramStyle {
  return goal.diagram === 'none' || goal.diagram === 'tree' ? goal.diagram : 'roadmap'
}
