import type { Shell, Tray, WindowState } from '../src/shell/port.ts'

/** A shell for tests, which only records what it is called for. */
interface FakeShell extends Shell {
  /** The calls in their order, such as "show" or "open https://…". */
  log: string[]
  events: { event: string; payload: unknown }[]
  notices: { title: string; body: string; onClick?: () => void }[]
  tray: Tray | null
  window: WindowState
  chosen: string[]
  /** Reports that no browser has opened the last address. */
  notOpened: (() => void) | undefined
  secrets: Map<string, string> | 'locked' | 'none'
}

export function fakeShell(can: Partial<Shell['can']> = {}): FakeShell {
  const turn = (text: string, visible: boolean) => () => {
    shell.log.push(text)
    shell.window.visible = visible
  }
  const shell: FakeShell = {
    can: { window: true, tray: true, pickFiles: true, loginItem: true, ...can },
    log: [],
    events: [],
    notices: [],
    tray: null,
    window: { visible: true, maximized: false, fullScreen: false },
    chosen: [],
    notOpened: undefined,
    secrets: new Map(),
    open({ hidden }) {
      shell.log.push(hidden ? 'open hidden' : 'open')
      return Promise.resolve()
    },
    show: turn('show', true),
    hide: turn('hide', false),
    minimize: turn('minimize', false),
    setMaximized: (on) => (shell.window.maximized = on),
    setFullScreen: (on) => (shell.window.fullScreen = on),
    state: () => shell.window,
    emit: (event, payload) => shell.events.push({ event, payload }),
    openAddress(address, failed) {
      shell.log.push(`open ${address}`)
      shell.notOpened = failed
    },
    pickFiles: () => Promise.resolve(shell.chosen),
    notify(notice) {
      shell.notices.push(notice)
      return Promise.resolve(true)
    },
    setTray: (tray) => (shell.tray = tray),
    readSecret: (name) =>
      Promise.resolve(shell.secrets instanceof Map ? (shell.secrets.get(name) ?? null) : null),
    writeSecret(name, value) {
      if (!(shell.secrets instanceof Map)) return Promise.resolve(false)
      shell.secrets.set(name, value)
      return Promise.resolve(true)
    },
    invitation: () => null,
    quit() {
      shell.log.push('quit')
      return Promise.resolve()
    },
  }
  return shell
}
