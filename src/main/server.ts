import { fork, type ChildProcess } from 'node:child_process'
import { createServer, type Server as Listener } from 'node:net'
import { setTimeout as sleep } from 'node:timers/promises'
import { DATA_FAULT } from '../shared/exitCodes.ts'
import { openSamePort } from './ports.ts'

export interface Server {
  /** The REST API's address, without a slash at its end. */
  address: string
  /** Tries again when the data could not be opened. Gives what its owner must do first, null once it is open. */
  openData(): Promise<string | null>
  stop(): Promise<void>
}

interface OwnServerOptions {
  script: string
  dataFolder: string
}

const RESTART_MS = [100, 5_000] as const

/** Starts the server of this machine and keeps it running, always at the same address. Resolves once it answers. */
export async function startOwnServer({ script, dataFolder }: OwnServerOptions): Promise<Server> {
  let child: ChildProcess
  let stopping = false
  let complaint = ''
  let dataFault: string | null = null
  /** Keeps the port for as long as the data cannot be opened: the page knows no other. */
  let holder: Listener | null = null
  let opening: Promise<void> | null = null
  let restarting = false

  /** False when the port is taken. Rejects when the server cannot start at all, whatever its user does. */
  async function start(port: number): Promise<boolean> {
    holder?.close()
    dataFault = holder = null
    if (!(await isFree(port))) return false
    let listening = false
    complaint = ''
    child = fork(script, {
      env: { ...process.env, NUVRA_SERVER_PORT: String(port), NUVRA_DATA_DIR: dataFolder },
      stdio: ['ignore', 'ignore', 'pipe', 'ipc'],
      // Ctrl+C in a terminal is for the host alone: the page may still have something to save.
      detached: true,
    })
    child.stderr?.on('data', (chunk) => {
      if (listening) process.stderr.write(chunk as Buffer)
      else complaint += String(chunk)
    })
    const own = child
    listening = await new Promise<boolean>((resolve) => {
      own
        .once('message', () => resolve(true))
        .once('close', () => resolve(false))
        .once('error', () => resolve(false))
    })
    if (own.exitCode === DATA_FAULT) {
      dataFault = complaint.trim()
      holder = await hold(port)
      return holder !== null
    }
    if (listening) own.once('exit', () => void restart(port))
    else if (!complaint.includes('EADDRINUSE')) throw new Error(complaint.trim().split('\n')[0])
    return listening
  }

  /** Never gives up: the window may hold what the user has just typed. */
  async function restart(port: number) {
    restarting = true
    for (let delay: number = RESTART_MS[0]; ; delay = Math.min(delay * 2, RESTART_MS[1])) {
      await sleep(delay)
      if (stopping || ((await start(port).catch(() => false)) && dataFault === null)) break
    }
    restarting = false
  }

  async function reopen() {
    if (!(await start(port).catch(() => false))) void restart(port)
    opening = null
  }

  const port = await openSamePort(dataFolder, 'server', start)
  return {
    address: `http://127.0.0.1:${port}`,
    async openData() {
      if (dataFault !== null && !restarting) opening ??= reopen()
      await opening
      return dataFault
    },
    async stop() {
      stopping = true
      if (child.exitCode !== null || child.signalCode !== null) return
      const ended = new Promise((resolve) => child.once('exit', resolve))
      child.kill('SIGTERM')
      await Promise.race([ended, sleep(3_000).then(() => child.kill('SIGKILL'))])
    },
  }
}

/** Quicker to find out than by starting a server in vain. */
async function isFree(port: number) {
  const probe = await hold(port)
  if (probe) await new Promise((resolve) => probe.close(resolve))
  return probe !== null
}

/** Null when the port is taken. */
function hold(port: number) {
  return new Promise<Listener | null>((resolve) => {
    const listener = createServer((socket) => socket.destroy()).once('error', () => resolve(null))
    listener.listen(port, '127.0.0.1', () => resolve(listener))
  })
}

/**
 * Waits until a server on another machine answers, but not for ever: a window that never comes says nothing. Answers a
 * function that tells whether the server is still away.
 */
export async function findServer(address: string, limit: number): Promise<() => boolean> {
  let away = true
  async function search() {
    for (let delay = 200; ; delay = Math.min(delay * 2, 5_000)) {
      try {
        const reply = await fetch(new URL('/api/status/', address), { signal: AbortSignal.timeout(10_000) })
        away = !reply.ok
      } catch {
        // Not there yet.
      }
      if (!away) return
      await sleep(delay)
    }
  }
  await Promise.race([search(), sleep(limit)])
  return () => away
}
