import type { Shell, ShellHandlers } from '../shell/port.ts'
import type { Group } from './requests.ts'

export interface MainWindow {
  requests: Group<'window'>
  createWindow: (hidden: boolean) => Promise<void>
  navigate: ShellHandlers['navigate']
  closeRequested: () => void
  maximizedChanged: (maximized: boolean) => void
}

interface WindowRules {
  icon: string
  hideInsteadOfClose: () => boolean
  quit: () => void
}

/** The rules of the window: its size, what closing it does, and which addresses open in the system browser. */
export function registerWindow(shell: Shell, { icon, hideInsteadOfClose, quit }: WindowRules): MainWindow {
  function closeRequested() {
    if (!hideInsteadOfClose()) quit()
  }

  function toggle(state: 'maximized' | 'fullScreen', set: (on: boolean) => void) {
    if (!shell.can.window) return false
    const on = !shell.state()[state]
    set(on)
    return on
  }

  return {
    requests: {
      'window:minimize': () => {
        shell.minimize()
        return null
      },
      'window:toggle-maximize': () => toggle('maximized', (on) => shell.setMaximized(on)),
      'window:close': () => {
        if (shell.can.window) closeRequested()
        return null
      },
      'window:is-maximized': () => shell.state().maximized,
      'window:toggle-full-screen': () => toggle('fullScreen', (on) => shell.setFullScreen(on)),
      'window:is-full-screen': () => shell.state().fullScreen,
    },
    createWindow: (hidden) =>
      shell.open({
        width: 1280,
        height: 800,
        minWidth: 1024,
        minHeight: 640,
        background: '#171717',
        icon,
        hidden,
      }),
    navigate({ kind, from, to }) {
      if (kind === 'navigate' && isSamePage(from, to)) return 'allow'
      if (isOpenable(to)) shell.openAddress(to)
      return 'stop'
    },
    closeRequested,
    maximizedChanged: (maximized) => shell.emit('window:maximized-changed', maximized),
  }
}

/**
 * Whether a navigation stays on the web page: a reload, or another hash. Custom schemes have no `origin`, so its parts
 * are compared.
 */
function isSamePage(from: string, to: string) {
  if (!URL.canParse(from) || !URL.canParse(to)) return false
  const [here, there] = [new URL(from), new URL(to)]
  return here.protocol === there.protocol && here.host === there.host && here.pathname === there.pathname
}

/** Only web addresses open in the system browser. Others could open files or start programs. */
function isOpenable(address: string) {
  return URL.canParse(address) && ['http:', 'https:'].includes(new URL(address).protocol)
}
