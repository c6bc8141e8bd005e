import type { FastifyReply } from 'fastify'
import { Type } from 'typebox'
import type { App } from '../../context.ts'
import { refusal } from '../../errors.ts'
import { serveAssets } from './assets.ts'

/** Pages may only load files from this server and send forms to it, and no other page may embed them. */
const POLICY = [
  "default-src 'none'",
  "script-src 'self'",
  "style-src 'self'",
  "font-src 'self'",
  "img-src 'self'",
  "connect-src 'self'",
  "form-action 'self'",
  "base-uri 'none'",
  "frame-ancestors 'none'",
].join('; ')

const MAX_FORM = 8192
/**
 * May be as long as a whole form, so that validation never refuses a single field: the page itself says what is wrong.
 */
export const FormText = Type.String({ maxLength: MAX_FORM })

/** Prepares `app` for routes that respond with pages and receive their forms. */
export function servePages(app: App) {
  serveAssets(app)
  // Forms from other sites are refused: they could sign a user in here, or use up the tries. Links from other sites
  // work.
  app.addHook('onRequest', async ({ method, headers }) => {
    const from = headers['sec-fetch-site'] ?? 'same-origin'
    if (method === 'POST' && from !== 'same-origin') throw refusal(403, 'Send this from the page itself.')
  })
  app.addContentTypeParser<string>(
    'application/x-www-form-urlencoded',
    { parseAs: 'string', bodyLimit: MAX_FORM },
    (_request, body, done) => done(null, Object.fromEntries(new URLSearchParams(body))),
  )
}

export const sendPage = (reply: FastifyReply, page: string, status = 200) =>
  reply
    .code(status)
    .header('content-security-policy', POLICY)
    .header('referrer-policy', 'no-referrer')
    .header('cache-control', 'no-store')
    .type('text/html; charset=utf-8')
    .send(page)
