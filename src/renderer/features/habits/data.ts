import { byNames } from '@/workspace/records/byNames'
import { createRecords } from '@/workspace/records/records'
import { field, map, ownProperties, picked, text, wireForm, words } from '@/workspace/records/wire/wireForm'
import type { Habit } from './model'
import { readHabitSettings } from './settings'

const form = wireForm<Habit>({
  title: text('title'),
  notes: words('notes'),
  icon: picked('icon', null),
  color: picked('color', null),
  tags: picked('tags', []),
  schedule: field('schedule', { kind: 'daily', days: [1, 2, 3, 4, 5], timesPerWeek: 3 }),
  target: field('target', 1),
  unit: text('unit'),
  log: map('log'),
  archived: field('archived', false),
  properties: ownProperties,
})

export const habits = createRecords<Habit>({
  ...form,
  name: 'habits',
  linksTo: [],
  key: 'habits',
  path: '/api/habits/',
  bulkKey: 'habits',
  noun: 'habit',
  remapIds: byNames(readHabitSettings, 'tags', 'tags'),
})
