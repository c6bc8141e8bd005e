import type { VocabularyItem } from '@/components/ui/Pill'
import { asRecord } from '@/lib/asRecord'
import { PILL_COLORS } from '@/lib/colors'
import { pageSettingsKey, usePageSettingsStore } from '@/lib/settings/pageSettings'
import { vocabularyId } from '@/lib/slug'
import type { CalendarEvent, CalendarView } from './model'

/** One of the page's calendars; events name it by its id. */
export interface CalendarEntry extends VocabularyItem {
  color: string
}

export interface CalendarSettings {
  calendars: CalendarEntry[]
  /** The calendars that are not shown, by id. */
  hidden: Readonly<Record<string, boolean>>
  showWeekends: boolean
  density: string
  /** The working day, in minutes since midnight. */
  dayStart: number
  dayEnd: number
  /** What a new event starts as. */
  defaults: { calendarId: string | null; durationMin: number; reminders: number[] }
  /** What a new tab shows. */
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
  const record = asRecord(stored) as Partial<CalendarSettings>
  return {
    ...DEFAULT_SETTINGS,
    ...record,
    calendars: Array.isArray(record.calendars) ? record.calendars : DEFAULT_SETTINGS.calendars,
    hidden: asRecord(record.hidden) as CalendarSettings['hidden'],
    defaults: { ...DEFAULT_SETTINGS.defaults, ...asRecord(record.defaults) },
  }
}

export const useCalendarSettings = (pageId: string) => usePageSettingsStore(SETTINGS_KEY(pageId), load)

export type UpdateSettings = ReturnType<typeof useCalendarSettings>['update']

export const hourHeight = (density: string): number => DENSITIES.find(({ id }) => id === density)?.hour ?? 56

/** Events of a calendar that was deleted are grey. */
export const calendarMeta = (calendars: readonly CalendarEntry[], id: string | null): CalendarEntry =>
  calendars.find((calendar) => calendar.id === id) ?? {
    id: id ?? '',
    label: id ?? 'No calendar',
    color: 'grey',
  }

export const calendarId = (label: string, calendars: readonly { id: string }[]) =>
  vocabularyId(label, calendars, 'cal')

/**
 * With another list of calendars. Where new events went to one that is gone, they go to the first that is left; and what
 * was filed under it shows, because nothing is left that could show it.
 */
export function withCalendars(settings: CalendarSettings, calendars: CalendarEntry[]): CalendarSettings {
  const { defaults, hidden } = settings
  const has = (id: string | null) => calendars.some((calendar) => calendar.id === id)
  return {
    ...settings,
    calendars,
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
