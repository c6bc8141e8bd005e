/*
 * Lists the sections of the settings, each with its id, label, icon and component. The media
 * section is included only where the platform has an audio library, which is decided once, when
 * the module loads. To add a section, it is enough to add an entry here.
 */
import { capabilities } from '@platform'
import {
  Bell,
  CircleUserRound,
  Database,
  Keyboard,
  Monitor,
  Music,
  Palette,
  Target,
  UserRound,
} from 'lucide-react'
import { AccountSection } from './sections/AccountSection'
import { AppearanceSection } from './sections/AppearanceSection'
import { DataSection } from './sections/DataSection'
import { FocusSection } from './sections/FocusSection'
import { GeneralSection } from './sections/GeneralSection'
import { MediaSection } from './sections/MediaSection'
import { NotificationsSection } from './sections/NotificationsSection'
import { ProfileSection } from './sections/ProfileSection'
import { ShortcutsSection } from './sections/ShortcutsSection'
import type { SettingsSectionEntry } from './SettingsShell'

/** Sections that exist only in the desktop app. */
const desktopSettingsSections: readonly SettingsSectionEntry[] = capabilities.audioLibrary
  ? [{ id: 'media', label: 'Media', icon: Music, Component: MediaSection }]
  : []

/**
 * The order is that of the list. Where there is no audio library the spread adds nothing, and
 * 'shortcuts' directly follows 'data'.
 */
export const SETTINGS_SECTIONS: readonly SettingsSectionEntry[] = [
  { id: 'profile', label: 'Profile', icon: CircleUserRound, Component: ProfileSection },
  { id: 'general', label: 'General', icon: Monitor, Component: GeneralSection },
  { id: 'appearance', label: 'Appearance', icon: Palette, Component: AppearanceSection },
  { id: 'focus', label: 'Focus mode', icon: Target, Component: FocusSection },
  { id: 'notifications', label: 'Notifications', icon: Bell, Component: NotificationsSection },
  { id: 'data', label: 'Data & safety', icon: Database, Component: DataSection },
  ...desktopSettingsSections,
  { id: 'shortcuts', label: 'Shortcuts', icon: Keyboard, Component: ShortcutsSection },
  { id: 'account', label: 'Account', icon: UserRound, Component: AccountSection },
]

/**
 * Has to be the id of an entry that exists on every platform, so 'media' would not do. The type is
 * a plain string, so the compiler does not notice if the id is renamed above.
 */
export const DEFAULT_SECTION = 'profile'
