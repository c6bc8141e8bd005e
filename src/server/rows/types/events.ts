import { sampleEvents } from '../../../../samples/events.ts'
import { flag, longText, numbers, text, textOrNull } from '../fields.ts'
import type { RowStore, StoredRow } from '../store.ts'
import type { Row, RowType } from '../type.ts'
import { notes } from './notes.ts'
import { tasks } from './tasks.ts'

/**
 * Links a task or a note to an event, or to none. Without a link, the row can still be found by its event, so that undo
 * can restore the link.
 */
function link(type: RowType, row: StoredRow, rows: RowStore, event?: StoredRow) {
  const link = { calendar_page_id: event?.page_id ?? null, calendar_event_id: event?.id ?? null }
  rows.save(type, row, { ...row.row, ...link }, { keepLinks: true })
}

/**
 * A task links to an event only as long as the event names the task. When undo restores the event or that name, the
 * link is restored, too.
 */
function updateLinks(event: StoredRow, after: Row, rows: RowStore) {
  const { task_id } = after
  const { deleted_at, account_id, id } = event
  if (deleted_at !== null)
    for (const note of rows.byEvent(notes, account_id, id)) link(notes, note, rows, event)
  if (deleted_at === null && event.row.task_id === task_id) return
  const linkedTask = rows.findMovedHead(tasks, account_id, task_id)
  if (linkedTask && linkedTask.id !== task_id)
    rows.save(events, event, { ...after, task_id: linkedTask.id, link_page_id: linkedTask.page_id })
  for (const task of rows.byEvent(tasks, account_id, id)) {
    if (task.id === linkedTask?.id) link(tasks, task, rows, event)
    // A task that moves to another page exists twice for a moment. Its old row keeps the link.
    else if (task.row.created_at !== linkedTask?.created_at) link(tasks, task, rows)
  }
}

export const events: RowType = {
  name: 'calendar',
  path: '/api/events/',
  list: 'events',
  samples: sampleEvents,
  fields: {
    calendar_id: textOrNull(),
    title: text(),
    location: text(),
    notes: longText(),
    all_day: flag(),
    start_at: text(),
    end_at: text(),
    reminders: numbers(),
    task_id: textOrNull(),
    goal_id: textOrNull(),
    link_page_id: textOrNull(),
  },
  afterDelete({ account_id, id }, rows) {
    for (const type of [tasks, notes])
      for (const row of rows.byEvent(type, account_id, id)) link(type, row, rows)
  },
  afterSave: updateLinks,
  copied: ({ task_id }) => (task_id ? { task_id: null, link_page_id: null } : {}),
}
