import { execFile, spawn } from 'node:child_process'
import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import type { Shell, ShellHandlers } from '../shell/port.ts'
import { serveAudio } from './audio.ts'
import { createLoginItem, registerApplication, type Launch } from './desktopEntry.ts'
import type { Folders } from '../shared/folders.ts'
import { createHost, type Host } from './host.ts'
import { claimInstance, type Launched } from './instance.ts'
import { createPageSource } from './page.ts'
import type { Install } from './release.ts'
import { findServer, startOwnServer, type Server } from './server.ts'

interface StartOptions extends Launched {
  /** Holds `dist` and `resources`. */
  root: string
  folders: Folders
  install: Install | null
  launch: Launch
  /** The server to use; without one Nuvra starts a server of its own. */
  apiUrl: string | undefined
  webAuthUrl: string | undefined
  /** A development server that serves the interface. */
  devServer: string | undefined
  startShell: (handlers: ShellHandlers) => Promise<Shell>
}

const REMOTE_SERVER_MS = 5_000
const QUIT_MS = 8_000

/** Brings everything up. Resolves once the interface loads, or once a Nuvra that runs already has taken over. */
export async function start(options: StartOptions): Promise<void> {
  const { root, folders, install, launch } = options
  let server: Server | undefined
  let shell: Shell | undefined
  let host: Host | undefined
  let ending = false
  let opened = () => {}
  const open = new Promise<void>((resolve) => (opened = resolve))

  async function takeSecond({ address, hidden }: Launched) {
    await open
    if (ending) throw new Error('Nuvra is about to end.')
    if (address) void host?.handleAuthCallback(address)
    if (!hidden) shell?.show()
    return shell?.invitation() ?? null
  }
  let close = () => {}

  async function end(code: number, restart = false) {
    if (ending) return
    ending = true
    opened()
    host?.prepareToQuit()
    const orderly = async () => {
      // The server last: the page saves what it holds before it goes.
      await shell?.quit()
      await server?.stop()
    }
    await Promise.race([orderly().catch(() => {}), sleep(QUIT_MS)])
    host?.installDownloaded()
    close()
    const [command = '', ...args] = launch.command
    if (restart) spawn(command, args, { detached: true, stdio: 'ignore' }).unref()
    process.exit(code)
  }
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.once(signal, () => void end(0))
  async function giveUp(reason: string) {
    // What ends along with Nuvra is no news.
    if (!ending) console.error(reason)
    await end(1)
  }

  let apiBase = ''
  let serverAway = () => false

  async function reachServer() {
    if (apiBase) {
      serverAway = await findServer(apiBase, REMOTE_SERVER_MS)
      return
    }
    const own = await startOwnServer({
      script: join(root, 'dist', 'server', 'main.js'),
      dataFolder: folders.data,
    })
    server = own
    apiBase = own.address
  }

  try {
    if (options.apiUrl) apiBase = webAddress(options.apiUrl).replace(/\/+$/, '')
    const webAuthUrl = options.webAuthUrl && webAddress(options.webAuthUrl)
    const launched = { address: options.address, hidden: options.hidden }
    const instance = await claimInstance(folders, launched, takeSecond)
    if (!instance.first) {
      if (instance.invitation === null) console.log('Nuvra is running already.')
      else invite(instance.invitation, install)
      return
    }
    close = instance.close
    try {
      mkdirSync(folders.data, { recursive: true, mode: 0o700 })
    } catch {
      // The server tells the page what its user must do first.
    }
    const audio = await serveAudio((id) => host?.audioPath(id))
    const page = createPageSource({
      folder: join(root, 'dist', 'renderer'),
      apiBase: () => apiBase,
      serverAway: () => serverAway(),
      dataFault: async () => (await server?.openData()) ?? null,
      audioBase: audio.base,
      devServer: options.devServer,
    })
    const rules = () => {
      if (!host) throw new Error('Nuvra has not started yet.')
      return host
    }
    const starting = options.startShell({
      page,
      call: (operation, args) => rules().call(operation, args),
      navigate: (request) => rules().navigate(request),
      closeAsked: () => rules().closeAsked(),
      maximizedChanged: (maximized) => rules().maximizedChanged(maximized),
      trayChanged: (shown) => host?.trayChanged(shown),
      resumed: () => host?.resumed(),
      pageGone: () => host?.pageGone(),
      gone: () => void giveUp('The window has ended unexpectedly.'),
    })
    // Asking a server elsewhere keeps this process busy at first, in which time the window's program starts already.
    const reached = apiBase ? starting.then(reachServer) : reachServer()
    const [current] = await Promise.all([starting, reached])
    shell = current
    host = createHost(current, {
      folders,
      resources: join(root, 'resources'),
      apiBase,
      ownServer: server !== undefined,
      webAuthUrl: webAuthUrl || `${apiBase}/auth.html`,
      loginItem: folders.desktop && createLoginItem(folders.desktop.autostart, launch),
      install,
      quit: (again) => void end(0, again === 'restart'),
    })
    await host.createWindow(options.hidden)
    opened()
    invite(current.invitation(), install)
    if (current.can.loginItem && folders.desktop)
      registerApplication(folders.desktop.applications, launch, install !== null)
  } catch (error) {
    await giveUp(`Nuvra cannot start: ${error instanceof Error ? error.message : String(error)}`)
  }
}

function webAddress(text: string): string {
  if (/^https?:\/\//i.test(text) && URL.canParse(text)) return text
  throw new Error(`"${text}" is no web address.`)
}

function invite(address: string | null, install: Install | null) {
  if (address === null) return
  console.log(`Open Nuvra in your browser: ${address}`)
  // An installed copy is started from the desktop's menu, where nobody sees what it prints.
  if (install && !process.stdout.isTTY) execFile('xdg-open', [address], () => {})
}
