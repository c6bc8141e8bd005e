import type { Socket } from 'node:net'
import type { App } from './context.ts'

/** Serves the connections that the host hands over, one for each message. Resolves once it can take the first. */
export async function serveHandedOver(app: App): Promise<void> {
  // A server that does not listen itself would close under the requests that have begun.
  let begun = 0
  let last = () => {}
  app.server.on('request', (_, reply) => {
    begun++
    reply.once('close', () => {
      begun--
      if (begun === 0) last()
    })
  })
  app.addHook('preClose', () => new Promise<void>((resolve) => (begun === 0 ? resolve() : (last = resolve))))
  await app.ready()

  // When the host has died, nobody is there to be asked.
  const next = () => process.send?.('next', undefined, undefined, () => {})
  process.on('message', (_, socket) => {
    // Nothing when whoever waited has gone.
    if (socket) app.server.emit('connection', socket as Socket)
    next()
  })
  next()
}
