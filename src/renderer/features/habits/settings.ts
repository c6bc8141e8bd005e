import { mergeTableSettings, PLAIN_TABLE, type TableSettings } from '@/components/table/columns/tableSettings'
import type { VocabularyItem } from '@/components/ui/Pill'
import { pageSettingsKey, readStoredSettings, usePageSettingsStore } from '@/lib/settings/pageSettings'
import { DAILY, type Habit } from './model'

/** What the tracker shows: that many days up to one, or the calendar week around it. */
export const HISTORY_RANGES = [
  { id: 7, label: 'Week', hint: 'The last seven days' },
  { id: 'cweek', label: 'Calendar week', hint: 'Monday to Sunday, not a week back from today' },
  { id: 14, label: 'Fortnight', hint: 'The last two weeks' },
  { id: 30, label: 'Month', hint: 'The last thirty days' },
] as const
export type HistoryRange = (typeof HISTORY_RANGES)[number]['id']

export type HabitsView = 'tracker' | 'table' | 'stats'

export interface HabitsSettings extends TableSettings {
  /** The page's categories; habits hold their ids. */
  tags: VocabularyItem[]
  defaults: Pick<Habit, 'schedule' | 'target' | 'tags'>
  /** What a tab shows until it has chosen a range of its own. */
  historyDays: HistoryRange
  /** Of the tracker's column of names, in px; null for its own. */
  trackerNameWidth: number | null
  /** What a tab opens with until it has chosen a view of its own. */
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
  ...PLAIN_TABLE,
  defaults: { schedule: DAILY, target: 1, tags: [] },
  historyDays: 7,
  trackerNameWidth: null,
  view: 'tracker',
  showArchived: false,
  confirmDelete: true,
}

const SETTINGS_KEY = (pageId: string) => pageSettingsKey('habits', pageId)

const load = (stored: unknown): HabitsSettings => mergeTableSettings(DEFAULT_SETTINGS, stored)

export const useHabitSettings = (pageId: string) => usePageSettingsStore(SETTINGS_KEY(pageId), load)

export const readHabitSettings = (pageId: string) => readStoredSettings(SETTINGS_KEY(pageId), load)
