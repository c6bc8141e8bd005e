import { createRecords } from '@/workspace/records/records'
import { asId, or, orMap, orNull, orWords, wireForm } from '@/workspace/records/wire/wireForm'
import type { Habit } from './model'

const form = wireForm<Habit>(
  (set) => {
    set('title', 'title')
    set('notes', 'notes', orWords)
    set('icon', 'icon', orNull)
    set('color', 'color', orNull)
    set('tags', 'tags')
    set('schedule', 'schedule')
    set('target', 'target')
    set('unit', 'unit')
    set('log', 'log', orMap)
    set('archived', 'archived')
    set('properties', 'properties', orMap)
  },
  (wire) => ({
    id: asId(wire.id),
    title: or(wire.title, ''),
    notes: or(wire.notes, ''),
    icon: or(wire.icon, null),
    color: or(wire.color, null),
    tags: or(wire.tags, []),
    schedule: or(wire.schedule, { kind: 'daily', days: [1, 2, 3, 4, 5], timesPerWeek: 3 }),
    target: or(wire.target, 1),
    unit: or(wire.unit, ''),
    log: or(wire.log, {}),
    archived: or(wire.archived, false),
    createdAt: wire.created_at as string,
    properties: or(wire.properties, {}),
    isSample: or(wire.is_sample, false),
  }),
)

export const habits = createRecords<Habit>({
  ...form,
  name: 'habits',
  linksTo: [],
  key: 'habits',
  path: '/api/habits/',
  bulkKey: 'habits',
  noun: 'habit',
})
