import { isIP } from 'node:net'
import type { App } from './context.ts'
import { refusal } from './errors.ts'

const STRANGE_NAME =
  'Nuvra answers here to localhost and IP addresses only. NUVRA_PUBLIC_URL opens it to others.'

/** Any website can have its own name lead to this machine, and would then be let in as a page of this server. */
const isOwnName = (name: string) =>
  name.toLowerCase() === 'localhost' || isIP(name.replace(/^\[(.*)\]$/, '$1')) > 0

/** What holds for every request, before anything else is done for it. */
export function guard(app: App, publicAddress: string | undefined) {
  app.addHook('onRequest', (request, reply, done) => {
    // A browser would keep what an account holds, beyond its log-out and its deletion.
    if (request.url.startsWith('/api/')) reply.header('cache-control', 'no-store')
    done(publicAddress || isOwnName(request.hostname) ? undefined : refusal(403, STRANGE_NAME))
  })
}
