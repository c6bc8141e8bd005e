import type { EventName, Events, Operation } from '../bridge/contract.ts'

/**
 * What the host may ask of a desktop shell, and what a shell reports. Every rule (what closing does, which
 * address may open, when a reminder is due) lives in the host; a shell carries out and reports, nothing more.
 *
 * A shell starts without a window (`startNativeShell`, `startBrowserShell`); the host asks for the one window
 * with `open` as soon as the server answers.
 */
export interface Shell {
  /** What this shell cannot do it says here, so that the host can answer "not available" at once. */
  readonly can: { window: boolean; tray: boolean; pickFiles: boolean; loginItem: boolean }

  /** Creates the one window and loads the interface; shown at its first paint unless `hidden`. */
  open(options: WindowOptions): Promise<void>
  /** Brings the window forward: restored when minimised, shown, focused. */
  show(): void
  hide(): void
  /** Also a window that is hidden, or was never shown: then it stands among the minimised ones. */
  minimize(): void
  setMaximized(on: boolean): void
  setFullScreen(on: boolean): void
  state(): WindowState

  /** Sends an event of the bridge to the page; dropped while there is no page. */
  emit<E extends EventName>(event: E, payload: Events[E]): void

  /**
   * Opens an address in the system browser. The host has checked it. Never waits, never throws; `failed` runs when it
   * turns out that no browser has taken it.
   */
  openAddress(address: string, failed?: () => void): void
  /** The paths picked in the OS's file chooser, in its order; none when the user cancels. */
  pickFiles(options: { title: string; filterName: string; extensions: readonly string[] }): Promise<string[]>
  /** Shows an OS notification. `onClick` runs at most once. False when the desktop cannot show any. */
  notify(notice: { title: string; body: string; onClick?: () => void }): Promise<boolean>
  /** Puts the one tray icon there, replaces it, or takes it away. */
  setTray(tray: Tray | null): void

  /**
   * The desktop's key store. Null or false also when it is locked or does not answer in time, so null never
   * means that nothing is stored.
   */
  readSecret(name: string): Promise<string | null>
  writeSecret(name: string, value: string): Promise<boolean>

  /** A fresh address to open in a browser; null where a window comes forward instead. */
  invitation(): string | null
  /** Closes window and tray and ends the shell's own process. `gone` is not reported for it. */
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
  /** A PNG of 32 by 32 pixels, shown at 16 by 16 on an ordinary screen. */
  icon: string
  tooltip: string
  /** The menu from top to bottom. */
  items: ({ id: string; label: string; onSelect: () => void } | 'separator')[]
  onClick: () => void
}

/** What the host gives a shell when it starts it. */
export interface ShellHandlers {
  /** A request of the page. Rejects only where the page is meant to see the failure. */
  call(operation: Operation, args: unknown[]): Promise<unknown>
  page: PageSource
  /**
   * Asked before every navigation of the page and every new window. The shell stops everything that is not
   * allowed and never opens a second window; the host itself opens outside addresses in the system browser.
   * Saving a file that the page made (a link with `download`) is no navigation: the shell lets the user save it.
   */
  navigate(request: { kind: 'navigate' | 'new-window'; from: string; to: string }): 'allow' | 'stop'
  /** The user or the OS asked to close the window. The shell leaves it open; the host answers with `hide` or `quit`. */
  closeAsked(): void
  /** After every maximise and restore, whatever caused it. */
  maximizedChanged(maximized: boolean): void
  /** The tray icon shows now, or does not: the desktop may have no tray, and may get or lose one at any time. */
  trayChanged(shown: boolean): void
  /** The machine woke from sleep. */
  resumed(): void
  /** No page is left to carry reminders (the last browser tab closed); a new one may come. */
  pageGone(): void
  /** The shell's own process ended without being asked to. */
  gone(): void
}

/** The interface's files, as the page may load them. */
export interface PageSource {
  /**
   * Answers a path such as "/index.html" or "/assets/index-x.js" (percent-encoded, as it stands in the address;
   * query and hash are ignored); null when there is no such file. "/" is the index, which comes with the API
   * address and the content policy written in.
   */
  read(path: string, extra?: PageExtras): Promise<PageFile | null>
  /**
   * Where the bytes of picked audio files come from: "http://127.0.0.1:<port>/<token>/", followed by the id.
   * Give it to the page's side of the bridge (`swapAudioAddresses`); the content policy names it already.
   */
  audioBase: string
  /** The REST API's address, which is another one when somebody else has its port at the next start. */
  apiBase: () => string
}

export interface PageExtras {
  /** Further sources of the policy's connect-src. */
  connect?: string[]
  /** Scripts of the shell's own that run before the page's. */
  scripts?: string[]
}

/** A file on disk, or a body where the host made or changed the text. */
export type PageFile = { type: string } & ({ file: string } | { body: string | Uint8Array })
