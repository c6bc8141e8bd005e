import type { FastifyReply } from 'fastify'
import { Type } from 'typebox'
import type { App } from '../../context.ts'
import { refusal } from '../../errors.ts'
import { serveAssets } from './assets.ts'

/** Nothing but the page's own files, no frame around it, and forms that go nowhere else. */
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

const LONGEST_FORM = 8192
/** No text of a form can be longer, so the page itself says what is wrong with each. */
export const Typed = Type.String({ maxLength: LONGEST_FORM })

/** Lets the routes that are added to `app` answer with pages and take their forms. */
export function servePages(app: App) {
  serveAssets(app)
  // Another site must not sign anybody in here, nor use up anybody's tries. Links may come from anywhere.
  app.addHook('onRequest', async ({ method, headers }) => {
    const from = headers['sec-fetch-site'] ?? 'same-origin'
    if (method === 'POST' && from !== 'same-origin') throw refusal(403, 'Send this from the page itself.')
  })
  app.addContentTypeParser<string>(
    'application/x-www-form-urlencoded',
    { parseAs: 'string', bodyLimit: LONGEST_FORM },
    (_request, body, done) => done(null, Object.fromEntries(new URLSearchParams(body))),
  )
}

export const answerPage = (reply: FastifyReply, page: string, status = 200) =>
  reply
    .code(status)
    .header('content-security-policy', POLICY)
    .header('referrer-policy', 'no-referrer')
    .header('cache-control', 'no-store')
    .type('text/html; charset=utf-8')
    .send(page)
