/*
 * Defines the settings of a goals page and how they are loaded. Stored values of unknown shape are
 * merged over the defaults here, and the hook and the plain reader share both the key and this
 * merge, so they agree on the result. The key contains the page id, which gives each page its own
 * settings.
 */
import {
  mergeTableSettings,
  DEFAULT_TABLE_SETTINGS,
  type TableSettings,
} from '@/components/table/columns/tableSettings'
import type { VocabularyItem } from '@/components/ui/Pill'
import { pageSettingsKey, readStoredSettings, usePageSettingsStore } from '@/lib/settings/pageSettings'
import type { Status } from '@/lib/statuses'
import type { DiagramStyle } from './model'

export interface GoalSettings extends TableSettings {
  /** The page's categories. Goals contain their ids. */
  tags: VocabularyItem[]
  /**
   * The values that a new goal starts with. `tags` holds ids from the page's categories, not
   * labels.
   */
  defaults: { status: Status; tags: string[]; diagram: DiagramStyle }
  view: 'diagram' | 'table'
  /** Updates the status when steps are ticked. */
  autoStatus: boolean
  /** Shows done goals after all others, whatever the sort. */
  sinkCompleted: boolean
  confirmDelete: boolean
  highlightBehind: boolean
}

/**
 * The categories of a page that has not stored its own. The list is readonly, so the defaults
 * below take a copy.
 */
const SEED_TAGS: readonly VocabularyItem[] = [
  { id: 'health', label: 'Health', color: 'green' },
  { id: 'career', label: 'Career', color: 'blue' },
  { id: 'money', label: 'Money', color: 'mint' },
  { id: 'learning', label: 'Learning', color: 'violet' },
  { id: 'relationships', label: 'Relationships', color: 'pink' },
  { id: 'home', label: 'Home', color: 'orange' },
  { id: 'creative', label: 'Creative', color: 'yellow' },
]

/**
 * Later keys win: a table default would replace `tags` if it had the same key, but not the fields
 * after the spread.
 */
export const DEFAULT_SETTINGS: GoalSettings = {
  tags: [...SEED_TAGS],
  ...DEFAULT_TABLE_SETTINGS,
  defaults: { status: 'todo', tags: [], diagram: 'roadmap' },
  view: 'diagram',
  autoStatus: true,
  sinkCompleted: true,
  confirmDelete: true,
  highlightBehind: true,
}

const SETTINGS_KEY = (pageId: string) => pageSettingsKey('goals', pageId)

/**
 * Takes `unknown` because stored data may come from anywhere; everything behind it can rely on the
 * full type.
 */
const load = (stored: unknown): GoalSettings => mergeTableSettings(DEFAULT_SETTINGS, stored)

export const useGoalSettings = (pageId: string) => usePageSettingsStore(SETTINGS_KEY(pageId), load)

/**
 * For code outside of components, where the hook can't be called.
 */
export const readGoalSettings = (pageId: string) => readStoredSettings(SETTINGS_KEY(pageId), load)
