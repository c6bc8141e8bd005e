import type { EventName } from '../../bridge/contract.ts'
import type { Tray, WindowOptions, WindowState } from '../port.ts'

/** What the host can call in the window process. */
export interface WindowCalls {
  /** Called first: the web process then starts while the host is still busy. */
  prepare(options: PageOptions): void
  open(options: WindowOptions): void
  show(): void
  hide(): void
  minimize(): void
  setMaximized(on: boolean): void
  setFullScreen(on: boolean): void
  emit(event: EventName, payload: unknown): void
  pickFiles(options: { title: string; filterName: string; extensions: readonly string[] }): Promise<string[]>
  /** Rejects if the desktop cannot show notifications. */
  notify(id: number, title: string, body: string): Promise<void>
  setTray(tray: TrayOptions | null): void
  readSecret(name: string): Promise<string | null>
  writeSecret(name: string, value: string): Promise<boolean>
  quit(): void
}

/** What the window process can call in the host. */
export interface HostCalls {
  ready(): void
  /** Passes on a request of the web page. */
  call(operation: string, args: unknown[]): Promise<unknown>
  readFile(path: string): Promise<FileAnswer | null>
  navigate(kind: 'navigate' | 'new-window', from: string, to: string): 'allow' | 'stop'
  stateChanged(state: WindowState): void
  maximizedChanged(maximized: boolean): void
  closeRequested(): void
  notificationClicked(id: number): void
  trayClicked(): void
  trayItemChosen(id: string): void
  trayChanged(shown: boolean): void
  resumed(): void
}

export interface PageOptions {
  /** The folder for the web page's storage. */
  dataFolder: string
  /** Whether this system allows a sandbox for the web process. */
  sandbox: boolean
  platform: string
  audioBase: string
}

export type TrayOptions = Pick<Tray, 'icon' | 'tooltip'> & {
  items: ({ id: string; label: string } | 'separator')[]
}

export type FileAnswer = { type: string } & ({ file: string } | { base64: string })
