import type { Shell } from '../shell/port.ts'
import type { LoginItem } from './desktopEntry.ts'
import type { Group } from './requests.ts'

interface System {
  requests: Group<'system'>
  /** True when the window was hidden and the close is to be cancelled. */
  hideInsteadOfClose: () => boolean
  markQuitting: () => void
  isBackground: () => boolean
}

interface SystemOptions {
  /** Null where there is no login to start at. */
  loginItem: LoginItem | null
  trayIcon: string
  quit: () => void
}

/** The user's choices that need the desktop: start at login, and keep running behind a tray icon. */
export function registerSystem(shell: Shell, { loginItem, trayIcon, quit }: SystemOptions): System {
  let background = false
  let quitting = false
  let tray = false

  function addTray() {
    if (tray || quitting) return
    tray = true
    shell.setTray({
      icon: trayIcon,
      tooltip: 'Nuvra',
      onClick: () => shell.show(),
      items: [
        { id: 'open', label: 'Open Nuvra', onSelect: () => shell.show() },
        'separator',
        { id: 'quit', label: 'Quit Nuvra', onSelect: quit },
      ],
    })
  }

  function removeTray() {
    if (tray) shell.setTray(null)
    tray = false
  }

  const startsAtLogin = () => shell.can.loginItem && (loginItem?.get() ?? false)

  return {
    requests: {
      'system:set-launch-at-login': (enabled) => {
        if (shell.can.loginItem) loginItem?.set(enabled === true)
        return startsAtLogin()
      },
      'system:get-launch-at-login': startsAtLogin,
      'system:set-background': (enabled) => {
        background = enabled === true && shell.can.tray
        if (background) addTray()
        else removeTray()
        return background
      },
    },
    hideInsteadOfClose() {
      if (!background || quitting) return false
      shell.hide()
      return true
    },
    markQuitting() {
      quitting = true
      removeTray()
    },
    isBackground: () => background,
  }
}
