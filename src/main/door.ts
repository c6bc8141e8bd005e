import type { ChildProcess } from 'node:child_process'
import { createServer, type Socket } from 'node:net'

interface Door {
  /** Resolves to false when the port is taken. */
  open: (port: number) => Promise<boolean>
  /** Passes all connections to this process from now on. It sends a message each time it is ready for the next one. */
  leadTo: (server: ChildProcess) => void
  /** Closes all connections at once until a server is ready for one. */
  shut: () => void
  close: () => void
}

/**
 * Keeps the server's port open in the host itself. While the server restarts, another program could otherwise take the
 * port and receive the tokens that the web page sends. Connections wait until the server is ready.
 */
export function createDoor(): Door {
  let waiting: Socket[] = []
  let isShut = false
  let free: ChildProcess | null = null
  /**
   * The connection that was sent to the server last. If the server exits before it asks for the next one, it has not
   * read this one yet, and the next server can have it.
   */
  let given: Socket | null = null

  const listener = createServer({ pauseOnConnect: true, noDelay: true }, (socket) => {
    // The client may disconnect while it waits.
    socket.on('error', () => {})
    waiting.push(socket)
    if (isShut) turnAway()
    else handOver()
  })
  // Accepting a connection can fail, for example when too many files are open. The port stays open.
  listener.on('error', () => {})

  function handOver() {
    const [first] = waiting
    if (!free || !first) return
    waiting.shift()
    given = first
    free.send('connection', first, { keepOpen: true }, () => {})
    free = null
  }

  function turnAway() {
    for (const socket of waiting) socket.destroy()
    waiting = []
  }

  return {
    open: (port) =>
      new Promise((resolve) => {
        const taken = () => resolve(false)
        listener.once('error', taken).listen(port, '127.0.0.1', () => {
          listener.off('error', taken)
          resolve(true)
        })
      }),
    leadTo(server) {
      server.on('message', () => {
        given?.destroy()
        given = null
        isShut = false
        free = server
        handOver()
      })
      server.once('exit', () => {
        if (given) waiting.unshift(given)
        given = free = null
      })
    },
    shut() {
      isShut = true
      turnAway()
    },
    close() {
      listener.close()
      turnAway()
    },
  }
}
