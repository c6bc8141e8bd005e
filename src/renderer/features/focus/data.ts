import { numberOr } from '@/lib/readers'
import { createRecords } from '@/workspace/records/records'
import { field, idOrNull, picked, text, wireForm } from '@/workspace/records/wire/wireForm'
import type { FocusSession } from './model'

const form = wireForm<FocusSession>({
  title: text('title'),
  taskId: idOrNull('task'),
  taskPageId: idOrNull('task_page', 'page'),
  plan: {
    read: (wire) => ({
      focusMinutes: numberOr(0)(wire.focus_minutes),
      breakMinutes: numberOr(0)(wire.break_minutes),
      cycles: numberOr(1)(wire.cycles),
      mode: wire.mode === 'stopwatch' ? 'stopwatch' : 'timer',
    }),
    sent: {
      focus_minutes: (plan) => plan.focusMinutes,
      break_minutes: (plan) => plan.breakMinutes,
      cycles: (plan) => plan.cycles,
      // Without the mode, the server would take a stopwatch session for a timer.
      mode: (plan) => plan.mode ?? 'timer',
    },
  },
  // These three are not stored: only the running session needs them.
  breaks: { read: () => [], kind: 'value' },
  pausedAt: { read: () => null, kind: 'value' },
  skippedMs: { read: () => 0 },
  startedAt: picked('started_at', ''),
  pausedMs: field('paused_ms', 0),
  endedAt: picked('ended_at', null),
  focusMinutesLogged: field('focus_minutes_logged', 0),
  breakMinutesLogged: field('break_minutes_logged', 0),
  completed: field('completed', false),
})

export const sessions = createRecords<FocusSession>({
  ...form,
  name: 'focus',
  // A stored session only shows that it had a task, so its link need not be updated when the task moves.
  linksTo: [],
  key: 'focus-sessions',
  path: '/api/focus-sessions/',
  bulkKey: 'sessions',
  noun: 'session',
})
