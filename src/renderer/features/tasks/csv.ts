import {
  DONE_MARK,
  formatBool,
  joinList,
  labelOf,
  matchOption,
  optionReader,
  parseBool,
  parseCsvObjects,
  parseNumber,
  parsePercent,
  splitList,
  toCsv,
  type CsvValue,
} from '@/components/page/csv'
import { asPercent } from '@/lib/percent'
import { STATUSES } from '@/lib/statuses'
import { emptySubtask, emptyTask, PRIORITIES, type Subtask, type Task } from './model'
import type { TaskSettings } from './settings'

type Vocabulary = Pick<TaskSettings, 'tags'>

/** What each column of a tasks file holds. */
const TASK_COLUMNS: readonly (readonly [
  header: string,
  write: (task: Task, page: Vocabulary) => CsvValue,
])[] = [
  ['Title', (task) => task.title],
  ['Status', (task) => labelOf(task.status, STATUSES)],
  ['Priority', (task) => labelOf(task.priority, PRIORITIES)],
  ['Due date', (task) => task.dueDate],
  ['Tags', (task, { tags }) => joinList(task.tags.map((id) => labelOf(id, tags)))],
  ['Effort (min)', (task) => task.effortMinutes],
  ['Logged (min)', (task) => task.actualMinutes || null],
  ['Progress', (task) => (task.progress === null ? null : `${asPercent(task.progress)}%`)],
  ['Needs focus', (task) => formatBool(task.needsFocus)],
  ['Subtasks', (task) => joinList(task.subtasks.map(writeSubtask))],
  ['Reminders', (task) => joinList(task.reminders.map((moment) => moment.replace('T', ' ')))],
  ['Note', (task) => task.noteLink?.label],
  ['Notes', (task) => task.notes],
  ['Created', (task) => task.createdAt],
  ['Completed', (task) => task.completedAt],
]

const writeSubtask = ({ title, done }: Subtask) => `${title || 'Untitled'}${done ? ` ${DONE_MARK}` : ''}`

const readSubtask = (text: string): Subtask => ({
  ...emptySubtask(text.replace(/\s*\[completed\]/i, '').trim()),
  done: text.toLowerCase().includes(DONE_MARK),
})

const readReminders = (cell: string) =>
  splitList(cell)
    .map((text) => text.replace(' ', 'T'))
    .filter((text) => /^\d{4}-\d\d-\d\dT\d\d:\d\d/.test(text))

export function tasksToCsv(tasks: readonly Task[], page: Vocabulary): string {
  return toCsv(
    TASK_COLUMNS.map(([header]) => header),
    tasks.map((task) => TASK_COLUMNS.map(([, write]) => write(task, page))),
  )
}

/** Throws with a message for the user when the file holds no tasks. */
export function tasksFromCsv(text: string, page: Vocabulary): Task[] {
  const { rows, has, lookup } = parseCsvObjects(text)
  if (rows.length === 0) throw new Error('That file has no rows in it.')
  if (!has('title', 'task', 'name'))
    throw new Error('That file has no Title column, so there is nothing to import as a task.')

  const now = new Date().toISOString()
  const readTags = optionReader(page.tags)
  return rows.map((row) => {
    const read = (...names: string[]) => lookup(row, ...names)
    const status = matchOption(read('status'), STATUSES, 'todo') as Task['status']
    return emptyTask({
      title: read('title', 'task', 'name'),
      status,
      priority: matchOption(read('priority'), PRIORITIES, 'medium') as Task['priority'],
      dueDate: read('due date', 'due', 'date') || null,
      tags: readTags(read('tags', 'tag', 'labels')),
      effortMinutes: parseNumber(read('effort', 'effort min', 'estimate')),
      actualMinutes: parseNumber(read('logged', 'logged min', 'actual')) ?? 0,
      progress: parsePercent(read('progress')),
      needsFocus: parseBool(read('needs focus', 'focus')),
      subtasks: splitList(read('subtasks', 'sub tasks', 'steps')).map(readSubtask),
      reminders: readReminders(read('reminders', 'reminder')),
      notes: read('notes', 'note body', 'description'),
      createdAt: read('created', 'created at') || now,
      completedAt: status === 'done' ? read('completed', 'completed at', 'done at') || now : null,
    })
  })
}
