import {
  mergeTableSettings,
  DEFAULT_TABLE_SETTINGS,
  type TableSettings,
} from '@/components/table/columns/tableSettings'
import { vocabularyItem, type VocabularyItem } from '@/components/ui/Pill'
import { asRecord } from '@/lib/asRecord'
import { toMinor, USD, type Currency, type Minor } from '@/lib/money'
import {
  pageSettingsKey,
  readStoredSettings,
  usePageSettingsStore,
  writeStoredSettings,
} from '@/lib/settings/pageSettings'
import type { Revert } from '@/workspace/historyStore'
import type { TransactionKind } from './model'

export interface BudgetCategory extends VocabularyItem {
  /** The limit for each calendar month. Null, 0 and a missing value all mean that there is none. */
  limit?: Minor | null | undefined
  /**
   * The default limit that was cleared with the example data. It comes back with new examples, unless the user has set
   * or removed the limit since.
   */
  cleared?: Minor | undefined
}

export type BudgetView = 'table' | 'stats'

export interface BudgetSettings extends TableSettings {
  categories: BudgetCategory[]
  currency: Currency
  /** The balance before the first transaction. */
  openingBalance: Minor | null
  defaults: { kind: TransactionKind; categoryId: string | null }
  view: BudgetView
  confirmDelete: boolean
  highlightOverLimit: boolean
}

const SEED_CATEGORIES: readonly BudgetCategory[] = [
  { id: 'food', label: 'Food & groceries', color: 'orange', limit: toMinor(350) },
  { id: 'going-out', label: 'Going out', color: 'violet', limit: toMinor(120) },
  { id: 'transport', label: 'Transport', color: 'blue', limit: toMinor(90) },
  { id: 'subscriptions', label: 'Subscriptions', color: 'pink', limit: toMinor(45) },
  { id: 'books-media', label: 'Books & media', color: 'sky', limit: toMinor(40) },
  { id: 'health', label: 'Health', color: 'mint' },
  { id: 'home', label: 'Home & bills', color: 'amber' },
  { id: 'learning', label: 'Learning', color: 'green', limit: toMinor(60) },
]

export const DEFAULT_SETTINGS: BudgetSettings = {
  categories: [...SEED_CATEGORIES],
  ...DEFAULT_TABLE_SETTINGS,
  currency: USD,
  openingBalance: 0,
  defaults: { kind: 'expense', categoryId: null },
  view: 'table',
  confirmDelete: true,
  highlightOverLimit: true,
}

export const SETTINGS_KEY = (pageId: string) => pageSettingsKey('budget', pageId)

export function load(stored: unknown): BudgetSettings {
  const settings = mergeTableSettings(DEFAULT_SETTINGS, stored)
  return asRecord(stored)['openingBalance'] === null ? { ...settings, openingBalance: null } : settings
}

export const useBudgetSettings = (pageId: string) => usePageSettingsStore(SETTINGS_KEY(pageId), load)

export const readBudgetSettings = (pageId: string) => readStoredSettings(SETTINGS_KEY(pageId), load)

/** Returns the category with this id. A deleted one is grey and has its last name. */
export const categoryMeta = (categories: readonly BudgetCategory[], id: string | null): BudgetCategory =>
  id === null ? { id: '', label: 'Uncategorised', color: 'grey' } : vocabularyItem(categories, id)

/** Returns 0 if there is no limit. */
export const limitOf = (categories: readonly BudgetCategory[], id: string | null): Minor =>
  categories.find((category) => category.id === id)?.limit ?? 0

export const isBudgeted = (category: BudgetCategory): category is BudgetCategory & { limit: Minor } =>
  Boolean(category.limit)

type LimitChange = (category: BudgetCategory) => BudgetCategory

const defaultLimits = new Map(SEED_CATEGORIES.filter(isBudgeted).map(({ id, limit }) => [id, limit]))

/** Removes the default limit of a category, unless the user has changed it. */
const clearDefault: LimitChange = (category) => {
  const { limit, ...rest } = category
  return limit && limit === defaultLimits.get(category.id) ? { ...rest, cleared: limit } : category
}

/** If the user has set or removed the limit since, `limit` exists, if only as null. */
const restoreDefault: LimitChange = (category) => {
  const { cleared, ...rest } = category
  return cleared && category.limit === undefined ? { ...rest, limit: cleared } : category
}

/** Changes the limits of the categories with these ids, by default of all. Returns a function that reverts it. */
function changeLimits(
  pageId: string,
  change: LimitChange,
  undo: LimitChange,
  ids?: readonly string[],
): Revert {
  const key = SETTINGS_KEY(pageId)
  const settings = readStoredSettings(key, load)
  const categories = settings.categories.map((each) =>
    ids?.includes(each.id) === false ? each : change(each),
  )
  const changed = categories.filter((each, index) => each !== settings.categories[index])
  if (changed.length > 0) writeStoredSettings(key, { ...settings, categories })
  const changedIds = changed.map(({ id }) => id)
  return () => changeLimits(pageId, undo, change, changedIds)
}

export const clearDefaultLimits = (pageId: string) => changeLimits(pageId, clearDefault, restoreDefault)
export const restoreDefaultLimits = (pageId: string) => changeLimits(pageId, restoreDefault, clearDefault)

/** Adds a category from another page. If it exists already, it stays as the user has changed it. */
export function ensureBudgetCategory(pageId: string, category: BudgetCategory): void {
  const key = SETTINGS_KEY(pageId)
  const settings = readStoredSettings(key, load)
  if (settings.categories.some(({ id }) => id === category.id)) return
  writeStoredSettings(key, { ...settings, categories: [...settings.categories, category] })
}
