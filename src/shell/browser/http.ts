import { createHmac, randomBytes } from 'node:crypto'
import { once } from 'node:events'
import { readFile } from 'node:fs/promises'
import { createServer, type Server } from 'node:http'
import websocket, { type WebSocket } from '@fastify/websocket'
import Fastify from 'fastify'
import type { PageFile } from '../port.ts'
import { verifyPage, isEqual } from './proof.ts'
import { missingPackagesPage, NO_ACCESS_PAGE } from './plainPages.ts'

export interface PageServerOptions {
  /** The cookie and the key are derived from it, so that a browser keeps its access after a restart. */
  secret: Buffer
  /**
   * Opens the same port as at earlier starts, if possible. `open` resolves to false when another program has the port.
   */
  openPort: (open: (port: number) => Promise<boolean>) => Promise<number>
  /** The packages that the native window lacks. Each browser is told once, when it gets access. */
  missingPackages?: string[] | undefined
  /** Requests wait for this promise. */
  ready: Promise<void>
  /**
   * Reads a file of the interface. `address` is that of the WebSocket, and `key` its key, which only an invited browser
   * gets.
   */
  read: (path: string, address: string, key?: string) => Promise<PageFile | null>
  /** Returns the address of the REST API. Tabs that still have an old one are refused. */
  apiBase: () => string
  onPage: (socket: WebSocket) => void
}

interface PageServer {
  /** Returns an address that gives one browser access, once. */
  invite: () => string
  close: () => Promise<void>
}

const SOCKET_PATH = '/nuvra-bridge'
/** How many unused invitations are valid at the same time. */
const MAX_KEYS = 20
const YEAR = 365 * 24 * 60 * 60

/** Serves the interface on this machine, but only to browsers that have been invited, and not to other websites. */
export async function servePages(options: PageServerOptions): Promise<PageServer> {
  const server = createServer()
  const port = await options.openPort((candidate) => listen(server, candidate))
  const host = `127.0.0.1:${port}`
  const origin = `http://${host}`
  const address = `ws://${host}${SOCKET_PATH}`
  const derive = (text: string) => createHmac('sha256', options.secret).update(text).digest('base64url')
  // Browsers send a cookie to all ports of a host, so its name includes the port: two instances of Nuvra must not
  // replace each other's cookie. Other programs on this machine may receive it as well, so it only gives access to the
  // files of the interface.
  const cookie = `nuvra-${port}=${derive(host)}`
  const pageKey = derive(`key ${host}`)
  const keys = new Set<unknown>()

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

    const { key, back } = request.query as Record<string, unknown>
    const invited = keys.has(key)
    const hasAccess = (headers.cookie ?? '').split(/; */).some((sent) => isEqual(sent, cookie))
    if (invited && back === undefined) {
      // The invitation stays valid until the browser has followed this redirect with the cookie. A browser that does
      // not keep cookies cannot use it up.
      return reply
        .header('set-cookie', `${cookie}; Path=/; Max-Age=${YEAR}; HttpOnly; SameSite=Strict`)
        .redirect(`/?key=${String(key)}&back${hasAccess ? '' : '=new'}`, 303)
    }
    if (!hasAccess || key === '') {
      return reply.code(403).type('text/html; charset=utf-8').send(NO_ACCESS_PAGE)
    }
    if (invited && back === 'new' && options.missingPackages) {
      const page = missingPackagesPage(options.missingPackages, `/?key=${String(key)}&back`)
      return reply.type('text/html; charset=utf-8').send(page)
    }
    return key === undefined || invited ? undefined : reply.redirect('/', 303)
  })

  app.get(SOCKET_PATH, { websocket: true }, (socket, { query }) => {
    const { number } = query as { number?: unknown }
    // A tab from an older version sends no number. It would show the greeting as a notification, again and again.
    if (number === undefined) {
      socket.close()
      return
    }
    const addresses = `${address} ${options.apiBase()}`
    verifyPage(socket, { key: pageKey, addresses, number }, () => options.onPage(socket))
  })

  app.get('/*', async (request, reply) => {
    const invited = keys.delete((request.query as { key?: unknown }).key)
    const file = await options.read(request.url, address, invited ? pageKey : undefined)
    if (!file) return reply.code(404).send('There is no such page.')
    // The names of these files change with their content.
    const isImmutable = 'file' in file && request.url.startsWith('/assets/')
    const caching = isImmutable ? `private, max-age=${YEAR}, immutable` : invited ? 'no-store' : 'no-cache'
    reply.header('cache-control', caching)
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
    close() {
      for (const socket of app.websocketServer.clients) socket.terminate()
      return app.close()
    },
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
