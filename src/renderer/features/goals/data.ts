/*
 * Defines how goals are stored and synchronised. The form pairs each field of a goal with its name
 * on the wire and a fallback or reader, and createRecords combines it with the path, the names and
 * the hooks that are particular to goals.
 */
import { flagOr, numberOr, textOr } from '@/lib/readers'
import { canonicalStatus } from '@/lib/statuses'
import { byNames } from '@/workspace/records/byNames'
import { createRecords } from '@/workspace/records/records'
import { completion } from '@/workspace/records/rows'
import {
  field,
  fromServer,
  list,
  ownProperties,
  picked,
  rowLink,
  text,
  wireForm,
  words,
} from '@/workspace/records/wire/wireForm'
import { withStepsStatus, type Goal } from './model'
import { readGoalSettings } from './settings'

/**
 * Numbers and steps go through readers with fallbacks: a step without a usable weight gets null,
 * which means that its share is computed.
 */
const form = wireForm<Goal>({
  title: text('title'),
  notes: words('notes'),
  noteLink: rowLink('note_link'),
  status: field('status', 'todo', canonicalStatus),
  tags: picked('tags', []),
  color: picked('color', null),
  diagram: field('diagram', 'roadmap'),
  targetDate: picked('target_date', null),
  progress: field('progress_fraction', null, numberOr(null)),
  steps: list('steps', { title: 'text' }, { title: textOr(''), done: flagOr(false), weight: numberOr(null) }),
  taskIds: fromServer(picked('task_ids', [])),
  completedAt: fromServer(picked('completed_at', null)),
  properties: ownProperties,
})

export const goals = createRecords<Goal>({
  ...form,
  name: 'goals',
  linksTo: ['notes'],
  key: 'goals',
  path: '/api/goals/',
  bulkKey: 'goals',
  noun: 'goal',
  remapIds: byNames(readGoalSettings, 'tags', 'tags'),
  // The form takes completedAt from the server, so an import hands over its date separately.
  imported: (goal) => ({ completed_at: goal.completedAt }),
  stamp: completion,
  afterMerge: withStepsStatus,
})
