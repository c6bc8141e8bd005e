/*
 * Describes habit rows by path, samples and writable fields alone. The default schedule is daily,
 * yet it also carries days 1 to 5 and three times per week.
 */
import { sampleHabits } from '../../../../samples/habits.ts'
import { flag, longText, number, record, text, textOrNull, texts } from '../fields.ts'
import type { RowType } from '../type.ts'

export const habits: RowType = {
  name: 'habits',
  path: '/api/habits/',
  list: 'habits',
  samples: sampleHabits,
  fields: {
    title: text(),
    notes: longText(),
    icon: textOrNull(),
    color: textOrNull(),
    tags: texts(),
    schedule: record({ kind: 'daily', days: [1, 2, 3, 4, 5], timesPerWeek: 3 }),
    target: number(1),
    unit: text(),
    log: record(),
    archived: flag(),
    properties: record(),
  },
}
