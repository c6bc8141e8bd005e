import type { Socket } from 'node:net'
import type { App } from './context.ts'

/**
 * Serves the connections that the host process accepts and sends here, one with each message. Resolves when the server
 * is ready for the first one.
 */
export async function serveHostConnections(app: App): Promise<void> {
  // Closing waits for running requests only if the server itself listens. Here it does not, so this hook waits.
  let running = 0
  let onIdle = () => {}
  app.server.on('request', (_, reply) => {
    running++
    reply.once('close', () => {
      running--
      if (running === 0) onIdle()
    })
  })
  app.addHook(
    'preClose',
    () => new Promise<void>((resolve) => (running === 0 ? resolve() : (onIdle = resolve))),
  )
  await app.ready()

  // The empty callback ignores the error that `send` reports when the host has died.
  const requestNext = () => process.send?.('next', undefined, undefined, () => {})
  process.on('message', (_, socket) => {
    // The socket is missing if the client has disconnected in the meantime.
    if (socket) app.server.emit('connection', socket as Socket)
    requestNext()
  })
  requestNext()
}
