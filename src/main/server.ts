import { fork, type ChildProcess } from 'node:child_process'
import { setTimeout as sleep } from 'node:timers/promises'
import { DATA_FAULT } from '../shared/exitCodes.ts'
import { connectionFault } from './connectionFault.ts'
import { createServerPort } from './serverPort.ts'
import { openSamePort } from './ports.ts'

export interface Server {
  /** The address of the REST API, without a trailing slash. */
  address: string
  /**
   * Tries to open the data again if that has failed. Resolves to a message that says what the user must do first, or to
   * null when the data is open.
   */
  openData(): Promise<string | null>
  stop(): Promise<void>
}

interface LocalServerOptions {
  script: string
  dataFolder: string
}

const RESTART_MS = [100, 5_000] as const

/**
 * Starts the local server and restarts it whenever it exits, always at the same address. Resolves when it is ready, or
 * when it cannot open its data.
 */
export async function startLocalServer({ script, dataFolder }: LocalServerOptions): Promise<Server> {
  const serverPort = createServerPort()
  const port = await openSamePort(dataFolder, 'server', serverPort.open)
  const address = `http://127.0.0.1:${port}`
  let child: ChildProcess
  let stopping = false
  let dataFault: string | null = null
  let opening: Promise<void> | null = null
  let restarting = false

  /**
   * Sets `dataFault` if the server cannot open its data, since the user can fix that. Rejects if it fails otherwise.
   */
  async function start(): Promise<void> {
    dataFault = null
    let errorOutput = ''
    let isReady = false
    const newChild = fork(script, {
      env: { ...process.env, NUVRA_HOST_ADDRESS: address, NUVRA_DATA_DIR: dataFolder },
      stdio: ['ignore', 'ignore', 'pipe', 'ipc'],
      // Ctrl+C in a terminal must only reach the host: the web page may still have changes to save.
      detached: true,
    })
    child = newChild
    newChild.stderr?.on('data', (chunk) => {
      if (isReady) process.stderr.write(chunk as Buffer)
      else errorOutput += String(chunk)
    })
    serverPort.forwardTo(newChild)
    isReady = await new Promise<boolean>((resolve) => {
      newChild
        .once('message', () => resolve(true))
        .once('close', () => resolve(false))
        .once('error', () => resolve(false))
    })
    if (isReady) {
      newChild.once('exit', () => void restart())
      return
    }
    serverPort.refuse()
    if (newChild.exitCode !== DATA_FAULT) throw new Error(errorOutput.trim().split('\n')[0])
    dataFault = errorOutput.trim()
  }

  /** Retries forever, since the window may contain changes that are not saved yet. */
  async function restart() {
    restarting = true
    for (let delay: number = RESTART_MS[0]; ; delay = Math.min(delay * 2, RESTART_MS[1])) {
      await sleep(delay)
      if (stopping) break
      const started = await start().then(
        () => true,
        () => false,
      )
      if (started && dataFault === null) break
    }
    restarting = false
  }

  async function reopen() {
    await start().catch(() => void restart())
    opening = null
  }

  await start()
  return {
    address,
    async openData() {
      if (dataFault !== null && !restarting) opening ??= reopen()
      await opening
      return dataFault
    },
    async stop() {
      stopping = true
      serverPort.close()
      if (child.exitCode !== null || child.signalCode !== null) return
      const ended = new Promise((resolve) => child.once('exit', resolve))
      child.kill('SIGTERM')
      await Promise.race([ended, sleep(3_000).then(() => child.kill('SIGKILL'))])
    },
  }
}

/**
 * Waits for a server on another machine, but only for `limit` ms, since a window with an error message is better than
 * none. Returns a function that says whether the server has still not responded. Prints the reason, and prints again
 * only when it changes.
 */
export async function waitForServer(address: string, limit: number): Promise<() => boolean> {
  let isDown = true
  async function findFault(): Promise<string | null> {
    try {
      const response = await fetch(new URL('/api/status/', address), { signal: AbortSignal.timeout(10_000) })
      const { origin } = new URL(response.url)
      // The web page may only send requests to the server's own address.
      if (origin !== new URL(address).origin) return `it redirects to ${origin}. Set NUVRA_API_URL to that`
      return response.ok ? null : `it answers with the error ${response.status}`
    } catch (error) {
      return connectionFault(error)
    }
  }
  async function search() {
    let lastFault: string | null = null
    for (let delay = 200; ; delay = Math.min(delay * 2, 5_000)) {
      const fault = await findFault()
      isDown = fault !== null
      if (!isDown) return
      if (fault !== lastFault) console.error(`Nuvra cannot reach the server ${address}: ${fault}`)
      lastFault = fault
      await sleep(delay)
    }
  }
  await Promise.race([search(), sleep(limit)])
  return () => isDown
}
