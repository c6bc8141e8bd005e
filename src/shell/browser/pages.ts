import type { WebSocket } from '@fastify/websocket'
import type { Shell, ShellHandlers } from '../port.ts'
import type { FromPage, ToPage } from './connectPage.ts'

/** How long to wait after the last tab has closed, since it may only be reloading. */
const RELOAD_MS = 5_000
const NOTICE_MS = 60_000

interface Pages {
  add: (socket: WebSocket) => void
  hasOpenTab: () => boolean
  broadcast: (message: ToPage) => void
  /** Opens the address from the tab that was used last. `notify` uses the same tab. */
  openAddress: Shell['openAddress']
  notify: Shell['notify']
  end: () => void
}

/** Manages the connections to the open tabs. The tab that was used last is at the end of the list. */
export function createPages(handlers: Pick<ShellHandlers, 'call' | 'lastTabClosed'>): Pages {
  let sockets: WebSocket[] = []
  let closeTimer: NodeJS.Timeout | undefined
  let lastNotice = 0
  let onBlocked: (() => void) | undefined
  const notices = new Map<number, { shown: (shown: boolean) => void; onClick: (() => void) | undefined }>()

  const send = (socket: WebSocket, message: ToPage) => socket.send(JSON.stringify(message))

  async function answer(socket: WebSocket, { id, operation, args }: Extract<FromPage, { kind: 'call' }>) {
    try {
      send(socket, { kind: 'answer', id, result: await handlers.call(operation, args) })
    } catch (error) {
      send(socket, { kind: 'answer', id, error: error instanceof Error ? error.message : String(error) })
    }
  }

  function receive(socket: WebSocket, message: FromPage) {
    if (message.kind === 'call') {
      sockets = [...sockets.filter((other) => other !== socket), socket]
      void answer(socket, message)
    } else if (message.kind === 'blocked') {
      onBlocked?.()
    } else if (message.kind === 'shown') {
      notices.get(message.id)?.shown(message.shown)
    } else {
      notices.get(message.id)?.onClick?.()
      notices.delete(message.id)
    }
  }

  return {
    add(socket) {
      clearTimeout(closeTimer)
      sockets.push(socket)
      socket.on('message', (data: Buffer) => {
        try {
          receive(socket, JSON.parse(data.toString()) as FromPage)
        } catch {
          socket.close()
        }
      })
      socket.on('error', () => socket.close())
      socket.on('close', () => {
        sockets = sockets.filter((other) => other !== socket)
        if (sockets.length === 0) closeTimer = setTimeout(handlers.lastTabClosed, RELOAD_MS)
      })
    },
    hasOpenTab: () => sockets.length > 0,
    broadcast: (message) => {
      for (const socket of sockets) send(socket, message)
    },
    openAddress(address, onFailed) {
      const latest = sockets.at(-1)
      onBlocked = onFailed
      if (latest) send(latest, { kind: 'open', address })
    },
    notify({ title, body, onClick }) {
      const socket = sockets.at(-1)
      if (!socket) return Promise.resolve(false)
      const id = ++lastNotice
      send(socket, { kind: 'notify', id, title, body })
      return new Promise((resolve) => {
        // The browser may have to ask the user for permission first, and the user may never answer.
        const timeout = setTimeout(() => resolve(false), NOTICE_MS)
        notices.set(id, {
          onClick,
          shown(shown) {
            clearTimeout(timeout)
            if (!shown) notices.delete(id)
            resolve(shown)
          },
        })
      })
    },
    end: () => clearTimeout(closeTimer),
  }
}
