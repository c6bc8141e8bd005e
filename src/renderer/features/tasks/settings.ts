/*
 * Defines the settings of a task page, their defaults and the two ways to read them. The hook and
 * the plain function use the same key and the same `load`, so both complete stored values by the
 * same rules.
 */
import {
  mergeTableSettings,
  DEFAULT_TABLE_SETTINGS,
  type TableSettings,
} from '@/components/table/columns/tableSettings'
import type { VocabularyItem } from '@/components/ui/Pill'
import { pageSettingsKey, readStoredSettings, usePageSettingsStore } from '@/lib/settings/pageSettings'
import type { Status } from '@/lib/statuses'
import { HOURS_PER_DAY } from './effort'
import type { TaskPriority } from './model'

export interface TaskSettings extends TableSettings {
  /** The page's tags. Tasks contain their ids. */
  tags: VocabularyItem[]
  /**
   * The starting values of a new task. `tags` holds ids from the list above, not labels.
   */
  defaults: { priority: TaskPriority; status: Status; tags: string[] }
  completeSubtasksWithTask: boolean
  /** Shows done tasks after all others, whatever the sort. */
  sinkCompleted: boolean
  confirmDelete: boolean
  highlightOverdue: boolean
  /**
   * Converts between days and minutes of effort: at 8, "1d" stands for 480 minutes.
   */
  hoursPerDay: number
}

const SEED_TAGS: readonly VocabularyItem[] = [
  { id: 'health', label: 'Health', color: 'green' },
  { id: 'work', label: 'Work', color: 'blue' },
  { id: 'home', label: 'Home', color: 'orange' },
  { id: 'money', label: 'Money', color: 'mint' },
  { id: 'learning', label: 'Learning', color: 'violet' },
  { id: 'people', label: 'People', color: 'pink' },
  { id: 'errand', label: 'Errand', color: 'grey' },
  { id: 'deep-work', label: 'Deep work', color: 'sky' },
]

/**
 * Also the base into which `load` merges, so a new setting needs a value here to be present on
 * pages that were stored without it. The tags are copied because `SEED_TAGS` is readonly.
 */
export const DEFAULT_SETTINGS: TaskSettings = {
  tags: [...SEED_TAGS],
  ...DEFAULT_TABLE_SETTINGS,
  defaults: { priority: 'medium', status: 'todo', tags: [] },
  completeSubtasksWithTask: false,
  sinkCompleted: true,
  confirmDelete: true,
  highlightOverdue: true,
  hoursPerDay: HOURS_PER_DAY,
}

const SETTINGS_KEY = (pageId: string) => pageSettingsKey('tasks', pageId)

export const load = (stored: unknown): TaskSettings => mergeTableSettings(DEFAULT_SETTINGS, stored)

export const useTaskSettings = (pageId: string) => usePageSettingsStore(SETTINGS_KEY(pageId), load)

/**
 * For code outside React components, where the hook above can't be called.
 */
export const readTaskSettings = (pageId: string) => readStoredSettings(SETTINGS_KEY(pageId), load)
