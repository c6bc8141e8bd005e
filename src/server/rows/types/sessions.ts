/*
 * Describes the rows of focus pages by path, samples and writable fields alone. Times, pauses and
 * logged minutes are all written by the client; the server derives none of them here.
 */
import { sampleSessions } from '../../../../samples/sessions.ts'
import { flag, number, text, textOrNull } from '../fields.ts'
import type { RowType } from '../type.ts'

export const sessions: RowType = {
  name: 'focus',
  path: '/api/focus-sessions/',
  list: 'sessions',
  samples: sampleSessions,
  fields: {
    title: text(),
    task: textOrNull(),
    task_page: textOrNull(),
    focus_minutes: number(),
    break_minutes: number(),
    cycles: number(1),
    mode: text('timer'),
    started_at: text(),
    ended_at: textOrNull(),
    paused_ms: number(),
    focus_minutes_logged: number(),
    break_minutes_logged: number(),
    completed: flag(),
  },
}
