/*
 * Describes how habits are read from and written to the server, and creates the record store that
 * the habits page works with. Each field of the form has its own reader, with a fallback where one
 * is given.
 */
import { listOf, numberOr, record, textOr, type Reader } from '@/lib/readers'
import { byNames } from '@/workspace/records/byNames'
import { createRecords } from '@/workspace/records/records'
import { field, map, ownProperties, picked, text, wireForm, words } from '@/workspace/records/wire/wireForm'
import { DAILY, type Habit, type HabitSchedule } from './model'
import { readHabitSettings } from './settings'

const readDays = listOf(numberOr(undefined))
const readSchedule = record<HabitSchedule>({
  kind: textOr(DAILY.kind) as Reader<HabitSchedule['kind']>,
  // Only a value that is not an array falls back to the default days; an empty array is still read
  // as a list.
  days: (days) => (Array.isArray(days) ? readDays(days) : DAILY.days),
  timesPerWeek: numberOr(DAILY.timesPerWeek),
})

const form = wireForm<Habit>({
  title: text('title'),
  notes: words('notes'),
  icon: picked('icon', null),
  color: picked('color', null),
  tags: picked('tags', []),
  schedule: field('schedule', DAILY, readSchedule),
  target: field('target', 1),
  unit: text('unit'),
  log: map('log'),
  archived: field('archived', false),
  properties: ownProperties,
})

/**
 * The form is spread first, so the entries below it would win over any of the same name.
 */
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
