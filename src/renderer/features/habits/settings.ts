import {
  mergeTableSettings,
  DEFAULT_TABLE_SETTINGS,
  type TableSettings,
} from '@/components/table/columns/tableSettings'
import type { VocabularyItem } from '@/components/ui/Pill'
import { asRecord } from '@/lib/asRecord'
import { pageSettingsKey, readStoredSettings, usePageSettingsStore } from '@/lib/settings/pageSettings'
import { DAILY, type Habit } from './model'

/** The periods that the tracker can show: a number of days up to today, or the calendar week. */
export const HISTORY_RANGES = [
  { id: 7, label: 'Week', hint: 'The last seven days' },
  { id: 'cweek', label: 'Calendar week', hint: 'Monday to Sunday, not a week back from today' },
  { id: 14, label: 'Fortnight', hint: 'The last two weeks' },
  { id: 30, label: 'Month', hint: 'The last thirty days' },
] as const
export type HistoryRange = (typeof HISTORY_RANGES)[number]['id']

export type HabitsView = 'tracker' | 'table' | 'stats'

export interface HabitsSettings extends TableSettings {
  /** The page's categories. Habits contain their ids. */
  tags: VocabularyItem[]
  defaults: Pick<Habit, 'schedule' | 'target' | 'tags'>
  /** The default period of the tracker. Each tab can choose another one. */
  historyDays: HistoryRange
  /** The width of the tracker's name column in px; null for the default. */
  trackerNameWidth: number | null
  /** The default view. Each tab can choose another one. */
  view: HabitsView
  showArchived: boolean
  confirmDelete: boolean
}

const SEED_TAGS: readonly VocabularyItem[] = [
  { id: 'health', label: 'Health', color: 'green' },
  { id: 'mind', label: 'Mind', color: 'violet' },
  { id: 'learning', label: 'Learning', color: 'sky' },
  { id: 'home', label: 'Home', color: 'orange' },
  { id: 'people', label: 'People', color: 'pink' },
  { id: 'work', label: 'Work', color: 'blue' },
]

const DEFAULT_SETTINGS: HabitsSettings = {
  tags: [...SEED_TAGS],
  ...DEFAULT_TABLE_SETTINGS,
  defaults: { schedule: DAILY, target: 1, tags: [] },
  historyDays: 7,
  trackerNameWidth: null,
  view: 'tracker',
  showArchived: false,
  confirmDelete: true,
}

const SETTINGS_KEY = (pageId: string) => pageSettingsKey('habits', pageId)

function load(stored: unknown): HabitsSettings {
  const settings = mergeTableSettings(DEFAULT_SETTINGS, stored)
  // The id of a period is a number or a text.
  const range = HISTORY_RANGES.find(({ id }) => id === asRecord(stored)['historyDays'])
  return { ...settings, historyDays: range?.id ?? DEFAULT_SETTINGS.historyDays }
}

export const useHabitSettings = (pageId: string) => usePageSettingsStore(SETTINGS_KEY(pageId), load)

export const readHabitSettings = (pageId: string) => readStoredSettings(SETTINGS_KEY(pageId), load)
