/*
 * Connects the settings store to React. The provider subscribes to the store and hands the current
 * settings and the store's own update function down by context, so a change from here or from
 * another window renders the tree again. Effects carry density to a CSS variable and the login and
 * background settings to the platform.
 */
import { capabilities, setBackground, setLaunchAtLogin } from '@platform'
import { createContext, use, useEffect, useSyncExternalStore, type ReactNode } from 'react'
import { getSettings, subscribeSettings, updateSettings, type AppSettings } from './appSettings'

interface AppSettingsValue {
  settings: AppSettings
  update: (patch: Partial<AppSettings>) => void
}

const AppSettingsContext = createContext<AppSettingsValue | null>(null)

/**
 * A failed platform call is dropped, and the setting stays as the user chose it.
 */
const ignore = () => undefined

export function AppSettingsProvider({ children }: { children: ReactNode }) {
  const settings = useSyncExternalStore(subscribeSettings, getSettings)
  const { density, launchAtLogin } = settings
  // With notifications off this is false, even if `backgroundReminders` is still on.
  const inBackground = settings.backgroundReminders && settings.notifications

  useEffect(() => {
    // Any density other than "compact", even an unknown stored one, gets 52px.
    document.documentElement.style.setProperty('--row-h', density === 'compact' ? '40px' : '52px')
  }, [density])

  // Also sent at every start, since the login item may have been changed elsewhere. The stored setting always wins.
  useEffect(() => {
    if (capabilities.loginItem) setLaunchAtLogin(launchAtLogin).catch(ignore)
  }, [launchAtLogin])

  useEffect(() => {
    if (capabilities.loginItem) setBackground(inBackground).catch(ignore)
  }, [inBackground])

  return <AppSettingsContext value={{ settings, update: updateSettings }}>{children}</AppSettingsContext>
}

export function useAppSettings(): AppSettingsValue {
  const value = use(AppSettingsContext)
  if (!value) throw new Error('useAppSettings must be used inside AppSettingsProvider')
  return value
}

/** 0 for Sunday, 1 for Monday, 6 for Saturday. */
export const useWeekStartsOn = (): number => useAppSettings().settings.weekStartsOn

export const useHour12 = (): boolean => useAppSettings().settings.hour12
