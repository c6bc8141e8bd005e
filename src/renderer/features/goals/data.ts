import { createRecords } from '@/workspace/records/records'
import { completion } from '@/workspace/records/rows'
import { asId, or, orMap, orNull, orWords, wireForm } from '@/workspace/records/wire/wireForm'
import { withStepsStatus, type Goal } from './model'

const form = wireForm<Goal>(
  (set) => {
    set('title', 'title')
    set('notes', 'notes', orWords)
    set('status', 'status')
    set('tags', 'tags')
    set('target_date', 'targetDate')
    set('color', 'color', orNull)
    set('diagram', 'diagram', (style) => style ?? 'roadmap')
    set('progress_fraction', 'progress')
    set('steps', 'steps')
    set('note_link', 'noteLink', orNull)
    set('properties', 'properties', orMap)
  },
  (wire) => ({
    id: asId(wire.id),
    title: wire.title as string,
    notes: or(wire.notes, ''),
    noteLink: or(wire.note_link, null),
    status: wire.status as Goal['status'],
    tags: or(wire.tags, []),
    color: or(wire.color, null),
    diagram: or(wire.diagram, 'roadmap'),
    targetDate: or(wire.target_date, null),
    progress: or(wire.progress_fraction, null),
    steps: or(wire.steps, []),
    taskIds: or<unknown[]>(wire.task_ids, []).map(asId),
    createdAt: wire.created_at as string,
    completedAt: or(wire.completed_at, null),
    properties: or(wire.properties, {}),
    isSample: or(wire.is_sample, false),
  }),
)

export const goals = createRecords<Goal>({
  ...form,
  name: 'goals',
  linksTo: ['notes'],
  key: 'goals',
  path: '/api/goals/',
  bulkKey: 'goals',
  noun: 'goal',
  brought: (goal) => ({ completed_at: goal.completedAt }),
  stamp: completion,
  joins: withStepsStatus,
})
