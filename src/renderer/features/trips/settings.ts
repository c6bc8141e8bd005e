/*
 * Keeps the settings of each Trips page under a key made from its page id. Stored values pass
 * through `load`, which hands them to `completeSettings` together with the defaults.
 */
import { completeSettings } from '@/lib/settings/completeSettings'
import { USD, type Currency } from '@/lib/money'
import { pageSettingsKey, usePageSettingsStore } from '@/lib/settings/pageSettings'

export interface TripsSettings {
  currency: Currency
  /** Whether new expenses are also sent to a Budget page. */
  budgetLink: boolean
  /**
   * May still name a Budget page that has been deleted.
   */
  budgetPageId: string | null
  confirmDelete: boolean
}

const DEFAULT_SETTINGS: TripsSettings = {
  currency: USD,
  budgetLink: false,
  budgetPageId: null,
  confirmDelete: true,
}

export const SETTINGS_KEY = (pageId: string) => pageSettingsKey('trips', pageId)

export const load = (stored: unknown): TripsSettings => completeSettings(DEFAULT_SETTINGS, stored)

export const useTripsSettings = (pageId: string) => usePageSettingsStore(SETTINGS_KEY(pageId), load)
