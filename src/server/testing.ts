import { createHash, randomBytes } from 'node:crypto'
import type { InjectOptions } from 'fastify'
import { createServer, type ServerOptions } from './app.ts'
import type { App } from './context.ts'

/** Creates a server for tests, with its database in memory. Close it at the end. */
export const testServer = (options: Partial<ServerOptions> = {}) =>
  createServer({
    file: ':memory:',
    passwordCost: { N: 2 ** 10, r: 8, p: 1 },
    mailer: { send: () => Promise.resolve(), forget: () => undefined },
    publicAddress: 'http://nuvra.test',
    ...options,
  })

type Method = NonNullable<InjectOptions['method']>

export const PASSWORD = 'lantern over water'

/** Starts a sign-in as the application does: the verifier stays secret, the address opens the sign-in page. */
export function newAttempt() {
  const verifier = randomBytes(32).toString('base64url')
  const challenge = createHash('sha256').update(verifier).digest('base64url')
  const query = new URLSearchParams({
    state: 'state-1',
    code_challenge: challenge,
    code_challenge_method: 'S256',
  })
  return { verifier, address: `/auth.html?${query.toString()}` }
}

export function submitForm(
  app: App,
  address: string,
  fields: { email: string; password: string; new?: string },
  headers: Record<string, string> = {},
) {
  return app.inject({
    method: 'POST',
    url: address,
    headers: { 'content-type': 'application/x-www-form-urlencoded', ...headers },
    payload: new URLSearchParams({ new: '', ...fields }).toString(),
  })
}

export const codeIn = (page: string) => /value="([A-Z0-9]{8})"/.exec(page)?.[1] ?? ''

export type Person = Awaited<ReturnType<typeof signUp>>

/** Creates an account through the sign-in page. Its requests are made with `send('GET', '/api/spaces/')`. */
export async function signUp(app: App, email = `${randomBytes(6).toString('hex')}@example.com`) {
  const { verifier, address } = newAttempt()
  const page = await submitForm(app, address, { email, password: PASSWORD, new: 'yes' })
  const exchange = await app.inject({
    method: 'POST',
    url: '/api/auth/desktop/token/',
    payload: { code: codeIn(page.body), code_verifier: verifier },
  })
  const { access, refresh } = exchange.json<{ access: string; refresh: string }>()

  /** `T` is the type that the test expects the response body to have. */
  async function send<T = unknown>(method: Method, url: string, payload?: object) {
    const headers = { authorization: `Bearer ${access}`, 'content-type': 'application/json' }
    const reply = await app.inject({ method, url, headers, ...(payload && { payload }) })
    return { status: reply.statusCode, body: (reply.body ? reply.json() : null) as T }
  }
  return { email, access, refresh, send }
}
