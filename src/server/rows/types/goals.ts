/*
 * Describes goal rows. What depends on being done is left to `completion`, and the tasks of a goal
 * are looked up whenever its JSON is built.
 */
import { sampleGoals } from '../../../../samples/goals.ts'
import { completion } from '../completion.ts'
import { longText, numberOrNull, record, recordOrNull, records, text, textOrNull, texts } from '../fields.ts'
import type { RowType } from '../type.ts'

export const goals: RowType = {
  name: 'goals',
  path: '/api/goals/',
  list: 'goals',
  samples: sampleGoals,
  fields: {
    title: text(),
    notes: longText(),
    status: text('todo'),
    tags: texts(),
    target_date: textOrNull(),
    color: textOrNull(),
    diagram: text('roadmap'),
    progress_fraction: numberOrNull(),
    steps: records(),
    note_link: recordOrNull(),
    properties: record(),
  },
  // The empty `task_ids` is only a placeholder: `jsonSql` overwrites it in responses, so linking
  // or deleting a task needs no write to the goal.
  serverFields: (row, now) => ({ task_ids: [], ...completion.serverFields(row, now) }),
  imported: completion.imported,
  derive: completion.derive,
  jsonSql: `json_set(r.body, '$.task_ids', json((SELECT json_group_array(t.id) FROM page_rows t
    WHERE t.goal = r.id AND t.account_id = r.account_id AND t.deleted_at IS NULL)))`,
}
