import type { Shell } from '../shell/port.ts'
import type { LoginItem } from './desktopEntry.ts'
import type { Group } from './requests.ts'

interface System {
  requests: Group<'system'>
  /**
   * In background mode, hides or minimises the window and returns true. Otherwise returns false, and Nuvra should quit.
   */
  hideInsteadOfClose: () => boolean
  /**
   * Call this when the window starts hidden. If there turns out to be no tray icon, the window is minimised instead.
   */
  startHidden: () => void
  trayChanged: (shown: boolean) => void
  markQuitting: () => void
}

interface SystemOptions {
  /** Null in a trial run with its own data folder, which must not change the desktop's settings. */
  loginItem: LoginItem | null
  trayIcon: string
  isSignedOut: () => boolean
  quit: () => void
}

/** The settings that involve the desktop: start at login, and background mode with its tray icon. */
export function registerSystem(
  shell: Shell,
  { loginItem, trayIcon, isSignedOut, quit }: SystemOptions,
): System {
  let background = false
  let quitting = false
  let tray = false
  /** Whether the desktop shows the icon. */
  let isIconVisible = false
  /** Whether Nuvra has hidden or minimised the window, and the user has not brought it back yet. */
  let isHidden = false

  /** Without a tray icon the user could not bring back a hidden window. */
  function hideWindow() {
    isHidden = true
    if (isIconVisible) shell.hide()
    else shell.minimize()
  }

  function trayChanged(now: boolean) {
    if (quitting) return
    isIconVisible = tray && now
    shell.emit('system:tray-changed', isIconVisible)
    isHidden &&= !shell.state().visible
    if (isHidden) hideWindow()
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
    // The shell reports when a new icon is shown. If it was shown already, this line sends the event.
    if (!on || isIconVisible) trayChanged(on)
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
      // Without a tray icon, a signed-out user could not quit Nuvra any more. There are no reminders to wait for
      // either.
      if (!isIconVisible && isSignedOut()) return false
      hideWindow()
      return true
    },
    startHidden: () => void (isHidden = true),
    trayChanged,
    markQuitting() {
      quitting = true
      removeTray()
    },
  }
}
