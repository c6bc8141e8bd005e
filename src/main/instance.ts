import { createHash } from 'node:crypto'
import { mkdirSync, rmSync, statSync } from 'node:fs'
import { connect, createServer, type Server, type Socket } from 'node:net'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import type { Folders } from '../shared/folders.ts'

/** What a second launch hands over to the first. */
export interface Launched {
  /** A `nuvra:` address from the desktop. */
  address: string | null
  hidden: boolean
}

/** Answers a second launch with an address for its user to open, if any. Rejects while this one is on its way out. */
export type OnSecond = (launched: Launched) => Promise<string | null>

type Instance = { first: true; close: () => void } | { first: false; invitation: string | null }

const ANSWER_MS = 15_000
const PATIENCE_MS = 15_000
const RETRY_MS = 250
const LOCK_MS = 1_000

/** There is one Nuvra for each data folder: whoever listens on the folder's socket. */
export async function claimInstance(
  folders: Folders,
  launched: Launched,
  onSecond: OnSecond,
): Promise<Instance> {
  mkdirSync(folders.runtime, { recursive: true, mode: 0o700 })
  const name = createHash('sha256').update(folders.data).digest('hex').slice(0, 12)
  const path = join(folders.runtime, `nuvra-${name}.sock`)
  const until = Date.now() + PATIENCE_MS
  while (Date.now() < until) {
    const server = await listen(path, onSecond)
    if (server) return { first: true, close: () => server.close() }
    const reply = await handOver(path, launched)
    if (typeof reply === 'object') return { first: false, invitation: reply.invitation }
    if (reply === 'nobody') await removeStale(path)
    else await sleep(RETRY_MS)
  }
  throw new Error('Another Nuvra is running but does not answer.')
}

function listen(path: string, onSecond: OnSecond): Promise<Server | null> {
  const server = createServer({ allowHalfOpen: true }, (socket) => {
    socket.on('error', () => {})
    readAll(socket)
      .then(async (message) => {
        const invitation = await onSecond(JSON.parse(message) as Launched)
        socket.end(JSON.stringify({ invitation }))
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

/** Reads to the other side's end and leaves the own side open for an answer. */
function readAll(socket: Socket): Promise<string> {
  return new Promise((resolve) => {
    let text = ''
    socket.setEncoding('utf8').on('data', (chunk: string) => (text += chunk))
    socket.on('end', () => resolve(text)).on('close', () => resolve(text))
  })
}

/** "nobody" when no one listens there any more, "leaving" when whoever does is about to end. */
async function handOver(
  path: string,
  launched: Launched,
): Promise<{ invitation: string | null } | 'nobody' | 'leaving'> {
  const socket = await reach(path)
  if (!socket) return 'nobody'
  socket.setTimeout(ANSWER_MS, () => socket.destroy())
  socket.end(JSON.stringify(launched))
  try {
    return JSON.parse(await readAll(socket)) as { invitation: string | null }
  } catch {
    return 'leaving'
  }
}

/**
 * Takes away the socket of a Nuvra that was killed. Several launches may try at once: only who makes the lock looks,
 * and while the old file is there nobody else can begin to listen.
 */
async function removeStale(path: string) {
  const lock = `${path}.lock`
  try {
    mkdirSync(lock)
  } catch {
    await sleep(RETRY_MS / 5)
    // Held for moments only, unless its owner was killed too.
    const made = statSync(lock, { throwIfNoEntry: false })?.mtimeMs
    if (made !== undefined && Date.now() - made > LOCK_MS) rmSync(lock, { recursive: true, force: true })
    return
  }
  const socket = await reach(path)
  socket?.destroy()
  if (!socket) rmSync(path, { force: true })
  rmSync(lock, { recursive: true, force: true })
}

/** Null when nobody listens there. */
function reach(path: string): Promise<Socket | null> {
  const socket = connect(path)
  return new Promise((resolve) => {
    socket.once('connect', () => resolve(socket)).once('error', () => resolve(null))
  })
}
