import { queryClient } from '@/lib/queryClient'
import { createRecords } from '@/workspace/records/records'
import { asId, or, orList, orNull, orText, orWords, wireForm } from '@/workspace/records/wire/wireForm'
import type { CalendarEvent } from './model'

/** Links may come as null, 0 or an empty text when there is none. */
const linkId = (value: unknown) => (value ? asId(value) : null)

const form = wireForm<CalendarEvent>(
  (set) => {
    set('calendar_id', 'calendarId')
    set('title', 'title')
    set('location', 'location', orText)
    set('notes', 'notes', orWords)
    set('all_day', 'allDay', Boolean)
    set('start_at', 'start')
    set('end_at', 'end')
    set('reminders', 'reminders', orList)
    set('task_id', 'taskId', orNull)
    set('goal_id', 'goalId', orNull)
    set('link_page_id', 'linkPageId', orNull)
  },
  (wire) => ({
    id: asId(wire.id),
    calendarId: wire.calendar_id as string | null,
    title: or(wire.title, ''),
    location: or(wire.location, ''),
    notes: or(wire.notes, ''),
    allDay: Boolean(wire.all_day),
    start: wire.start_at as string,
    end: wire.end_at as string,
    reminders: Array.isArray(wire.reminders) ? wire.reminders.map(Number) : [],
    taskId: linkId(wire.task_id),
    goalId: linkId(wire.goal_id),
    linkPageId: linkId(wire.link_page_id),
    createdAt: wire.created_at as string,
    isSample: or(wire.is_sample, false),
  }),
)

export const events = createRecords<CalendarEvent>({
  ...form,
  name: 'calendar',
  linksTo: ['tasks', 'goals'],
  key: 'calendar',
  path: '/api/events/',
  bulkKey: 'events',
  noun: 'event',
  taken(change) {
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
