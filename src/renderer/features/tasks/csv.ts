/*
 * Turns tasks into CSV text and back. Both directions use the same list of columns, each of which
 * joins a header to a task field and to a kind that writes and reads its cells; the strings after
 * the kind are further accepted headers. The list is built for each call, since tags and times
 * depend on the settings of the page.
 */
import { DONE_MARK, readChecked } from '@/components/page/csv/cells'
import { rowsToCsv, type CsvColumn } from '@/components/page/csv/columns'
import {
  choice,
  day,
  labels,
  parsed,
  percent,
  fixedStamp,
  stamp,
  status,
  text,
  yesNo,
} from '@/components/page/csv/kinds'
import { items } from '@/components/page/csv/items'
import { momentReader } from '@/components/page/csv/moments'
import { rowsFromCsv } from '@/components/page/csv/rowsFromCsv'
import { parseEffort } from './effort'
import { emptySubtask, emptyTask, PRIORITIES, type Subtask, type Task } from './model'
import type { TaskSettings } from './settings'

type CsvSettings = Pick<TaskSettings, 'tags' | 'hoursPerDay'>

const subtasks = items<Subtask>({
  what: 'subtask',
  write: ({ title, done }) => `${title || 'Untitled'}${done ? ` ${DONE_MARK}` : ''}`,
  // The text of the cell supplies the title and the done state, and the empty subtask supplies the
  // rest, such as the id. "Buy paint [completed]" gives the title "Buy paint" with `done` set.
  reader: () => (part) => ({ ...emptySubtask(''), ...readChecked(part) }),
  name: ({ title }) => title,
  own: ['id'],
})

const reminders = items<string>({
  what: 'reminder',
  write: (moment) => moment.replace('T', ' '),
  reader(parts) {
    const read = momentReader(parts)
    // A moment without a "T" has a day but no time. It can't serve as a reminder, so it is dropped
    // like unreadable text.
    return (part) => {
      const moment = read(part)
      return moment?.includes('T') ? moment : null
    }
  },
})

/**
 * Logged time of 0 is written as an empty cell, and an empty cell is read as 0 again. An empty
 * effort is null instead, meaning that there is no estimate.
 */
const columnsOf = ({ tags, hoursPerDay }: CsvSettings): readonly CsvColumn<Task>[] => {
  // Some programs write whole numbers as "90.0".
  const readTime = (cell: string) => parseEffort(cell.replace(/\.0+$/, ''), hoursPerDay)
  return [
    ['Title', 'title', text, 'task', 'name'],
    ['Status', 'status', status],
    ['Priority', 'priority', choice('priority', PRIORITIES, 'medium')],
    ['Due date', 'dueDate', day, 'due', 'date'],
    ['Tags', 'tags', labels(tags), 'tag', 'labels'],
    ['Effort (min)', 'effortMinutes', parsed('time', readTime, null), 'effort min', 'estimate'],
    [
      'Logged (min)',
      'actualMinutes',
      parsed('time', readTime, 0, (minutes) => minutes || null),
      'logged min',
      'actual',
    ],
    ['Progress', 'progress', percent],
    ['Needs focus', 'needsFocus', yesNo, 'focus'],
    ['Subtasks', 'subtasks', subtasks, 'sub tasks', 'steps'],
    ['Reminders', 'reminders', reminders, 'reminder'],
    ['Note', ({ noteLink }) => noteLink?.label],
    ['Notes', 'notes', text, 'note body', 'description'],
    ['Created', 'createdAt', fixedStamp, 'created at'],
    ['Completed', 'completedAt', stamp, 'completed at', 'done at'],
  ]
}

export const tasksToCsv = (tasks: readonly Task[], settings: CsvSettings) =>
  rowsToCsv(columnsOf(settings), tasks)

export function tasksFromCsv(file: string, settings: CsvSettings) {
  // Taken once, so all rows without their own times get the same one.
  const now = new Date().toISOString()
  return rowsFromCsv<Task>(file, {
    columns: columnsOf(settings),
    needsOneOf: ['Title'],
    aim: 'import as a task',
    // `completedAt` comes after the spread because the status decides: a finished task without a
    // time gets `now`, and an open one loses any time the file gave it.
    createRow: (fields) =>
      emptyTask({
        createdAt: now,
        ...fields,
        completedAt: fields.status === 'done' ? (fields.completedAt ?? now) : null,
      }),
    identityOf: ({ createdAt }) => [createdAt],
  })
}
