import type { PageSettingsSection } from '@/components/page/settingsSection'

/** The sections of each page type's settings. A type without an entry has no settings to open. */
export const PAGE_SETTINGS_SECTIONS: Readonly<Record<string, readonly PageSettingsSection[] | undefined>> = {}
