/*
 * Connects the page server with the list of open tabs and presents both as one shell. Requests for
 * files go through `read`, which either returns a file of the interface that loads the bridge
 * script, or builds that script. Sockets that passed the proof go to `pages`, which carries
 * events, notices and addresses to the tabs. The server already listens when the shell is
 * returned, but it holds requests until `open` has been called.
 */
import { swapAudioAddresses } from '../../bridge/audio.ts'
import { createBridge } from '../../bridge/createBridge.ts'
import type { PageFile, Shell, ShellHandlers } from '../port.ts'
import { servePages, type PageServerOptions } from './http.ts'
import { connectPage } from './connectPage.ts'
import { createPages } from './pages.ts'
import { createProver } from './proof.ts'

type BrowserOptions = Pick<PageServerOptions, 'secret' | 'openPort' | 'missingPackages'>

const SCRIPT_PATH = '/nuvra-bridge.js'

/** Shows the interface in a browser on this machine. The address that Nuvra prints gives access. */
export async function startBrowserShell(handlers: ShellHandlers, options: BrowserOptions): Promise<Shell> {
  const pages = createPages(handlers)
  const { apiBase } = handlers.page
  let open = () => {}
  const ready = new Promise<void>((resolve) => (open = resolve))

  async function read(path: string, address: string, key?: string): Promise<PageFile | null> {
    if (path !== SCRIPT_PATH) {
      // Browsers do not send the part after `#`, so the key stays out of the request and `path`
      // still equals SCRIPT_PATH.
      const script = key ? `${SCRIPT_PATH}#${key}` : SCRIPT_PATH
      return handlers.page.read(path, { scripts: [script], connect: [address] })
    }
    const settings = [address, apiBase(), process.platform].map((value) => JSON.stringify(value)).join(', ')
    // The browser runs the source text of these functions, so they must not use anything from
    // their modules.
    const script = [
      `(${swapAudioAddresses.toString()})(${JSON.stringify(handlers.page.audioBase)})`,
      `(${connectPage.toString()})(${createBridge.toString()}, ${createProver.toString()}, ${settings})`,
    ]
    return { type: 'text/javascript; charset=utf-8', body: script.join(';\n') }
  }

  const server = await servePages({ ...options, ready, read, apiBase, onPage: pages.add })
  const noop = () => {}
  return {
    can: { window: false, tray: false, pickFiles: false, loginItem: false },
    open() {
      open()
      return Promise.resolve()
    },
    show: noop,
    hide: noop,
    minimize: noop,
    setMaximized: noop,
    setFullScreen: noop,
    setTray: noop,
    state: () => ({ visible: pages.hasOpenTab(), maximized: false, fullScreen: false }),
    emit: (event, payload) => pages.broadcast({ kind: 'event', event, payload }),
    openAddress: pages.openAddress,
    pickFiles: () => Promise.resolve([]),
    notify: pages.notify,
    readSecret: () => Promise.resolve(null),
    writeSecret: () => Promise.resolve(false),
    invitation: server.invite,
    async quit() {
      pages.end()
      await server.close()
    },
  }
}
