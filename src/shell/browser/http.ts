import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto'
import { once } from 'node:events'
import { readFile } from 'node:fs/promises'
import { createServer, type Server } from 'node:http'
import websocket, { type WebSocket } from '@fastify/websocket'
import Fastify from 'fastify'
import type { PageFile } from '../port.ts'

export interface PageServerOptions {
  /** Signs the cookie, so that a browser stays known from start to start. */
  secret: Buffer
  /** Finds the port that this user's browser knows already; `open` answers whether it could be taken. */
  openPort: (open: (port: number) => Promise<boolean>) => Promise<number>
  /** Requests wait for it. */
  ready: Promise<void>
  read: (path: string, host: string) => Promise<PageFile | null>
  onPage: (socket: WebSocket) => void
}

interface PageServer {
  /** An address that lets one browser in, once. */
  invite: () => string
  close: () => Promise<void>
}

export const SOCKET_PATH = '/nuvra-bridge'
/** How many invitations may wait for their use. */
const MAX_KEYS = 20
const YEAR = 365 * 24 * 60 * 60

/** Serves the interface on this machine to whoever has been invited, and to nobody else's pages. */
export async function servePages(options: PageServerOptions): Promise<PageServer> {
  const server = createServer()
  const port = await options.openPort((candidate) => listen(server, candidate))
  const host = `127.0.0.1:${port}`
  const origin = `http://${host}`
  // Cookies know no ports: another Nuvra on this machine must not take over this one's.
  const cookie = `nuvra-${port}=${createHmac('sha256', options.secret).update(host).digest('base64url')}`
  const keys = new Set<string>()

  const app = Fastify({
    serverFactory: (handler) => server.on('request', handler),
    forceCloseConnections: true,
  })
  await app.register(websocket)

  app.addHook('onRequest', async (request, reply) => {
    await options.ready
    const { headers } = request
    reply.headers({
      'referrer-policy': 'no-referrer',
      'x-content-type-options': 'nosniff',
      'x-frame-options': 'DENY',
      'cross-origin-resource-policy': 'same-origin',
    })
    const foreign = headers.host !== host || (headers.origin ?? origin) !== origin
    if (foreign) return reply.code(403).send('Only Nuvra on this machine may be here.')

    const { key } = request.query as { key?: unknown }
    if (typeof key === 'string' && keys.delete(key)) {
      return reply
        .header('set-cookie', `${cookie}; Path=/; Max-Age=${YEAR}; HttpOnly; SameSite=Strict`)
        .redirect('/', 303)
    }
    if (!(headers.cookie ?? '').split(/; */).some((sent) => isSame(sent, cookie))) {
      return reply
        .code(403)
        .send('This browser has not been let in yet. Start Nuvra again: it prints a new address to open.')
    }
    return key === undefined ? undefined : reply.redirect('/', 303)
  })

  app.get(SOCKET_PATH, { websocket: true }, (socket) => options.onPage(socket))

  app.get('/*', async (request, reply) => {
    const file = await options.read(request.url, host)
    if (!file) return reply.code(404).send('There is no such page.')
    // Names in this folder change with their content.
    const lasting = 'file' in file && request.url.startsWith('/assets/')
    reply.header('cache-control', lasting ? `private, max-age=${YEAR}, immutable` : 'no-cache')
    const body = 'file' in file ? await readFile(file.file) : Buffer.from(file.body)
    return reply.type(file.type).send(body)
  })
  await app.ready()

  return {
    invite() {
      const key = randomBytes(18).toString('base64url')
      keys.add(key)
      for (const old of keys) if (keys.size > MAX_KEYS) keys.delete(old)
      return `${origin}/?key=${key}`
    },
    close: () => app.close(),
  }
}

async function listen(server: Server, port: number): Promise<boolean> {
  server.listen(port, '127.0.0.1')
  try {
    await once(server, 'listening')
    return true
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'EADDRINUSE') return false
    throw error
  }
}

function isSame(sent: string, cookie: string) {
  const [a, b] = [Buffer.from(sent), Buffer.from(cookie)]
  return a.length === b.length && timingSafeEqual(a, b)
}
