import { sampleEvents } from '../../../../samples/events.ts'
import { flag, longText, numbers, text, textOrNull } from '../fields.ts'
import type { RowStore, StoredRow } from '../store.ts'
import type { RowType } from '../type.ts'
import { tasks } from './tasks.ts'

/** Changes the tasks that stand on the calendar as this event, or did until it was deleted. */
function linkTasks(event: StoredRow, rows: RowStore, link: Record<string, string | null>) {
  for (const task of rows.byEvent(tasks, event.account_id, event.id)) {
    rows.save(tasks, task, { ...task.row, ...link }, { keepLinks: true })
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
  removed: (event, rows) => linkTasks(event, rows, { calendar_page_id: null, calendar_event_id: null }),
  restored: (event, rows) =>
    linkTasks(event, rows, { calendar_page_id: event.page_id, calendar_event_id: event.id }),
  copied: ({ task_id }) => (task_id ? { task_id: null, link_page_id: null } : {}),
}
