import type { Shell } from '../shell/port.ts'
import type { LoginItem } from './desktopEntry.ts'
import type { Group } from './requests.ts'

interface System {
  requests: Group<'system'>
  /** True when the window went out of the way and the close is to be cancelled. */
  hideInsteadOfClose: () => boolean
  /** The window starts out of the way; where it belongs shows once the page has told the user's choice. */
  startHidden: () => void
  trayChanged: (shown: boolean) => void
  markQuitting: () => void
}

interface SystemOptions {
  /** Null where there is no login to start at. */
  loginItem: LoginItem | null
  trayIcon: string
  isSignedOut: () => boolean
  quit: () => void
}

/** The user's choices that need the desktop: start at login, and keep running behind a tray icon. */
export function registerSystem(
  shell: Shell,
  { loginItem, trayIcon, isSignedOut, quit }: SystemOptions,
): System {
  let background = false
  let quitting = false
  let tray = false
  /** The desktop shows the icon. */
  let shown = false
  /** The window is out of the way, and was not brought back since. */
  let away = false

  /** Without an icon nobody would find a hidden window again. */
  function putAway() {
    away = true
    if (shown) shell.hide()
    else shell.minimize()
  }

  function trayChanged(now: boolean) {
    if (quitting) return
    shown = tray && now
    shell.emit('system:tray-changed', shown)
    away &&= !shell.state().visible
    if (away) putAway()
  }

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

  function setBackground(on: boolean) {
    background = on
    if (on) addTray()
    else removeTray()
    // A new icon is reported as soon as it shows, one that was there already is not.
    if (!on || shown) trayChanged(on)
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
        setBackground(enabled === true && shell.can.tray)
        return background
      },
      'system:quit': () => {
        if (shell.can.window) quit()
        return null
      },
    },
    hideInsteadOfClose() {
      if (!background || quitting) return false
      // Only a tray icon or a signed-in user's menu could end it then, and no reminder waits.
      if (!shown && isSignedOut()) return false
      putAway()
      return true
    },
    startHidden: () => void (away = true),
    trayChanged,
    markQuitting() {
      quitting = true
      removeTray()
    },
  }
}
