import { execFile, spawn } from 'node:child_process'
import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import type { Shell, ShellHandlers } from '../shell/port.ts'
import { serveAudio } from './audio.ts'
import { createLoginItem, registerApplication, usesSameServer, type Launch } from './desktopEntry.ts'
import type { Folders } from '../shared/folders.ts'
import { createHost, type Host } from './host.ts'
import { claimInstance, type LaunchRequest } from './instance.ts'
import { createPageSource } from './pageSource.ts'
import { canRunHere, type Install } from './release.ts'
import { isNewer, linkVersion } from './updateFiles.ts'
import { waitForServer, startLocalServer, type Server } from './server.ts'

interface StartOptions extends Pick<LaunchRequest, 'address' | 'hidden'> {
  /** The folder that contains `dist` and `resources`. */
  root: string
  folders: Folders
  install: Install | null
  launch: Launch
  /** The address of a remote server. Without one, Nuvra starts its own. */
  apiUrl: string | undefined
  webAuthUrl: string | undefined
  /** The address of a development server that serves the interface. */
  devServer: string | undefined
  startShell: (handlers: ShellHandlers) => Promise<Shell>
}

const REMOTE_SERVER_MS = 5_000
const QUIT_MS = 8_000

/** Starts Nuvra. Resolves when the interface begins to load, or when a running instance has taken over. */
export async function start(options: StartOptions): Promise<void> {
  const { root, folders, install, launch } = options
  let server: Server | undefined
  let shell: Shell | undefined
  let host: Host | undefined
  let quitting = false
  /** False if this copy was made for another system. It then leaves everything to a copy that can run. */
  let isUsable = true
  let markOpen = () => {}
  const whenOpen = new Promise<void>((resolve) => (markOpen = resolve))

  async function handleSecondLaunch({ address, hidden, release, variables = {} }: LaunchRequest) {
    await whenOpen
    let refusal: string | undefined
    let title = `This is still Nuvra ${install?.version}`
    if (!isUsable) void quit(0)
    // A user who starts a newer version by hand wants to see that one.
    else if (!address && !hidden && install && release && isNewer(release.version, install.version)) {
      const canRun = await canRunHere(release.program)
      // Without this server, the newer version would open another, empty Nuvra. So it is started again, with the
      // variables of this process.
      if (canRun && options.apiUrl && !release.choosesServer && !quitting) {
        void quit(0, [release.launcher])
        return { invitation: null }
      }
      if (canRun) void quit(0)
      else {
        refusal = `Nuvra ${release.version} was made for another system, or a newer one, and cannot run here.`
        try {
          // It was unpacked over this version. The next start has to find this one again.
          if (release.launcher === install.launcher) linkVersion(install.folder, install.version)
        } catch {
          // The folder cannot be written to. The next start says that the newer version cannot run.
        }
      }
    } else if (!address && !hidden && !usesSameServer(launch.variables, variables)) {
      title = 'The server has not changed'
      refusal =
        'Nuvra is running already, with another server or certificate. Quit it first, then start it again.'
    }
    if (quitting) throw new Error('Nuvra is about to end.')
    if (address) void host?.handleAuthCallback(address)
    if (!hidden) shell?.show()
    if (refusal) void shell?.notify({ title, body: refusal })
    return { invitation: shell?.invitation() ?? null, ...(refusal && { refusal }) }
  }
  let close = () => {}

  /** `next` is the command to run afterwards, if any. */
  async function quit(code: number, next: readonly string[] = []) {
    if (quitting) return
    quitting = true
    markOpen()
    host?.prepareToQuit()
    const closeAll = async () => {
      // The server stops last: the web page saves its changes before it closes.
      await shell?.quit()
      await server?.stop()
    }
    await Promise.race([closeAll().catch(() => {}), sleep(QUIT_MS)])
    host?.installDownloaded()
    close()
    const [command, ...args] = next
    if (command) spawn(command, args, { detached: true, stdio: 'ignore' }).unref()
    process.exit(code)
  }
  // A second signal must not end this process while the web page saves: on Ctrl+C, npm sends another one.
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => void quit(0))
  async function quitWithError(reason: string) {
    // While Nuvra quits, other processes are expected to end.
    if (!quitting) console.error(reason)
    await quit(1)
  }

  let apiBase = ''
  let isServerDown = () => false

  async function reachServer() {
    if (apiBase) {
      isServerDown = await waitForServer(apiBase, REMOTE_SERVER_MS)
      return
    }
    const localServer = await startLocalServer({
      script: join(root, 'dist', 'server', 'main.js'),
      dataFolder: folders.data,
    })
    server = localServer
    apiBase = localServer.address
  }

  try {
    if (options.apiUrl) apiBase = serverAddress(options.apiUrl)
    const webAuthUrl = options.webAuthUrl && webAddress('NUVRA_AUTH_URL', options.webAuthUrl)
    const { address, hidden } = options
    const request: LaunchRequest = { address, hidden, variables: launch.variables }
    if (install) {
      const { version, launcher } = install
      request.release = { version, program: root, launcher, choosesServer: options.apiUrl !== undefined }
    }
    const instance = await claimInstance(folders, request, handleSecondLaunch)
    if (!instance.first) {
      if (instance.refusal) console.log(instance.refusal)
      else if (instance.invitation === null) console.log('Nuvra is running already.')
      invite(instance.invitation, install)
      return
    }
    close = instance.close
    try {
      mkdirSync(folders.data, { recursive: true, mode: 0o700 })
    } catch {
      // The server cannot use the folder either, and reports what the user must do.
    }
    const audio = await serveAudio((id) => host?.audioPath(id))
    const page = createPageSource({
      folder: join(root, 'dist', 'renderer'),
      apiBase: () => apiBase,
      isServerDown: () => isServerDown(),
      dataFault: async () => (await server?.openData()) ?? null,
      audioBase: audio.base,
      devServer: options.devServer,
    })
    const requireHost = () => {
      if (!host) throw new Error('Nuvra has not started yet.')
      return host
    }
    const starting = options.startShell({
      page,
      call: (operation, args) => requireHost().call(operation, args),
      navigate: (request) => requireHost().navigate(request),
      closeRequested: () => requireHost().closeRequested(),
      maximizedChanged: (maximized) => requireHost().maximizedChanged(maximized),
      trayChanged: (shown) => host?.trayChanged(shown),
      resumed: () => host?.resumed(),
      lastTabClosed: () => host?.lastTabClosed(),
      ended: () => void quitWithError('The window has ended unexpectedly.'),
    })
    // The first request to a remote server keeps this process busy for a while, so the window process starts before.
    const reached = apiBase ? starting.then(reachServer) : reachServer()
    const [current] = await Promise.all([starting, reached])
    shell = current
    if (install && (await server?.openData())) isUsable = await canRunHere(root)
    const desktop = isUsable ? folders.desktop : null
    const loginItem = desktop && createLoginItem(desktop.autostart, launch)
    host = createHost(current, {
      folders,
      resources: join(root, 'resources'),
      apiBase,
      isLocalServer: server !== undefined,
      webAuthUrl: webAuthUrl || `${apiBase}/auth.html`,
      loginItem,
      install,
      quit: (again) => void quit(0, again === 'restart' ? launch.command : []),
    })
    await host.createWindow(options.hidden)
    markOpen()
    invite(current.invitation(), install)
    // People who have unpacked a copy find it in the menu, even if Nuvra opens in their browser.
    if (desktop && (install || current.can.loginItem)) {
      registerApplication(desktop.applications, launch, install !== null)
    }
    if (current.can.loginItem) loginItem?.update(install !== null)
  } catch (error) {
    await quitWithError(`Nuvra cannot start: ${error instanceof Error ? error.message : String(error)}`)
  }
}

function webAddress(variable: string, text: string): string {
  if (/^https?:\/\//i.test(text) && URL.canParse(text)) return text
  throw new Error(`${variable} must look like https://nuvra.example.com, not “${text}”.`)
}

/** Returns the address without a trailing slash. */
function serverAddress(text: string): string {
  const address = webAddress('NUVRA_API_URL', text).replace(/\/+$/, '')
  const { origin, href } = new URL(address)
  if (href === `${origin}/`) return address
  throw new Error(`NUVRA_API_URL must end after the server's name or port: ${origin}`)
}

function invite(address: string | null, install: Install | null) {
  if (address === null) return
  console.log(`Open Nuvra in your browser: ${address}`)
  // If an installed copy was started from the desktop's menu, nobody sees the printed address.
  if (install && !process.stdout.isTTY) execFile('xdg-open', [address], () => {})
}
