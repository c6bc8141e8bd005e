import { flag, longText, numbers, text, textOrNull } from '../fields.ts'
import type { RowType } from '../type.ts'
import { tasks } from './tasks.ts'

export const events: RowType = {
  name: 'calendar',
  path: '/api/events/',
  list: 'events',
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
  removed: (event, rows) => {
    for (const task of rows.byEvent(tasks, event.account_id, event.id)) {
      rows.save(tasks, task, { ...task.row, calendar_page_id: null, calendar_event_id: null })
    }
  },
  copied: ({ task_id }) => (task_id ? { task_id: null, link_page_id: null } : {}),
}
