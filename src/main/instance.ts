import { createHash } from 'node:crypto'
import { mkdirSync, rmSync, statSync } from 'node:fs'
import { connect, createServer, type Server, type Socket } from 'node:net'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import type { Folders } from '../shared/folders.ts'
import type { ServerVariables } from './desktopEntry.ts'

/** What a second launch sends to the running instance. */
export interface LaunchRequest {
  /** The `nuvra:` address that Nuvra was started with, if any. */
  address: string | null
  hidden: boolean
  /** The variables that its user has set. */
  variables?: ServerVariables
  /** The packaged version that was started. */
  release?: {
    version: string
    /** Its folder. */
    program: string
    launcher: string
    /** Whether its user has set NUVRA_API_URL. */
    choosesServer: boolean
  }
}

interface LaunchResponse {
  /** An address for the user of the second launch to open in a browser, if any. */
  invitation: string | null
  /** Why the running instance is not what the user of the second launch wants: another version, or another server. */
  refusal?: string
}

/** Handles a second launch. Rejects while this instance is quitting: the second launch then takes its place. */
export type OnSecondLaunch = (launched: LaunchRequest) => Promise<LaunchResponse>

type Instance = { first: true; close: () => void } | ({ first: false } & LaunchResponse)

const RESPONSE_TIMEOUT_MS = 15_000
/** An older version needs time to check whether this one can run, then to save and quit. */
const CLAIM_TIMEOUT_MS = 30_000
const RETRY_MS = 250
const LOCK_MS = 1_000

/** Makes sure that only one Nuvra runs for each data folder: the process that listens on the folder's socket. */
export async function claimInstance(
  folders: Folders,
  request: LaunchRequest,
  onSecondLaunch: OnSecondLaunch,
): Promise<Instance> {
  mkdirSync(folders.runtime, { recursive: true, mode: 0o700 })
  const name = createHash('sha256').update(folders.data).digest('hex').slice(0, 12)
  const path = join(folders.runtime, `nuvra-${name}.sock`)
  const until = Date.now() + CLAIM_TIMEOUT_MS
  while (Date.now() < until) {
    const server = await listen(path, onSecondLaunch)
    if (server) return { first: true, close: () => server.close() }
    const response = await sendRequest(path, request)
    if (typeof response === 'object') return { first: false, ...response }
    if (response === 'no-process') await removeStale(path)
    else await sleep(RETRY_MS)
  }
  throw new Error('Another Nuvra is running but does not answer.')
}

function listen(path: string, onSecondLaunch: OnSecondLaunch): Promise<Server | null> {
  const server = createServer({ allowHalfOpen: true }, (socket) => {
    socket.on('error', () => {})
    readAll(socket)
      .then(async (message) => {
        const response = await onSecondLaunch(JSON.parse(message) as LaunchRequest)
        socket.end(JSON.stringify(response))
      })
      .catch(() => socket.destroy())
  })
  return new Promise((resolve, reject) => {
    server.once('error', (error: NodeJS.ErrnoException) => {
      if (error.code === 'EADDRINUSE') resolve(null)
      else reject(error)
    })
    server.listen(path, () => resolve(server))
  })
}

/** Reads until the other side has finished sending. The socket stays open for a response. */
function readAll(socket: Socket): Promise<string> {
  return new Promise((resolve) => {
    let text = ''
    socket.setEncoding('utf8').on('data', (chunk: string) => (text += chunk))
    socket.on('end', () => resolve(text)).on('close', () => resolve(text))
  })
}

/**
 * Resolves to "no-process" if no process listens on the socket, and to "no-response" if the process does not respond,
 * which usually means that it is quitting.
 */
async function sendRequest(
  path: string,
  request: LaunchRequest,
): Promise<LaunchResponse | 'no-process' | 'no-response'> {
  const socket = await tryConnect(path)
  if (!socket) return 'no-process'
  socket.setTimeout(RESPONSE_TIMEOUT_MS, () => socket.destroy())
  socket.end(JSON.stringify(request))
  try {
    return JSON.parse(await readAll(socket)) as LaunchResponse
  } catch {
    return 'no-response'
  }
}

/**
 * Deletes the socket of an instance that was killed. Several launches may try this at once, so only the one that
 * creates the lock may check and delete it. While the old file exists, no process can start to listen.
 */
async function removeStale(path: string) {
  const lock = `${path}.lock`
  try {
    mkdirSync(lock)
  } catch {
    await sleep(RETRY_MS / 5)
    // The lock exists only for a moment, unless its owner was killed as well.
    const createdAt = statSync(lock, { throwIfNoEntry: false })?.mtimeMs
    if (createdAt !== undefined && Date.now() - createdAt > LOCK_MS)
      rmSync(lock, { recursive: true, force: true })
    return
  }
  const socket = await tryConnect(path)
  socket?.destroy()
  if (!socket) rmSync(path, { force: true })
  rmSync(lock, { recursive: true, force: true })
}

/** Resolves to null when no process listens on the socket. */
function tryConnect(path: string): Promise<Socket | null> {
  const socket = connect(path)
  return new Promise((resolve) => {
    socket.once('connect', () => resolve(socket)).once('error', () => resolve(null))
  })
}
