/*
 * Runs the window in a process of its own and offers it to the program as a `Shell`. Calls travel
 * as messages through the peer, and messages from the window process end up in `handlers`.
 * Functions cannot be sent, so the callbacks of notifications and tray entries stay here and are
 * found again by id. Starting waits for 'ready', and `open` also waits until 'prepare' has been
 * sent.
 */
import { spawn } from 'node:child_process'
import { join } from 'node:path'
import type { Operation } from '../../bridge/contract.ts'
import type { Shell, ShellHandlers, Tray, WindowState } from '../port.ts'
import { createPeer } from './peer.ts'
import { canSandbox, startProgram } from './program.ts'
import type { HostCalls, WindowCalls } from './protocol.ts'

export { nativeShellAvailable } from './available.ts'

interface NativeOptions {
  /** The user's data folder. The web page's storage has its own folder there. */
  dataFolder: string
  /** The script of the window process, if it is not in its usual place. */
  script?: string
}

/** Starts the window process. The window itself is created by `open`. */
export async function startNativeShell(handlers: ShellHandlers, options: NativeOptions): Promise<Shell> {
  const clicks = new Map<number, () => void>()
  let state: WindowState = { visible: false, maximized: false, fullScreen: false }
  let tray: Tray | null = null
  let lastNotice = 0
  let quitting = false
  // Replaced further down without an `await` in between, so the real function is in place before
  // the process can report.
  let ready = () => {}

  // The peer and the program need each other. `program` is only read when a line is written, which
  // happens after it has been assigned.
  const window = createPeer<WindowCalls, HostCalls>(
    {
      ready: () => ready(),
      call: (operation, args) => handlers.call(operation as Operation, args),
      // Messages are text, so contents held in memory are sent as base64: the bytes of "Hi" become
      // "SGk=". A missing file or a result with `file` passes unchanged.
      async readFile(path) {
        const file = await handlers.page.read(path)
        if (!file || 'file' in file) return file
        return { type: file.type, base64: Buffer.from(file.body).toString('base64') }
      },
      navigate: (kind, from, to) => handlers.navigate({ kind, from, to }),
      stateChanged: (now) => void (state = now),
      maximizedChanged: (maximized) => handlers.maximizedChanged(maximized),
      closeRequested: () => handlers.closeRequested(),
      notificationClicked(id) {
        const click = clicks.get(id)
        // Removed before the call, so that a notification's callback runs at most once.
        clicks.delete(id)
        click?.()
      },
      trayClicked: () => tray?.onClick(),
      trayItemChosen(id) {
        // Searches the current entries, so a late choice from a replaced menu does nothing if its
        // id is gone.
        for (const item of tray?.items ?? []) if (item !== 'separator' && item.id === id) item.onSelect()
      },
      trayChanged: (shown) => handlers.trayChanged(shown),
      resumed: () => handlers.resumed(),
    },
    (line) => program.write(line),
  )
  const program = startProgram(
    options.script ?? join(import.meta.dirname, '../shell/shell.js'),
    window.receive,
  )
  void program.ended.then(window.end)
  const prepared = canSandbox().then((sandbox) =>
    window.send('prepare', {
      dataFolder: join(options.dataFolder, 'window'),
      sandbox,
      platform: process.platform,
      audioBase: handlers.page.audioBase,
    }),
  )

  await new Promise<void>((resolve, reject) => {
    ready = resolve
    // Has no effect once 'ready' has resolved the promise.
    void program.ended.then(() => reject(new Error('The window could not start.')))
  })
  // Attached only after a successful start. A failed start therefore rejects and does not also
  // call `handlers.ended`.
  void program.ended.then(() => {
    state = { visible: false, maximized: false, fullScreen: false }
    if (!quitting) handlers.ended()
  })

  return {
    can: { window: true, tray: true, pickFiles: true, loginItem: true },
    async open(windowOptions) {
      await prepared
      await window.request('open', windowOptions)
    },
    show: () => window.send('show'),
    hide: () => window.send('hide'),
    minimize: () => window.send('minimize'),
    setMaximized(on) {
      // Set at once, so that `state` is already right before the window process confirms it with
      // 'stateChanged'.
      state = { ...state, maximized: on }
      window.send('setMaximized', on)
    },
    setFullScreen(on) {
      state = { ...state, fullScreen: on }
      window.send('setFullScreen', on)
    },
    state: () => state,
    emit: (event, payload) => window.send('emit', event, payload),
    openAddress(address, onFailed) {
      const opener = spawn('xdg-open', [address], { stdio: 'ignore', detached: true })
      opener.on('error', () => onFailed?.())
      // `xdg-open` may run for as long as the browser does.
      opener.on('exit', (code) => code !== 0 && onFailed?.())
      opener.unref()
    },
    pickFiles: (request) => window.request('pickFiles', request).catch(() => []),
    async notify({ title, body, onClick }) {
      const id = ++lastNotice
      // Stored before the request, since the click could arrive before the answer.
      if (onClick) clicks.set(id, onClick)
      try {
        await window.request('notify', id, title, body)
        return true
      } catch {
        clicks.delete(id)
        return false
      }
    },
    setTray(next) {
      // Keeps the callbacks here, while only ids and labels are sent. Null removes the icon.
      tray = next
      const items =
        next?.items.map((item) => (item === 'separator' ? item : { id: item.id, label: item.label })) ?? []
      window.send('setTray', next && { icon: next.icon, tooltip: next.tooltip, items })
    },
    readSecret: (name) => window.request('readSecret', name).catch(() => null),
    writeSecret: (name, value) => window.request('writeSecret', name, value).catch(() => false),
    invitation: () => null,
    async quit() {
      // Must be set first, or the end of the process would be reported as unexpected.
      quitting = true
      window.send('quit')
      // Longer than the two seconds that the window process gives the web page for saving, so the
      // kill only hits a process that hangs.
      const timeout = setTimeout(program.kill, 3000)
      await program.ended
      clearTimeout(timeout)
    },
  }
}
