import type {
  DeliveryReport,
  MediaEntry,
  NuvraBridge,
  PickedFile,
  ReminderItem,
  Unsubscribe,
} from '../../../bridge/contract.ts'
import { useSyncExternalStore } from 'react'

export type { DeliveryReport, MediaEntry, PickedFile, ReminderItem, Unsubscribe }

/** Looked up at every call, so that everything here also works in a page that was opened without the host. */
function bridge(): NuvraBridge | undefined {
  return (globalThis as { nuvra?: NuvraBridge }).nuvra
}

type Capability =
  | 'windowControls'
  | 'nativeFullScreen'
  | 'backgroundReminders'
  | 'loginItem'
  | 'audioLibrary'
  | 'signInScreen'
  | 'desktopDownload'

const nothing: Unsubscribe = () => undefined

/** The host shows the interface in a browser, where it has no hold on the desktop. */
const inBrowser = bridge() !== undefined && !bridge()?.window

/** What can be done here; without the host these stay as in the window. */
export const capabilities: Readonly<Record<Capability, boolean>> = Object.freeze({
  windowControls: !inBrowser,
  nativeFullScreen: !inBrowser,
  backgroundReminders: !inBrowser,
  loginItem: !inBrowser,
  audioLibrary: !inBrowser,
  signInScreen: true,
  desktopDownload: false,
})

export const isMac = bridge()?.platform === 'darwin'
export const windowControls = bridge()?.window ?? null
export const mediaLibrary = (capabilities.audioLibrary && bridge()?.media) || null

/** Extra headers of the token renewal. */
export const authHeaders: Readonly<Record<string, string>> = Object.freeze({})

/** Answers nothing while the host is there; what is on this machine may be another program's without it. */
export function reachHost(): Promise<void> | undefined {
  return bridge()?.reach?.()
}

export async function toggleMaximize(): Promise<boolean> {
  return (await bridge()?.window?.toggleMaximize()) ?? false
}

export async function toggleFullScreen(): Promise<boolean> {
  return Boolean(await bridge()?.window?.toggleFullScreen())
}

export async function isFullScreen(): Promise<boolean> {
  return Boolean(await bridge()?.window?.isFullScreen())
}

async function readStoredSession(): Promise<string | null> {
  return (await bridge()?.auth.get()) ?? null
}

export async function writeStoredSession(json: string): Promise<void> {
  await bridge()?.auth.set(json)
}

export async function clearStoredSession(): Promise<void> {
  await bridge()?.auth.clear()
}

/** The stored tokens as they were parsed; text that cannot be parsed is thrown away. */
export async function restoreSession(): Promise<unknown> {
  const text = await readStoredSession()
  if (!text) return null
  try {
    return JSON.parse(text) as unknown
  } catch {
    await clearStoredSession()
    return null
  }
}

export function canRefresh(refreshToken: string | null): boolean {
  return Boolean(refreshToken)
}

export function refreshPayload(refreshToken: string | null): { refresh: string | null } {
  return { refresh: refreshToken }
}

export async function signIn(): Promise<void> {
  await bridge()?.auth.signIn()
}

export async function cancelSignIn(): Promise<void> {
  await bridge()?.auth.cancel()
}

export async function submitAuthCode(code: string): Promise<boolean> {
  return Boolean(await bridge()?.auth.submitCode(code))
}

export async function signOutRemote(refreshToken: string | null): Promise<void> {
  await bridge()?.auth.signOut(refreshToken)
}

export function onSignedIn(handler: () => void): Unsubscribe {
  return bridge()?.auth.onSignedIn(handler) ?? nothing
}

export function onSignInFailed(handler: (message: string) => void): Unsubscribe {
  return bridge()?.auth.onSignInFailed(handler) ?? nothing
}

/** No browser has opened the sign-in page; the handler gets its address. */
export function onNotOpened(handler: (address: string) => void): Unsubscribe {
  return bridge()?.auth.onNotOpened(handler) ?? nothing
}

/** The tokens are gone, whichever window has ended the session. */
export function onSignedOut(handler: () => void): Unsubscribe {
  return bridge()?.auth.onSignedOut(handler) ?? nothing
}

/** Hands the host the whole schedule; resolves to the number of reminders it accepted. */
export async function scheduleReminders(list: ReminderItem[]): Promise<number> {
  return (await bridge()?.reminders.set(list)) ?? 0
}

export function onReminderFired(handler: (reports: DeliveryReport[]) => void): Unsubscribe {
  return bridge()?.reminders.onFired(handler) ?? nothing
}

export async function setLaunchAtLogin(enabled: boolean): Promise<boolean> {
  return Boolean(await bridge()?.system.setLaunchAtLogin(enabled))
}

export async function setBackground(enabled: boolean): Promise<boolean> {
  return Boolean(await bridge()?.system.setBackground(enabled))
}

let hasTrayIcon = false
const trayListeners = new Set<() => void>()
// It is told as soon as the settings are read, which may be before anybody here wants to know.
bridge()?.system.onTrayChange((shown) => {
  hasTrayIcon = shown
  for (const listener of trayListeners) listener()
})

function subscribeTray(listener: () => void): Unsubscribe {
  trayListeners.add(listener)
  return () => void trayListeners.delete(listener)
}

/** Ends Nuvra, which the menu of its icon in the desktop's tray does otherwise: undefined while there is one. */
export function useQuit(): (() => void) | undefined {
  const inTray = useSyncExternalStore(subscribeTray, () => hasTrayIcon)
  return inTray || !windowControls ? undefined : () => void bridge()?.system.quit()
}

/** This is the desktop application already. */
export function openDesktopDownload(): void {
  return undefined
}
