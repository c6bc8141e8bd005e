import { desktopSettingsSections } from '@platform'
import { Bell, CircleUserRound, Monitor, Palette, UserRound } from 'lucide-react'
import { AccountSection } from './sections/AccountSection'
import { AppearanceSection } from './sections/AppearanceSection'
import { GeneralSection } from './sections/GeneralSection'
import { NotificationsSection } from './sections/NotificationsSection'
import { ProfileSection } from './sections/ProfileSection'
import type { SettingsSectionEntry } from './SettingsShell'

export const SETTINGS_SECTIONS: readonly SettingsSectionEntry[] = [
  { id: 'profile', label: 'Profile', icon: CircleUserRound, Component: ProfileSection },
  { id: 'general', label: 'General', icon: Monitor, Component: GeneralSection },
  { id: 'appearance', label: 'Appearance', icon: Palette, Component: AppearanceSection },
  { id: 'notifications', label: 'Notifications', icon: Bell, Component: NotificationsSection },
  ...desktopSettingsSections,
  { id: 'account', label: 'Account', icon: UserRound, Component: AccountSection },
]

export const DEFAULT_SECTION = 'profile'
