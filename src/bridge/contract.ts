/**
 * The bridge between the web page and the host: a table of operations and a table of events. Both sides use these
 * types, so an operation without a handler or a misspelt name does not compile.
 */

export interface ReminderItem {
  key: string
  /** Epoch milliseconds. */
  at: number
  title: string
  body: string
}

export interface DeliveryReport {
  key: string
  at: number
}

export interface PickedFile {
  id: string
  name: string
}

export interface MediaEntry extends PickedFile {
  /** The file behind the id no longer exists. */
  missing: boolean
}

/** The requests that the web page can send to the host, with their arguments and results. */
export interface Operations {
  'auth:get': { args: []; result: string | null }
  'auth:set': { args: [json: string]; result: boolean }
  'auth:clear': { args: []; result: true }
  'auth:sign-in': { args: []; result: true }
  'auth:cancel': { args: []; result: true }
  'auth:submit-code': { args: [code: string]; result: boolean }
  'auth:sign-out': { args: [refresh: string | null]; result: true }
  'window:minimize': { args: []; result: null }
  'window:toggle-maximize': { args: []; result: boolean }
  'window:close': { args: []; result: null }
  'window:is-maximized': { args: []; result: boolean }
  'window:toggle-full-screen': { args: []; result: boolean }
  'window:is-full-screen': { args: []; result: boolean }
  'media:pick': { args: []; result: PickedFile[] }
  'media:forget': { args: [id: string]; result: boolean }
  'media:list': { args: []; result: MediaEntry[] }
  'media:verify': { args: [ids: string[]]; result: string[] }
  'reminders:set': { args: [schedule: ReminderItem[]]; result: number }
  'system:set-launch-at-login': { args: [enabled: boolean]; result: boolean }
  'system:get-launch-at-login': { args: []; result: boolean }
  'system:set-background': { args: [enabled: boolean]; result: boolean }
  'system:quit': { args: []; result: null }
}

export type Operation = keyof Operations

/** The events that the host sends to the web page, with their payloads. */
export interface Events {
  'auth:signed-in': undefined
  'auth:sign-in-failed': string
  /** No browser has opened the sign-in page. The payload is its address, so that the user can open it. */
  'auth:not-opened': string
  'auth:signed-out': undefined
  'reminders:fired': DeliveryReport[]
  'window:maximized-changed': boolean
  /** Whether the tray shows Nuvra's icon. Also sent each time the web page sets the background mode. */
  'system:tray-changed': boolean
}

export type EventName = keyof Events

export type Unsubscribe = () => void

/** The global object `nuvra` of the web page. In a browser it has no `window`. */
export interface NuvraBridge {
  auth: {
    get(): Promise<string | null>
    set(json: string): Promise<boolean>
    clear(): Promise<true>
    signIn(): Promise<true>
    cancel(): Promise<true>
    submitCode(code: string): Promise<boolean>
    signOut(refresh?: string | null): Promise<true>
    onSignedIn(handler: () => void): Unsubscribe
    onSignInFailed(handler: (message: string) => void): Unsubscribe
    onNotOpened(handler: (address: string) => void): Unsubscribe
    onSignedOut(handler: () => void): Unsubscribe
  }
  window?: {
    minimize(): Promise<unknown>
    toggleMaximize(): Promise<boolean>
    close(): Promise<unknown>
    isMaximized(): Promise<boolean>
    toggleFullScreen(): Promise<boolean>
    isFullScreen(): Promise<boolean>
    onMaximizedChange(handler: (maximized: boolean) => void): Unsubscribe
  }
  media: {
    pick(): Promise<PickedFile[]>
    forget(id: string): Promise<boolean>
    list(): Promise<MediaEntry[]>
    verify(ids: string[]): Promise<string[]>
    url(id: string): string
  }
  reminders: {
    set(schedule: ReminderItem[]): Promise<number>
    onFired(handler: (reports: DeliveryReport[]) => void): Unsubscribe
  }
  system: {
    setLaunchAtLogin(enabled: boolean): Promise<boolean>
    getLaunchAtLogin(): Promise<boolean>
    setBackground(enabled: boolean): Promise<boolean>
    quit(): Promise<unknown>
    onTrayChange(handler: (shown: boolean) => void): Unsubscribe
  }
  platform: string
  /**
   * Only in a browser, where a tab can outlive the host and another program may then take the host's ports. Returns
   * undefined while the host is connected. Otherwise returns a promise that resolves when the host is back, and rejects
   * if that takes too long.
   */
  waitForHost?: () => Promise<void> | undefined
}
