import { readJson, removeText, writeJson } from '../storage'

export interface AppSettings {
  /** An avatar pattern, or null for the user's initial. */
  avatar: string | null
  /** "home", "dashboard" or a page id. */
  startupView: string
  restoreTabs: boolean
  launchAtLogin: boolean
  /** 0 for Sunday, 1 for Monday, 6 for Saturday. */
  weekStartsOn: number
  hour12: boolean
  dateFormat: string
  /** Null for the time zone of the machine. */
  timeZone: string | null
  motion: string
  smoothScroll: boolean
  density: string
  showBanners: boolean
  showCaptureButton: boolean
  /** Whether there are any reminders at all. */
  notifications: boolean
  eventReminders: boolean
  taskReminders: boolean
  habitReminders: boolean
  /** Minutes after midnight. */
  habitReminderAt: number
  backgroundReminders: boolean
  notificationSound: string
  safetyWarnings: boolean
  plan: string
}

export const STARTUP_HOME = 'home'
export const STARTUP_DASHBOARD = 'dashboard'

export const DEFAULT_SETTINGS: Readonly<AppSettings> = Object.freeze({
  avatar: null,
  startupView: STARTUP_HOME,
  restoreTabs: true,
  launchAtLogin: false,
  weekStartsOn: 1,
  hour12: true,
  dateFormat: 'mdy',
  timeZone: null,
  motion: 'auto',
  smoothScroll: true,
  density: 'comfortable',
  showBanners: true,
  showCaptureButton: true,
  notifications: true,
  eventReminders: true,
  taskReminders: true,
  habitReminders: false,
  habitReminderAt: 540,
  backgroundReminders: false,
  notificationSound: 'chime',
  safetyWarnings: true,
  plan: 'Beta',
})

export const WEEK_STARTS = [
  { id: 6, label: 'Saturday' },
  { id: 0, label: 'Sunday' },
  { id: 1, label: 'Monday' },
] as const

export const DATE_FORMATS = [
  { id: 'dmy', label: 'Day first', pattern: 'd MMM yyyy', sample: '9 Mar 2026' },
  { id: 'mdy', label: 'Month first', pattern: 'MMM d, yyyy', sample: 'Mar 9, 2026' },
  { id: 'iso', label: 'ISO', pattern: 'yyyy-MM-dd', sample: '2026-03-09' },
] as const

export const DENSITIES = [
  { id: 'comfortable', label: 'Comfortable' },
  { id: 'compact', label: 'Compact' },
] as const

export const MOTION_MODES = [
  { id: 'auto', label: 'Follow system' },
  { id: 'full', label: 'Always animate' },
  { id: 'reduced', label: 'Reduce motion' },
] as const

export const NOTIFICATION_SOUNDS = [
  { id: 'none', label: 'Silent' },
  { id: 'chime', label: 'Chime' },
  { id: 'ping', label: 'Ping' },
  { id: 'marimba', label: 'Marimba' },
] as const

export const APP_SETTINGS_KEY = 'nuvra:app-settings'

type Listener = (settings: AppSettings) => void
const listeners = new Set<Listener>()
let current = load()
/** Changes that could not be stored. */
let unstored: Partial<AppSettings> = {}

function load(): AppSettings {
  const stored = readJson(APP_SETTINGS_KEY)
  if (typeof stored !== 'object' || stored === null) return { ...DEFAULT_SETTINGS }
  const settings: AppSettings = { ...DEFAULT_SETTINGS, ...stored }
  // Older versions stored pictures here, which filled the storage. `String`, since an invalid value must not prevent
  // the start.
  if (String(settings.avatar).startsWith('data:')) {
    settings.avatar = null
    writeJson(APP_SETTINGS_KEY, settings)
  }
  return settings
}

function change(next: AppSettings) {
  current = next
  for (const listener of [...listeners]) listener(next)
}

/** Returns the same object until the next change. */
export const getSettings = (): AppSettings => current

export function subscribeSettings(listener: Listener): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

export function updateSettings(patch: Partial<AppSettings>): void {
  // Starts from what is stored now, since another window may have changed other settings.
  const next = { ...load(), ...unstored, ...patch }
  unstored = writeJson(APP_SETTINGS_KEY, next) ? {} : { ...unstored, ...patch }
  change(next)
}

export function resetSettings(): void {
  removeText(APP_SETTINGS_KEY)
  unstored = {}
  change({ ...DEFAULT_SETTINGS })
}

// Another window has changed the settings. Without a key, it has cleared the whole storage.
addEventListener('storage', ({ key }) => {
  if (key === APP_SETTINGS_KEY || key === null) change({ ...load(), ...unstored })
})

interface StartSpace {
  pages?: readonly { id: string; typeId: string }[] | undefined
}

/** The route of the start view, or of the home screen if its page has been deleted. */
export function startupRoute(
  startupView: string | null | undefined,
  spaces: readonly StartSpace[] = [],
): string {
  if (!startupView || startupView === STARTUP_HOME) return '/'
  const pages = spaces.flatMap((space) => space.pages ?? [])
  const page = pages.find(({ id, typeId }) =>
    startupView === STARTUP_DASHBOARD ? typeId === 'dashboard' : id === startupView,
  )
  return page ? `/p/${page.id}` : '/'
}

export function datePattern(settings: Pick<AppSettings, 'dateFormat'> = current): string {
  return DATE_FORMATS.find(({ id }) => id === settings.dateFormat)?.pattern ?? 'MMM d, yyyy'
}

export function systemTimeZone(): string {
  return Intl.DateTimeFormat().resolvedOptions().timeZone || 'UTC'
}

const reducedMotion = typeof matchMedia === 'function' ? matchMedia('(prefers-reduced-motion: reduce)') : null

/** Whether animations are allowed. */
export function prefersMotion(settings: Pick<AppSettings, 'motion'> = current): boolean {
  if (settings.motion === 'full') return true
  if (settings.motion === 'reduced') return false
  return !reducedMotion?.matches
}

/** Sets a class of the root element, by which the stylesheets turn off their animations. */
function applyMotion(settings: Pick<AppSettings, 'motion'> = current): boolean {
  const moving = prefersMotion(settings)
  document.documentElement.classList.toggle('reduce-motion', !moving)
  return moving
}

applyMotion()
subscribeSettings(applyMotion)
reducedMotion?.addEventListener('change', () => applyMotion())
