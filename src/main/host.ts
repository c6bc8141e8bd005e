import { join } from 'node:path'
import type { Shell, ShellHandlers } from '../shell/port.ts'
import { registerAuth, type Auth } from './auth.ts'
import type { LoginItem } from './desktopEntry.ts'
import type { Folders } from '../shared/folders.ts'
import { registerMedia } from './media.ts'
import type { Install } from './release.ts'
import { registerReminders } from './reminders.ts'
import { handleRequest } from './requests.ts'
import { registerSystem } from './system.ts'
import { createTokenFile } from './tokenFile.ts'
import { registerUpdater, type Updates } from './updates.ts'
import { registerWindow, type MainWindow } from './window.ts'

interface HostOptions {
  folders: Pick<Folders, 'data' | 'config'>
  resources: string
  apiBase: string
  /** Whether Nuvra has started the server itself. Its address may then change between starts. */
  isLocalServer: boolean
  webAuthUrl: string
  loginItem: LoginItem | null
  install: Install | null
  quit: (again?: 'restart') => void
}

export interface Host
  extends
    Omit<ShellHandlers, 'page' | 'ended'>,
    Pick<Auth, 'handleAuthCallback'>,
    Pick<MainWindow, 'createWindow'>,
    Pick<Updates, 'installDownloaded'> {
  /** Returns the path of an audio file that the user has picked. */
  audioPath: (id: string) => string | undefined
  /** Removes the tray icon and stops reminders and update checks. Closing the window no longer hides it. */
  prepareToQuit: () => void
}

/** Creates the host: all its rules, which are the same for every shell. */
export function createHost(shell: Shell, options: HostOptions): Host {
  const { folders, resources, apiBase, isLocalServer, webAuthUrl, loginItem, install, quit } = options
  const tokens = createTokenFile({
    tokenFile: join(folders.data, 'auth.bin'),
    keyFile: join(folders.config, 'key'),
    server: isLocalServer ? '' : apiBase,
    keyStore: shell,
  })
  const auth = registerAuth(shell, { tokens, apiBase, webAuthUrl })
  const media = registerMedia(shell, join(folders.data, 'media.json'))
  const reminders = registerReminders(shell)
  const system = registerSystem(shell, {
    loginItem,
    trayIcon: join(resources, 'tray.png'),
    isSignedOut: auth.isSignedOut,
    quit: () => quit(),
  })
  const window = registerWindow(shell, {
    icon: join(resources, 'icon.png'),
    hideInsteadOfClose: system.hideInsteadOfClose,
    quit: () => quit(),
  })
  const updates = registerUpdater(shell, { install, restart: () => quit('restart') })
  const requests = {
    ...auth.requests,
    ...media.requests,
    ...reminders.requests,
    ...system.requests,
    ...window.requests,
  }

  return {
    call: (operation, args) => handleRequest(requests, operation, args),
    navigate: window.navigate,
    closeRequested: window.closeRequested,
    maximizedChanged: window.maximizedChanged,
    trayChanged: system.trayChanged,
    resumed: reminders.resumed,
    // Without an open tab, no reminder can be shown. The next tab sends all reminders again.
    lastTabClosed: reminders.stopReminders,
    handleAuthCallback: auth.handleAuthCallback,
    createWindow(hidden) {
      if (hidden) system.startHidden()
      return window.createWindow(hidden)
    },
    installDownloaded: updates.installDownloaded,
    audioPath: media.pathOf,
    prepareToQuit() {
      system.markQuitting()
      reminders.stopReminders()
      updates.stop()
    },
  }
}
