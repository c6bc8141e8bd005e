import { createHash } from 'node:crypto'
import type { App } from './context.ts'

/**
 * Adds an ETag to every response with data. A client that sends the ETag back gets an empty response (304) as long as
 * the data is the same: windows read their lists again every minute. A route may set an ETag of its own.
 */
export function addEtags(app: App) {
  app.addHook('onSend', (request, reply, payload, done) => {
    const hasData = typeof payload === 'string' || Buffer.isBuffer(payload)
    if (request.method !== 'GET' || reply.statusCode !== 200 || !hasData) {
      done(null, payload)
      return
    }
    const own = reply.getHeader('etag')
    const hash =
      typeof own === 'string' ? own.slice(1, -1) : createHash('sha1').update(payload).digest('base64url')
    reply.header('etag', `"${hash}"`)
    // A proxy that compresses responses also changes their ETags, to `W/"…"` or `"…-gzip"`.
    if (!request.headers['if-none-match']?.includes(hash)) {
      done(null, payload)
      return
    }
    reply.code(304)
    done(null, null)
  })
}
