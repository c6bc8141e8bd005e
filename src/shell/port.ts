import type { EventName, Events, Operation } from '../bridge/contract.ts'

/**
 * A shell shows the interface (`src/renderer`), which is a web page: in a window of its own, or in the browser. It only
 * does what the host asks for, and reports what happens. All rules, such as what closing does, which addresses may open
 * and when a reminder is due, are in the host (`src/main`).
 *
 * A shell starts without a window (`startNativeShell`, `startBrowserShell`). The host calls `open` when it has started
 * the server.
 */
export interface Shell {
  /** What this shell supports. */
  readonly can: { window: boolean; tray: boolean; pickFiles: boolean; loginItem: boolean }

  /**
   * Creates the window and loads the interface. Unless `hidden`, the window is shown once the interface has rendered.
   */
  open(options: WindowOptions): Promise<void>
  /** Shows the window in front of the others, with the focus, even if it was hidden or minimised. */
  show(): void
  hide(): void
  /** Also works if the window is hidden or was never shown. The desktop then lists it as minimised. */
  minimize(): void
  setMaximized(on: boolean): void
  setFullScreen(on: boolean): void
  state(): WindowState

  /** Sends an event to the web page. The event is dropped if no web page is open. */
  emit<E extends EventName>(event: E, payload: Events[E]): void

  /**
   * Opens an address in the system browser. The host has checked it before. Returns at once and never throws;
   * `onFailed` is called if the address could not be opened.
   */
  openAddress(address: string, onFailed?: () => void): void
  /**
   * Resolves to the paths that the user picks in the desktop's file chooser, or to an empty list if the user cancels.
   */
  pickFiles(options: { title: string; filterName: string; extensions: readonly string[] }): Promise<string[]>
  /** Shows a notification of the desktop. `onClick` is called at most once. Resolves to false if none can be shown. */
  notify(notice: { title: string; body: string; onClick?: () => void }): Promise<boolean>
  /** Shows or replaces the tray icon, or removes it if `tray` is null. */
  setTray(tray: Tray | null): void

  /** Reads from the desktop's key store. Null may also mean that the store is locked or does not respond in time. */
  readSecret(name: string): Promise<string | null>
  writeSecret(name: string, value: string): Promise<boolean>

  /** Returns a new address that gives one browser access, or null if this shell has a window of its own. */
  invitation(): string | null
  /** Closes the window, removes the tray icon and ends the shell's own process. `ended` is not called for this. */
  quit(): Promise<void>
}

export interface WindowOptions {
  width: number
  height: number
  minWidth: number
  minHeight: number
  background: string
  icon: string
  hidden: boolean
}

export interface WindowState {
  /** Neither hidden nor minimised. */
  visible: boolean
  maximized: boolean
  fullScreen: boolean
}

export interface Tray {
  /** The path of a PNG of 32 by 32 pixels, shown at 16 by 16 on an ordinary screen. */
  icon: string
  tooltip: string
  /** The menu from top to bottom. */
  items: ({ id: string; label: string; onSelect: () => void } | 'separator')[]
  onClick: () => void
}

/** What the host passes to a shell when it starts it. */
export interface ShellHandlers {
  /** Handles a request of the web page, which also gets the error if this rejects. */
  call(operation: Operation, args: unknown[]): Promise<unknown>
  page: PageSource
  /**
   * Called before every navigation of the web page and for every new window. The shell stops everything that is not
   * allowed and never opens a second window: the host opens external addresses in the system browser. Saving a file
   * that the web page has created (a link with `download`) is not a navigation: the shell lets the user save it.
   */
  navigate(request: { kind: 'navigate' | 'new-window'; from: string; to: string }): 'allow' | 'stop'
  /** Called when the user or the desktop wants to close the window. The shell leaves it open until the host decides. */
  closeRequested(): void
  /** Called whenever the window has been maximised or restored, by the user or by Nuvra. */
  maximizedChanged(maximized: boolean): void
  /**
   * Called when the tray icon is shown or disappears. The desktop may have no tray, and may get or lose one at any
   * time.
   */
  trayChanged(shown: boolean): void
  /** Called when the machine wakes from sleep. */
  resumed(): void
  /** Called a while after the last browser tab has closed. The user may open another one later. */
  lastTabClosed(): void
  /** Called when the shell's own process ends unexpectedly. */
  ended(): void
}

/** Reads the files of the interface. */
export interface PageSource {
  /**
   * Resolves to the file at a path such as "/index.html" or "/assets/index-x.js", or to null if there is none. The path
   * is percent-encoded, as in the address; query and hash are ignored. "/" is the index, which includes the address of
   * the API and the content security policy.
   */
  read(path: string, extra?: PageExtras): Promise<PageFile | null>
  /**
   * The address of the host's audio server, "http://127.0.0.1:<port>/<secret>/". The id of a picked file follows it.
   * The shell passes it to `swapAudioAddresses`; the content security policy already allows it.
   */
  audioBase: string
  /** Returns the address of the REST API. It can change between starts, if another program has taken its port. */
  apiBase: () => string
}

export interface PageExtras {
  /** Additional sources for `connect-src` in the content security policy. */
  connect?: string[]
  /** Addresses of the shell's own scripts, which run before those of the interface. */
  scripts?: string[]
}

/** The path of a file on disk, or the content if the host has changed it or read it from elsewhere. */
export type PageFile = { type: string } & ({ file: string } | { body: string | Uint8Array })
