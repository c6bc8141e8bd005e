import { desktopSettingsSections } from '@platform'
import { Bell, CircleUserRound, Monitor, Palette, UserRound } from 'lucide-react'
import { lazyPage } from '@/lib/lazyPage'
import type { SettingsSectionEntry } from './SettingsShell'

const profile = lazyPage(async () => (await import('./sections/ProfileSection')).ProfileSection)
const general = lazyPage(async () => (await import('./sections/GeneralSection')).GeneralSection)
const appearance = lazyPage(async () => (await import('./sections/AppearanceSection')).AppearanceSection)
const notifications = lazyPage(
  async () => (await import('./sections/NotificationsSection')).NotificationsSection,
)
const account = lazyPage(async () => (await import('./sections/AccountSection')).AccountSection)

export const SETTINGS_SECTIONS: readonly SettingsSectionEntry[] = [
  { id: 'profile', label: 'Profile', icon: CircleUserRound, Component: profile.Page },
  { id: 'general', label: 'General', icon: Monitor, Component: general.Page },
  { id: 'appearance', label: 'Appearance', icon: Palette, Component: appearance.Page },
  { id: 'notifications', label: 'Notifications', icon: Bell, Component: notifications.Page },
  ...desktopSettingsSections,
  { id: 'account', label: 'Account', icon: UserRound, Component: account.Page },
]

export const DEFAULT_SECTION = 'profile'

export const loadSections = () =>
  Promise.all([profile, general, appearance, notifications, account].map((section) => section.load()))
