/*
 * Describes task rows, which can link to a goal, a calendar event and a following task.
 * `completion` supplies the fields about being done, `finishTask` runs when a task becomes done,
 * and `undoOrRedoTick` runs after undo or redo.
 */
import { sampleTasks } from '../../../../samples/tasks.ts'
import { completion } from '../completion.ts'
import {
  flag,
  longText,
  minutes,
  numberOrNull,
  record,
  recordOrNull,
  records,
  text,
  textOrNull,
  texts,
} from '../fields.ts'
import { finishTask, undoOrRedoTick } from '../finishTask.ts'
import type { RowType } from '../type.ts'

export const tasks: RowType = {
  name: 'tasks',
  path: '/api/tasks/',
  list: 'tasks',
  samples: sampleTasks,
  fields: {
    title: text(),
    notes: longText(),
    status: text('todo'),
    priority: text('medium'),
    tags: texts(),
    due_date: textOrNull(),
    effort_minutes: numberOrNull(),
    progress_fraction: numberOrNull(),
    needs_focus: flag(),
    goal: textOrNull(),
    goal_step: text(),
    subtasks: records(),
    reminders: texts(),
    calendar_page_id: textOrNull(),
    calendar_event_id: textOrNull(),
    note_link: recordOrNull(),
    recurrence: recordOrNull(),
    blocked_by: texts(),
    properties: record(),
  },
  // The two nulls must be in the stored body, because `jsonSql` returns it as it is for a task
  // with neither goal nor next task. Otherwise it looks both up, and a deleted goal gives null
  // again.
  serverFields: (row, now) => ({
    actual_minutes: row.actual_minutes ?? 0,
    goal_page: null,
    next_task: null,
    ...completion.serverFields(row, now),
  }),
  imported: { ...completion.imported, actual_minutes: minutes() },
  derive: completion.derive,
  jsonSql: `CASE WHEN r.goal IS NULL AND r.next_id IS NULL THEN r.body ELSE json_set(r.body,
    '$.goal_page', (SELECT g.page_id FROM page_rows g
      WHERE g.id = r.goal AND g.account_id = r.account_id AND g.type = 'goals' AND g.deleted_at IS NULL),
    '$.next_task', (SELECT n.id FROM page_rows n WHERE n.id = r.next_id AND n.deleted_at IS NULL)) END`,
  links: (row) => ({
    goal: row.goal,
    event: row.calendar_event_id,
    calendar_page: row.calendar_page_id,
  }),
  // Only the step to done counts: editing a task that was done before does not finish it again.
  afterUpdate: (change) => {
    if (change.after.status === 'done' && change.before.row.status !== 'done') finishTask(tasks, change)
  },
  afterUndo: undoOrRedoTick,
  // An event names a single task, so a copy must not claim the original's event.
  copied: () => ({ calendar_page_id: null, calendar_event_id: null }),
}
