import {
  DONE_MARK,
  joinList,
  labelOf,
  matchOption,
  optionReader,
  parseCsvObjects,
  parsePercent,
  splitList,
  toCsv,
  type CsvValue,
} from '@/components/page/csv'
import { asPercent } from '@/lib/percent'
import { STATUSES, type Status } from '@/lib/statuses'
import { DIAGRAM_STYLES, emptyGoal, emptyStep, type DiagramStyle, type Goal, type GoalStep } from './model'
import type { GoalSettings } from './settings'

type PageOptions = Pick<GoalSettings, 'tags' | 'defaults'>

/** What each column of a goals file holds. */
const GOAL_COLUMNS: readonly (readonly [
  header: string,
  write: (goal: Goal, page: PageOptions) => CsvValue,
])[] = [
  ['Title', (goal) => goal.title],
  ['Status', (goal) => labelOf(goal.status, STATUSES)],
  ['Category', (goal, { tags }) => joinList(goal.tags.map((id) => labelOf(id, tags)))],
  ['Target date', (goal) => goal.targetDate],
  ['Progress', (goal) => (goal.progress === null ? null : `${asPercent(goal.progress)}%`)],
  ['Diagram', (goal) => labelOf(goal.diagram, DIAGRAM_STYLES)],
  ['Colour', (goal) => goal.color],
  ['Steps', (goal) => joinList(goal.steps.map(writeStep))],
  ['Note', (goal) => goal.noteLink?.label],
  ['Notes', (goal) => goal.notes],
  ['Created', (goal) => goal.createdAt],
  ['Completed', (goal) => goal.completedAt],
]

const writeStep = ({ title, weight, done }: GoalStep) =>
  [title || 'Untitled', weight !== null && `(${asPercent(weight)}%)`, done && DONE_MARK]
    .filter(Boolean)
    .join(' ')

function readStep(text: string): GoalStep {
  const open = text.replace(/\s*\[completed\]/i, '').trim()
  const share = /^(.*?)\s*\((\d+(?:\.\d+)?)\s*%\)$/s.exec(open)
  return {
    ...emptyStep(share?.[1]?.trim() ?? open),
    done: text.toLowerCase().includes(DONE_MARK),
    weight: share ? Math.min(1, Number(share[2]) / 100) : null,
  }
}

/** Tasks name the step that they tick: one that reads as before is the same one. */
function sameSteps(steps: readonly GoalStep[], before: readonly GoalStep[] = []): GoalStep[] {
  const left = [...before]
  return steps.map((step) => {
    const place = left.findIndex(({ title }) => title === step.title)
    const [same] = place < 0 ? [] : left.splice(place, 1)
    return same ? { ...step, id: same.id } : step
  })
}

export function goalsToCsv(goals: readonly Goal[], page: PageOptions): string {
  return toCsv(
    GOAL_COLUMNS.map(([header]) => header),
    goals.map((goal) => GOAL_COLUMNS.map(([, write]) => write(goal, page))),
  )
}

/** Throws with a message for the user when the file holds no goals. `known` are those that the page has. */
export function goalsFromCsv(text: string, page: PageOptions, known: readonly Goal[] = []): Goal[] {
  const { rows, has, lookup } = parseCsvObjects(text)
  if (rows.length === 0) throw new Error('That file has no rows in it.')
  if (!has('title', 'goal', 'name'))
    throw new Error('That file has no Title column, so there is nothing to import as a goal.')

  const now = new Date().toISOString()
  const readTags = optionReader(page.tags)
  return rows.map((row) => {
    const read = (...names: string[]) => lookup(row, ...names)
    const title = read('title', 'goal', 'name')
    const status = matchOption(read('status'), STATUSES, 'todo') as Status
    const createdAt = read('created', 'created at') || now
    const twins = known.filter((goal) => goal.createdAt === createdAt)
    const before = twins.find((goal) => goal.title === title) ?? twins[0]
    return emptyGoal({
      title,
      status,
      tags: readTags(read('category', 'categories', 'tags')),
      targetDate: read('target date', 'target', 'due date', 'date') || null,
      progress: parsePercent(read('progress')),
      diagram: matchOption(read('diagram'), DIAGRAM_STYLES, page.defaults.diagram) as DiagramStyle,
      color: read('colour', 'color') || null,
      steps: sameSteps(splitList(read('steps', 'step')).map(readStep), before?.steps),
      notes: read('notes', 'description'),
      createdAt,
      completedAt: status === 'done' ? read('completed', 'completed at') || now : null,
    })
  })
}
