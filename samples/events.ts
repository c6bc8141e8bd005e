/*
 * Builds example calendar events around the current week, so that the calendar looks lived-in on
 * whatever day it is made. Row dates are offsets from the Sunday that starts today's week, and two
 * small helpers turn the offsets into timed or all-day spans. The caller passes a `links` lookup,
 * which lets the essay event point to a task. A last pass gives the rows their creation times and
 * marks them as examples.
 */
import { addDays, weekdayOf } from '../src/shared/days.ts'
import { daysAgo, type Links, type SampleRow } from './links.ts'

export function sampleEvents(today: string, links: Links): SampleRow[] {
  // `weekdayOf` counts from Sunday as 0. On a Wednesday (3) this goes back three days, so offset 1
  // is that week's Monday and offset 4 is tomorrow. Negative offsets fall in earlier weeks.
  const sunday = addDays(today, -weekdayOf(today))
  const day = (count: number) => addDays(sunday, count)
  // `to` is needed only when an event ends on another day. The party runs from 22:00 on day 5 to
  // 01:00 on day 6; without the 6 it would end before it starts.
  const timed = (from: number, start: string, end: string, to = from) => ({
    start_at: `${day(from)}T${start}`,
    end_at: `${day(to)}T${end}`,
  })
  const allDay = (from: number, to = from) => ({ all_day: true, start_at: day(from), end_at: day(to) })
  const task = links('tasks', 't-1')

  const rows = [
    { id: 'ev-swim', calendar_id: 'health', title: 'Early swim', ...timed(1, '06:30', '07:30') },
    { id: 'ev-standup', calendar_id: 'work', title: 'Stand-up', ...timed(1, '09:30', '09:45') },
    {
      id: 'ev-birthday',
      calendar_id: 'social',
      title: 'Maya’s birthday',
      notes: 'She wanted the big box of watercolours.',
      ...allDay(1),
    },
    {
      id: 'ev-essay',
      calendar_id: 'personal',
      title: 'Time for the essay',
      notes: 'Phone in the other room.',
      task_id: task?.rowId ?? null,
      link_page_id: task?.pageId ?? null,
      ...timed(2, '14:00', '16:00'),
    },
    { id: 'ev-groceries', calendar_id: 'personal', title: 'Weekly shop', ...timed(2, '18:00', '18:45') },
    {
      id: 'ev-review',
      calendar_id: 'work',
      title: 'Quarterly review',
      location: 'Room 2, third floor',
      notes: 'Bring ten copies of the numbers.',
      reminders: [1440, 10],
      ...timed(3, '10:00', '11:30'),
    },
    { id: 'ev-gym', calendar_id: 'health', title: 'Strength training', ...timed(3, '18:30', '19:30') },
    {
      id: 'ev-dentist',
      calendar_id: 'health',
      title: 'Dentist',
      location: '12 Harbour Street',
      reminders: [60],
      ...timed(4, '14:00', '15:00'),
    },
    {
      id: 'ev-coffee',
      calendar_id: 'social',
      title: 'Coffee with Lucía',
      location: 'The place by the bridge',
      ...timed(4, '14:30', '15:30'),
    },
    { id: 'ev-1on1', calendar_id: 'work', title: 'Catch-up with Priya', ...timed(5, '11:00', '11:30') },
    {
      id: 'ev-party',
      calendar_id: 'social',
      title: 'Jonas’s housewarming',
      notes: 'Bring the spare lamp.',
      ...timed(5, '22:00', '01:00', 6),
    },
    { id: 'ev-trip', calendar_id: 'personal', title: 'Mum and Dad visiting', ...allDay(5, 10) },
    { id: 'ev-past', calendar_id: 'health', title: 'Eye test', ...timed(-4, '15:00', '15:30') },
    { id: 'ev-future', calendar_id: 'work', title: 'Plan the next quarter', ...timed(26, '11:00', '12:00') },
  ]
  // The index becomes the minute, so the rows are created seven days ago at 07:00, 07:01 and so
  // on, in list order.
  return rows.map((row, index) => ({ ...row, created_at: daysAgo(today, 7, index), is_sample: true }))
}
