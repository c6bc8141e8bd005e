/*
 * Turns goals into CSV text and back. Both directions use the same column table, so a header or
 * kind changed there affects export and import alike. The steps of a goal share one cell, each
 * written as its title, its hand-set share and a done mark. An import fills in the fields that a
 * row lacks and uses the creation time to recognise goals that exist already.
 */
import { DONE_MARK, parsePercent, readChecked } from '@/components/page/csv/cells'
import { rowsToCsv, type CsvColumn } from '@/components/page/csv/columns'
import {
  choice,
  day,
  labels,
  percent,
  fixedStamp,
  stamp,
  status,
  text,
  textOrNull,
} from '@/components/page/csv/kinds'
import { items } from '@/components/page/csv/items'
import { rowsFromCsv } from '@/components/page/csv/rowsFromCsv'
import { asPercent } from '@/lib/percent'
import { DIAGRAM_STYLES, emptyGoal, emptyStep, type Goal, type GoalStep } from './model'
import type { GoalSettings } from './settings'

type CsvSettings = Pick<GoalSettings, 'tags' | 'defaults'>

/** Tasks contain the id of the step that they tick, so a step keeps its id if its title is unchanged. */
const steps = items<GoalStep>({
  what: 'step',
  // A share of 0 is still written, as (0%); only null, an even split, leaves it out.
  write: ({ title, weight, done }) =>
    [title || 'Untitled', weight !== null && `(${asPercent(weight)}%)`, done && DONE_MARK]
      .filter(Boolean)
      .join(' '),
  reader: () => (part) => {
    const { title, done } = readChecked(part)
    // Only a percentage in brackets at the very end counts: "Reach 8k (25 %)" gives the title
    // "Reach 8k" and the weight 0.25, while "5 km (flat)" stays a title. The done mark has to be
    // taken off first, since it follows the share.
    const share = /^(.*?)\s*\((\d[\d.,]*\s*%)\)$/s.exec(title)
    return { ...emptyStep(share?.[1]?.trim() ?? title), done, weight: parsePercent(share?.[2] ?? '') }
  },
  name: ({ title }) => title,
  own: ['id'],
})

/**
 * The names after the kind are other headers that an import accepts, such as Goal or Name for
 * Title.
 */
const columnsOf = ({ tags, defaults }: CsvSettings): readonly CsvColumn<Goal>[] => [
  ['Title', 'title', text, 'goal', 'name'],
  ['Status', 'status', status],
  ['Category', 'tags', labels(tags), 'categories', 'tags'],
  ['Target date', 'targetDate', day, 'target', 'due date', 'date'],
  ['Progress', 'progress', percent],
  ['Diagram', 'diagram', choice('diagram', DIAGRAM_STYLES, defaults.diagram)],
  ['Colour', 'color', textOrNull, 'color'],
  ['Steps', 'steps', steps, 'step'],
  ['Note', ({ noteLink }) => noteLink?.label],
  ['Notes', 'notes', text, 'description'],
  ['Created', 'createdAt', fixedStamp, 'created at'],
  ['Completed', 'completedAt', stamp, 'completed at'],
]

export const goalsToCsv = (goals: readonly Goal[], settings: CsvSettings) =>
  rowsToCsv(columnsOf(settings), goals)

export function goalsFromCsv(file: string, settings: CsvSettings) {
  // Taken once, so that all new goals of a file get the same time.
  const now = new Date().toISOString()
  return rowsFromCsv<Goal>(file, {
    columns: columnsOf(settings),
    needsOneOf: ['Title'],
    aim: 'import as a goal',
    // The order matters: cells override the defaults, but completedAt comes last so that it agrees
    // with the status. A done goal without a date gets the time of the import, and any other goal
    // gets null.
    createRow: (fields) =>
      emptyGoal({
        createdAt: now,
        diagram: settings.defaults.diagram,
        ...fields,
        completedAt: fields.status === 'done' ? (fields.completedAt ?? now) : null,
      }),
    identityOf: ({ createdAt }) => [createdAt],
  })
}
