import type { PageSettingsSection } from '@/components/page/settingsSection'
import { TASKS_SETTINGS_SECTIONS } from '@/features/tasks/settingsSections'

/** The sections of each page type's settings. A type without an entry has no settings to open. */
export const PAGE_SETTINGS_SECTIONS: Readonly<Record<string, readonly PageSettingsSection[] | undefined>> = {
  tasks: TASKS_SETTINGS_SECTIONS,
}
