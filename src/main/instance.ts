import { createHash } from 'node:crypto'
import { mkdirSync, renameSync, rmSync } from 'node:fs'
import { connect, createServer, type Server, type Socket } from 'node:net'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import type { Folders } from './folders.ts'

/** What a second launch hands over to the first. */
export interface Launched {
  /** A `nuvra:` address from the desktop. */
  address: string | null
  hidden: boolean
}

/** Answers a second launch with a line for its user, if any. Rejects while this one is on its way out. */
export type OnSecond = (launched: Launched) => Promise<string | null>

export type Instance = { first: true; close: () => void } | { first: false; say: string | null }

const ANSWER_MS = 15_000
const RETRIES = 40
const RETRY_MS = 250

/** There is one Nuvra for each data folder: whoever listens on the folder's socket. */
export async function claimInstance(
  folders: Folders,
  launched: Launched,
  onSecond: OnSecond,
): Promise<Instance> {
  mkdirSync(folders.runtime, { recursive: true, mode: 0o700 })
  const name = createHash('sha256').update(folders.data).digest('hex').slice(0, 12)
  const path = join(folders.runtime, `nuvra-${name}.sock`)
  for (let attempt = 0; attempt < RETRIES; attempt++) {
    const server = await listen(path, onSecond)
    if (server) return { first: true, close: () => server.close() }
    const reply = await handOver(path, launched)
    if (typeof reply === 'object') return { first: false, say: reply.say }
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
        const say = await onSecond(JSON.parse(message) as Launched)
        socket.end(JSON.stringify({ say }))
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
): Promise<{ say: string | null } | 'nobody' | 'leaving'> {
  const socket = connect(path)
  const connected = await new Promise<boolean>((resolve) => {
    socket.once('connect', () => resolve(true)).once('error', () => resolve(false))
  })
  if (!connected) return 'nobody'
  socket.setTimeout(ANSWER_MS, () => socket.destroy())
  socket.end(JSON.stringify(launched))
  try {
    return JSON.parse(await readAll(socket)) as { say: string | null }
  } catch {
    return 'leaving'
  }
}

/**
 * Takes away the socket of a Nuvra that was killed. Two launches may try at once, so the file is moved first, which
 * only one can do, and put back if it turns out that someone listens there by now.
 */
async function removeStale(path: string) {
  const aside = `${path}.${process.pid}`
  try {
    renameSync(path, aside)
  } catch {
    return
  }
  const socket = connect(aside)
  const alive = await new Promise<boolean>((resolve) => {
    socket.once('connect', () => resolve(true)).once('error', () => resolve(false))
  })
  socket.destroy()
  if (alive) renameSync(aside, path)
  else rmSync(aside, { force: true })
}
