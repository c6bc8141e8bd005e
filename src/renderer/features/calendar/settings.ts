import type { VocabularyItem } from '@/components/ui/Pill'
import { asRecord } from '@/lib/asRecord'
import { PILL_COLORS } from '@/lib/colors'
import { completeSettings } from '@/lib/settings/completeSettings'
import { deletedValuesAfter, valueName } from '@/lib/settings/deletedValues'
import { pageSettingsKey, readStoredSettings, usePageSettingsStore } from '@/lib/settings/pageSettings'
import { sameLabel, slug, vocabularyId } from '@/lib/slug'
import type { CalendarEvent, CalendarView } from './model'

/** A calendar of the page. Events refer to it by its id. */
export interface CalendarEntry extends VocabularyItem {
  color: string
}

export interface CalendarSettings {
  calendars: CalendarEntry[]
  /** Deleted calendars. Events may still have their ids. */
  former: CalendarEntry[]
  /** The hidden calendars, by id. */
  hidden: Readonly<Record<string, boolean>>
  showWeekends: boolean
  density: string
  /** The working day, in minutes since midnight. */
  dayStart: number
  dayEnd: number
  /** The values of a new event. */
  defaults: { calendarId: string | null; durationMin: number; reminders: number[] }
  /** The view of a new tab. */
  defaultView: CalendarView
  confirmDelete: boolean
  showNowLine: boolean
}

export const CALENDAR_COLORS: readonly string[] = PILL_COLORS.map(({ id }) => id)

export const DENSITIES = [
  { id: 'compact', label: 'Compact', hour: 40 },
  { id: 'cozy', label: 'Cozy', hour: 56 },
  { id: 'roomy', label: 'Roomy', hour: 76 },
] as const

export const VIEWS: readonly { id: CalendarView; label: string }[] = [
  { id: 'day', label: 'Day' },
  { id: 'week', label: 'Week' },
  { id: 'month', label: 'Month' },
]

const DEFAULT_SETTINGS: CalendarSettings = {
  calendars: [
    { id: 'personal', label: 'Personal', color: 'blue' },
    { id: 'work', label: 'Work', color: 'violet' },
    { id: 'health', label: 'Health', color: 'green' },
    { id: 'social', label: 'Social', color: 'pink' },
  ],
  former: [],
  hidden: {},
  showWeekends: true,
  density: 'cozy',
  dayStart: 480,
  dayEnd: 1080,
  defaults: { calendarId: 'personal', durationMin: 60, reminders: [10] },
  defaultView: 'week',
  confirmDelete: true,
  showNowLine: true,
}

const SETTINGS_KEY = (pageId: string) => pageSettingsKey('calendar', pageId)

export function load(stored: unknown): CalendarSettings {
  const settings = completeSettings(DEFAULT_SETTINGS, stored)
  const { calendars, defaults } = settings
  const isCleared = asRecord(asRecord(stored)['defaults'])['calendarId'] === null
  return {
    ...settings,
    defaults: isCleared ? { ...defaults, calendarId: calendars[0]?.id ?? null } : defaults,
  }
}

export const useCalendarSettings = (pageId: string) => usePageSettingsStore(SETTINGS_KEY(pageId), load)

export const readCalendarSettings = (pageId: string) => readStoredSettings(SETTINGS_KEY(pageId), load)

export type UpdateSettings = ReturnType<typeof useCalendarSettings>['update']

export const hourHeight = (density: string): number => DENSITIES.find(({ id }) => id === density)?.hour ?? 56

/** Returns a calendar. For a deleted one it returns its last name and the colour grey. */
export const calendarMeta = (calendars: readonly CalendarEntry[], id: string | null): CalendarEntry =>
  calendars.find((calendar) => calendar.id === id) ?? {
    id: id ?? '',
    label: id === null ? 'No calendar' : valueName(calendars, id),
    color: 'grey',
  }

type Calendars = Pick<CalendarSettings, 'calendars' | 'former'>

const findByLabel = (label: string, calendars: readonly CalendarEntry[]) =>
  calendars.find((calendar) => sameLabel(calendar.label, label))

/**
 * The id of a new calendar. If a deleted calendar had this name, its id is used again, so that its events come back.
 */
export const calendarId = (label: string, { calendars, former }: Calendars): string =>
  findByLabel(label, former)?.id ??
  vocabularyId(
    label,
    [],
    'cal',
    [...calendars, ...former].map(({ id }) => id),
  )

/** The suggested name of a new calendar. No calendar or event has ever used it. */
export function suggestLabel(
  { calendars, former }: Calendars,
  events: readonly Pick<CalendarEvent, 'calendarId'>[],
): string {
  const labels = [...calendars, ...former].map(({ label }) => slug(label))
  const taken = new Set([...labels, ...events.map((event) => event.calendarId)])
  let number = calendars.length + 1
  while (taken.has(`calendar-${number}`)) number += 1
  return `Calendar ${number}`
}

/** Adds a calendar, unless there is one with this name. */
export function addCalendar(settings: CalendarSettings, label: string): CalendarSettings {
  const { calendars } = settings
  if (findByLabel(label, calendars)) return settings
  const color = CALENDAR_COLORS[calendars.length % CALENDAR_COLORS.length] ?? 'grey'
  return replaceCalendars(settings, [...calendars, { id: calendarId(label, settings), label, color }])
}

/**
 * The calendar of an event that moves to another page: the one with the same name there, or else the default for new
 * events.
 */
export function matchingCalendar(id: string | null, here: CalendarSettings, there: CalendarSettings) {
  const own = here.calendars.find((calendar) => calendar.id === id)
  return (own && findByLabel(own.label, there.calendars)?.id) ?? there.defaults.calendarId
}

/**
 * Replaces the list of calendars. If the one for new events was deleted, the first one takes its place. Events of a
 * deleted calendar become visible: no checkbox is left that could show them.
 */
export function replaceCalendars(settings: CalendarSettings, calendars: CalendarEntry[]): CalendarSettings {
  const { defaults, hidden, former } = settings
  const has = (id: string | null) => calendars.some((calendar) => calendar.id === id)
  return {
    ...settings,
    calendars,
    former: deletedValuesAfter(settings.calendars, calendars, former),
    hidden: Object.fromEntries(Object.entries(hidden).filter(([id]) => has(id))),
    defaults: has(defaults.calendarId) ? defaults : { ...defaults, calendarId: calendars[0]?.id ?? null },
  }
}

export const isHidden = (
  event: Pick<CalendarEvent, 'calendarId'>,
  hidden: CalendarSettings['hidden'],
): boolean => hidden[event.calendarId ?? ''] === true

export const showCalendar = (settings: CalendarSettings, id: string | null): CalendarSettings => ({
  ...settings,
  hidden: { ...settings.hidden, [id ?? '']: false },
})
