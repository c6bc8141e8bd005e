import { queryClient } from '@/lib/queryClient'
import { createRecords } from '@/workspace/records/records'
import { field, idOrNull, picked, text, wireForm, words } from '@/workspace/records/wire/wireForm'
import type { CalendarEvent } from './model'
import { calendarThere, readCalendarSettings } from './settings'

const form = wireForm<CalendarEvent>({
  calendarId: picked('calendar_id', null),
  title: text('title'),
  location: text('location'),
  notes: words('notes'),
  allDay: field('all_day', false),
  start: picked('start_at', ''),
  end: picked('end_at', ''),
  reminders: field('reminders', [], (minutes) => (Array.isArray(minutes) ? minutes.map(Number) : [])),
  taskId: idOrNull('task_id'),
  goalId: idOrNull('goal_id'),
  linkPageId: idOrNull('link_page_id', 'page'),
})

export const events = createRecords<CalendarEvent>({
  ...form,
  name: 'calendar',
  linksTo: ['tasks', 'goals'],
  key: 'calendar',
  path: '/api/events/',
  bulkKey: 'events',
  noun: 'event',
  remapIds: ({ calendarId }, fromPageId, toPageId) => ({
    calendarId: calendarThere(calendarId, readCalendarSettings(fromPageId), readCalendarSettings(toPageId)),
  }),
  onConfirmed(change) {
    // The server has cut the links of tasks and notes whose event went, or names them no longer, or tied them again
    // after an undo.
    if (['remove', 'list'].includes(change.kind) || (change.kind === 'edit' && 'taskId' in change.after))
      for (const type of ['tasks', 'notes'])
        void queryClient.invalidateQueries({ queryKey: [type] }, { cancelRefetch: false })
    return undefined
  },
  // The task belongs to the original's day; a goal may have many events.
  copied: (event) => (event.taskId ? { ...event, taskId: null, linkPageId: null } : event),
})
