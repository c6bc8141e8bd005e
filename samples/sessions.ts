/*
 * Builds example focus sessions from a compact table that holds, for each one, the planned rhythm
 * and the minutes really logged. Start times are local times on a day counted back from today, and
 * are stored as UTC timestamps. The end is computed from the logged minutes, and one session is
 * linked to a task if `links` finds it.
 */
import { addDays, localTime } from '../src/shared/days.ts'
import type { Links, SampleRow } from './links.ts'

type Session = [
  id: string,
  daysAgo: number,
  start: string,
  plan: [focus: number, pause: number, cycles: number],
  logged: [focus: number, pause: number],
  title: string,
]

const SESSIONS: readonly Session[] = [
  ['f-today-1', 0, '09:05', [25, 5, 2], [35, 5], 'Essay, first draft'],
  ['f-today-2', 0, '11:20', [30, 0, 1], [30, 0], ''],
  ['f-today-3', 0, '14:40', [50, 10, 2], [18, 0], 'Slides for the review'],
  ['f-1-1', 1, '08:30', [25, 5, 4], [100, 15], 'Numbers for the review'],
  ['f-1-2', 1, '16:00', [25, 5, 1], [25, 0], ''],
  ['f-3-1', 3, '09:00', [50, 10, 4], [200, 30], 'Portfolio texts'],
  ['f-3-2', 3, '19:15', [25, 5, 2], [50, 5], 'Spanish words'],
  ['f-5-1', 5, '10:10', [25, 5, 2], [50, 5], 'Reading for the essay'],
  ['f-6-1', 6, '13:45', [45, 15, 1], [45, 0], 'Tax papers'],
]

export function sampleSessions(today: string, links: Links): SampleRow[] {
  const task = links('tasks', 't-1')
  return SESSIONS.map(([id, days, start, [focus, pause, cycles], [focused, paused], title]) => {
    const [hour = 0, minute = 0] = start.split(':').map(Number)
    // `localTime` takes minutes since midnight: "09:05" is 9 * 60 + 5 = 545.
    const started = localTime(addDays(today, -days), hour * 60 + minute).toISOString()
    // Uses the logged minutes, not the plan: 35 of focus and 5 of break from 09:05 end at 09:45.
    const ended = new Date(Date.parse(started) + (focused + paused) * 60_000).toISOString()
    // This is false or null for the other sessions or a missing task. Spreading either adds
    // nothing, so the task fields are then absent rather than null.
    const linked = id === 'f-today-1' && task
    return {
      id,
      title,
      ...(linked && { task: linked.rowId, task_page: linked.pageId }),
      focus_minutes: focus,
      break_minutes: pause,
      cycles,
      started_at: started,
      ended_at: ended,
      paused_ms: 0,
      focus_minutes_logged: focused,
      break_minutes_logged: paused,
      completed: id !== 'f-today-3',
      created_at: started,
      is_sample: true,
    }
  })
}
