import type { EventName } from '../../bridge/contract.ts'
import type { Tray, WindowOptions, WindowState } from '../port.ts'

/** What the host asks of the program that owns the window. */
export interface WindowCalls {
  /** Comes first: the page's process starts while the host still has other things to do. */
  prepare(options: PageOptions): void
  open(options: WindowOptions): void
  show(): void
  hide(): void
  minimize(): void
  setMaximized(on: boolean): void
  setFullScreen(on: boolean): void
  emit(event: EventName, payload: unknown): void
  pickFiles(options: { title: string; filterName: string; extensions: readonly string[] }): Promise<string[]>
  /** Fails when the desktop shows no notices. */
  notify(id: number, title: string, body: string): Promise<void>
  setTray(tray: TrayLook | null): void
  readSecret(name: string): Promise<string | null>
  writeSecret(name: string, value: string): Promise<boolean>
  quit(): void
}

/** What that program asks of the host, and what it reports. */
export interface HostCalls {
  ready(): void
  /** A request of the page through the bridge. */
  call(operation: string, args: unknown[]): Promise<unknown>
  readFile(path: string): Promise<FileAnswer | null>
  navigate(kind: 'navigate' | 'new-window', from: string, to: string): 'allow' | 'stop'
  stateChanged(state: WindowState): void
  maximizedChanged(maximized: boolean): void
  closeAsked(): void
  notificationClicked(id: number): void
  trayClicked(): void
  trayItemChosen(id: string): void
  trayChanged(shown: boolean): void
  resumed(): void
}

export interface PageOptions {
  /** Where the page's storage lives. */
  dataFolder: string
  /** Whether the page's process can be locked in on this system. */
  sandbox: boolean
  platform: string
  audioBase: string
}

export type TrayLook = Pick<Tray, 'icon' | 'tooltip'> & {
  items: ({ id: string; label: string } | 'separator')[]
}

export type FileAnswer = { type: string } & ({ file: string } | { base64: string })
