import { isIP } from 'node:net'
import type { App } from './context.ts'
import { refusal } from './errors.ts'

const UNKNOWN_HOST =
  'Nuvra answers here to localhost and IP addresses only. NUVRA_PUBLIC_URL opens it to others.'

/**
 * Prevents DNS rebinding: a website could let its own domain point to this machine, and its pages would then have the
 * same origin as this server.
 */
const isLocalHost = (name: string) =>
  name.toLowerCase() === 'localhost' || isIP(name.replace(/^\[(.*)\]$/, '$1')) > 0

/** Adds the checks and headers that apply to all requests, before anything else runs. */
export function guard(app: App, publicAddress: string | undefined) {
  app.addHook('onRequest', (request, reply, done) => {
    // The browser's cache would otherwise still have the data after the user has signed out or deleted the account.
    if (request.url.startsWith('/api/')) reply.header('cache-control', 'no-store')
    done(publicAddress || isLocalHost(request.hostname) ? undefined : refusal(403, UNKNOWN_HOST))
  })
}
