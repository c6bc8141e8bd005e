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

/**
 * The host's API. It is missing if the interface was opened without the host, and everything here has to work then,
 * too.
 */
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

const noop: Unsubscribe = () => undefined

/** Whether the host shows the interface in a browser, from which it cannot control the window or the desktop. */
const inBrowser = bridge() !== undefined && !bridge()?.window

/** What is possible here. Without the host, these are the same as in a native window. */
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

/** Extra headers of the request that renews the tokens. */
export const authHeaders: Readonly<Record<string, string>> = Object.freeze({})

/**
 * Returns undefined while the host is running. Otherwise it returns a promise that resolves when the host is back:
 * until then, another program may use its port.
 */
export function waitForHost(): Promise<void> | undefined {
  return bridge()?.waitForHost?.()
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

/** Returns the stored tokens, parsed but not validated. If they cannot be parsed, they are deleted. */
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
  return bridge()?.auth.onSignedIn(handler) ?? noop
}

export function onSignInFailed(handler: (message: string) => void): Unsubscribe {
  return bridge()?.auth.onSignInFailed(handler) ?? noop
}

/** Runs the handler with the address of the sign-in page when no browser could be opened. */
export function onNotOpened(handler: (address: string) => void): Unsubscribe {
  return bridge()?.auth.onNotOpened(handler) ?? noop
}

/** Runs the handler when the tokens have been deleted, by this window or another one. */
export function onSignedOut(handler: () => void): Unsubscribe {
  return bridge()?.auth.onSignedOut(handler) ?? noop
}

/** Sends the whole schedule to the host. Resolves to the number of reminders that the host has accepted. */
export async function scheduleReminders(list: ReminderItem[]): Promise<number> {
  return (await bridge()?.reminders.set(list)) ?? 0
}

export function onReminderFired(handler: (reports: DeliveryReport[]) => void): Unsubscribe {
  return bridge()?.reminders.onFired(handler) ?? noop
}

export async function setLaunchAtLogin(enabled: boolean): Promise<boolean> {
  return Boolean(await bridge()?.system.setLaunchAtLogin(enabled))
}

export async function setBackground(enabled: boolean): Promise<boolean> {
  return Boolean(await bridge()?.system.setBackground(enabled))
}

let hasTrayIcon = false
const trayListeners = new Set<() => void>()
// The host sends this as soon as the settings are read, which may be before any component subscribes.
bridge()?.system.onTrayChange((shown) => {
  hasTrayIcon = shown
  for (const listener of trayListeners) listener()
})

function subscribeTray(listener: () => void): Unsubscribe {
  trayListeners.add(listener)
  return () => void trayListeners.delete(listener)
}

/** Returns a function that quits Nuvra, or undefined if there is a tray icon, whose menu does the same. */
export function useQuit(): (() => void) | undefined {
  const inTray = useSyncExternalStore(subscribeTray, () => hasTrayIcon)
  return inTray || !windowControls ? undefined : () => void bridge()?.system.quit()
}

/** Nothing to do, since this is the desktop application already. */
export function openDesktopDownload(): void {
  return undefined
}
