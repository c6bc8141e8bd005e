import { queryClient } from '@/lib/queryClient'
import { listOf, numberOr } from '@/lib/readers'
import { createRecords } from '@/workspace/records/records'
import { field, idOrNull, picked, text, wireForm, words } from '@/workspace/records/wire/wireForm'
import type { CalendarEvent } from './model'
import { matchingCalendar, readCalendarSettings } from './settings'

const form = wireForm<CalendarEvent>({
  calendarId: picked('calendar_id', null),
  title: text('title'),
  location: text('location'),
  notes: words('notes'),
  allDay: field('all_day', false),
  start: picked('start_at', ''),
  end: picked('end_at', ''),
  reminders: field('reminders', [], listOf(numberOr(undefined))),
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
    calendarId: matchingCalendar(
      calendarId,
      readCalendarSettings(fromPageId),
      readCalendarSettings(toPageId),
    ),
  }),
  onConfirmed(change) {
    // The server has updated the tasks and notes that are linked to these events, so they must be read again.
    if (['remove', 'list'].includes(change.kind) || (change.kind === 'edit' && 'taskId' in change.after))
      for (const type of ['tasks', 'notes'])
        void queryClient.invalidateQueries({ queryKey: [type] }, { cancelRefetch: false })
    return undefined
  },
  // A task has only one event, so a copied event is not linked to it. A goal can have many.
  copied: (event) => (event.taskId ? { ...event, taskId: null, linkPageId: null } : event),
})
