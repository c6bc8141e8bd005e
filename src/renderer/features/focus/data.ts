import { createRecords } from '@/workspace/records/records'
import { asId, idOrNull, or, orNull, orText, orZero, wireForm } from '@/workspace/records/wire/wireForm'
import type { FocusSession } from './model'

const form = wireForm<FocusSession>(
  (set) => {
    set('title', 'title', orText)
    set('task', 'taskId', orNull)
    set('task_page', 'taskPageId', orNull)
    set('focus_minutes', 'plan', (plan) => plan?.focusMinutes)
    set('break_minutes', 'plan', (plan) => plan?.breakMinutes)
    set('cycles', 'plan', (plan) => plan?.cycles)
    // Else a stopwatch session would come back as a timer with a plan that it never had.
    set('mode', 'plan', (plan) => plan?.mode ?? 'timer')
    set('started_at', 'startedAt')
    set('ended_at', 'endedAt', orNull)
    set('paused_ms', 'pausedMs', orZero)
    set('focus_minutes_logged', 'focusMinutesLogged', orZero)
    set('break_minutes_logged', 'breakMinutesLogged', orZero)
    set('completed', 'completed', Boolean)
  },
  (wire) => ({
    id: asId(wire.id),
    title: or(wire.title, ''),
    taskId: idOrNull(wire.task),
    taskPageId: idOrNull(wire.task_page),
    plan: {
      focusMinutes: wire.focus_minutes as number,
      breakMinutes: wire.break_minutes as number,
      cycles: wire.cycles as number,
      mode: wire.mode === 'stopwatch' ? 'stopwatch' : 'timer',
    },
    breaks: [],
    pausedAt: null,
    skippedMs: 0,
    startedAt: wire.started_at as string,
    pausedMs: or(wire.paused_ms, 0),
    endedAt: or(wire.ended_at, null),
    focusMinutesLogged: or(wire.focus_minutes_logged, 0),
    breakMinutesLogged: or(wire.break_minutes_logged, 0),
    completed: Boolean(wire.completed),
    createdAt: wire.created_at as string,
    isSample: or(wire.is_sample, false),
  }),
)

export const sessions = createRecords<FocusSession>({
  ...form,
  name: 'focus',
  // Of its task a session only says that there was one.
  linksTo: [],
  key: 'focus-sessions',
  path: '/api/focus-sessions/',
  bulkKey: 'sessions',
  noun: 'session',
})
