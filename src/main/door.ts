import type { ChildProcess } from 'node:child_process'
import { createServer, type Socket } from 'node:net'

interface Door {
  /** Answers false when the port is taken. */
  open: (port: number) => Promise<boolean>
  /** Hands all connections to this process from now on, whenever it sends a message: one for each. */
  leadTo: (server: ChildProcess) => void
  /** Turns everybody away until a server asks for connections. */
  shut: () => void
  close: () => void
}

/**
 * Holds the server's port for as long as the host lives: in a moment without a server another program could take it, and
 * would be sent the page's tokens. Who comes in such a moment waits.
 */
export function createDoor(): Door {
  let waiting: Socket[] = []
  let isShut = false
  let free: ChildProcess | null = null
  /** On its way to the server. One that dies before it asks for the next has not begun to read it. */
  let given: Socket | null = null

  const listener = createServer({ pauseOnConnect: true, noDelay: true }, (socket) => {
    // Whoever waits may lose patience.
    socket.on('error', () => {})
    waiting.push(socket)
    if (isShut) turnAway()
    else handOver()
  })
  // A machine that runs short of something takes no connections for a moment.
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
