import type { EventName, Events, Operation } from '../bridge/contract.ts'

/**
 * What the host may ask of a desktop shell, and what a shell reports. Every rule (what closing does, which
 * address may open, when a reminder is due) lives in the host; a shell carries out and reports, nothing more.
 */
export interface Shell {
  readonly kind: 'native' | 'browser'
  /** What this shell cannot do it says here, so that the host can answer "not available" at once. */
  readonly can: { window: boolean; tray: boolean; pickFiles: boolean; loginItem: boolean }

  /** Creates the one window and loads the interface. */
  open(options: WindowOptions): Promise<void>
  show(): void
  hide(): void
  minimize(): void
  setMaximized(on: boolean): void
  setFullScreen(on: boolean): void
  state(): WindowState

  /** Sends an event of the bridge to the page; dropped while there is no page. */
  emit<E extends EventName>(event: E, payload: Events[E]): void

  pickFiles(options: { title: string; extensions: string[] }): Promise<string[]>
  /** Shows an OS notification. `onClick` runs at most once. False when the desktop cannot show any. */
  notify(notice: { title: string; body: string; onClick?: () => void }): Promise<boolean>
  setTray(tray: Tray | null): void

  /** The desktop's key store. Null or false also when it is locked or does not answer in time. */
  readSecret(name: string): Promise<string | null>
  writeSecret(name: string, value: string): Promise<boolean>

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
  exists: boolean
  visible: boolean
  maximized: boolean
  fullScreen: boolean
}

export interface Tray {
  icon: string
  tooltip: string
  items: { id: string; label: string; onSelect: () => void }[]
  onClick: () => void
}

/** What the host gives a shell when it starts it. */
export interface ShellHandlers {
  /** A request of the page. */
  call(operation: Operation, args: unknown[]): Promise<unknown>
  /** A file of the interface, already resolved and checked. */
  page: PageSource
  /** Asked before every navigation and new window; the shell stops everything that is not allowed. */
  navigate(request: { kind: 'navigate' | 'new-window'; from: string; to: string }): 'allow' | 'stop'
  closeAsked(): void
  maximizedChanged(maximized: boolean): void
  resumed(): void
  /** The shell is gone (its process ended, the last connection closed for good). */
  gone(): void
}

export interface PageSource {
  /** The interface's output folder. */
  folder: string
  /** `index.html` with the API address and the content policy written in. */
  index(extra: { mediaSource?: string; connectSource?: string }): Promise<string>
  /** Where the bytes of picked audio files are served, on this machine only. */
  audioBase(): string
}
