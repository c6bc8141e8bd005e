import { authHeaders, canRefresh, reachHost, refreshPayload } from '@platform'
import { clearSession, getAccessToken, getRefreshToken, saveSession } from './session'
import { isUnavailable, noteStatus } from './serverStatus'

/** The host writes the address into the page it serves; the build's setting serves the page that runs without it. */
export const API_BASE = (
  document.querySelector<HTMLMetaElement>('meta[name="nuvra-api"]')?.content ||
  (import.meta.env['VITE_API_URL'] as string | undefined) ||
  location.origin
).replace(/\/+$/, '')

const isHere = /^(localhost|127\.[\d.]+|\[::1\])$/.test(new URL(API_BASE, location.href).hostname)

/** On this machine somebody else could have the server's address while the host is away, and would be sent the tokens. */
export async function fetchFromServer(path: string, options?: RequestInit): Promise<Response> {
  const host = isHere ? reachHost() : undefined
  if (host) await host
  return fetch(API_BASE + path, options)
}

/** For replies that say nothing themselves. */
const plainWords = (status: number) =>
  status >= 500 ? 'Something went wrong on the server. Please try again.' : 'The server did not accept this.'

export class ApiError extends Error {
  override readonly name = 'ApiError'
  readonly status: number
  /** The parsed reply, the raw text of one that is not JSON, or null. */
  readonly body: unknown

  constructor(status: number, body: unknown, message = plainWords(status)) {
    super(message)
    this.status = status
    this.body = body
  }
}

interface RequestOptions extends Omit<RequestInit, 'headers'> {
  /** Send the bearer token and renew it when the server no longer takes it; on unless switched off. */
  auth?: boolean | undefined
  headers?: Record<string, string> | undefined
}

let unauthenticated: (() => void) | null = null

/** What happens when a session ends because the server no longer renews it. */
export function setUnauthenticatedHandler(handler: (() => void) | null): void {
  unauthenticated = handler
}

/** In bytes. A longer text Chromium puts together piece by piece, on the page's own thread; a blob costs a third of that. */
const LONG = 100_000
const isLong = ({ headers }: Response) =>
  'userAgentData' in navigator && Number(headers.get('Content-Length')) > LONG

async function parse(response: Response): Promise<unknown> {
  const text = await (isLong(response) ? await response.blob() : response).text()
  if (text === '') return null
  try {
    return JSON.parse(text) as unknown
  } catch {
    return text
  }
}

async function send(path: string, { auth = true, headers, ...rest }: RequestOptions): Promise<Response> {
  const access = auth ? getAccessToken() : null
  try {
    return await fetchFromServer(path, {
      ...rest,
      headers: {
        'Content-Type': 'application/json',
        ...(access ? { Authorization: `Bearer ${access}` } : {}),
        ...headers,
      },
    })
  } catch (cause) {
    // Every browser has words of its own for this, and none are meant for users.
    if (!(cause instanceof TypeError)) throw cause
    throw new TypeError('Could not reach the server. Check your connection.', { cause })
  }
}

async function settle(response: Response): Promise<unknown> {
  const body = await parse(response)
  if (response.ok) return body
  noteStatus(response.status, body)
  throw new ApiError(response.status, body)
}

/** One request to the server; resolves to the parsed reply. */
export async function request<T = unknown>(path: string, options: RequestOptions = {}): Promise<T> {
  const response = await send(path, options)
  const token = getRefreshToken()
  if (response.status !== 401 || options.auth === false || !canRefresh(token))
    return (await settle(response)) as T

  const renewal = await renew()
  if (renewal === 'renewed') return (await settle(await send(path, options))) as T
  if (renewal === 'unanswered') throw new ApiError(401, null)
  // Of all requests that waited, the first one ends the session; by then the others find it gone.
  if (renewal === 'refused' && getRefreshToken() === token) {
    const cleared = clearSession().catch(() => undefined)
    unauthenticated?.()
    await cleared
  }
  return (await settle(response)) as T
}

/**
 * How a renewal ended. "unanswered": the server is down or out of reach, which says nothing about the session.
 * "outdated": the user signed out, or in anew, while it ran, so its result belongs to nobody.
 */
type Renewal = 'renewed' | 'refused' | 'unanswered' | 'outdated'

let running: { token: string | null; result: Promise<Renewal> } | null = null

/** Everyone who waits for the same token's renewal shares one request. */
function renew(): Promise<Renewal> {
  const token = getRefreshToken()
  if (running?.token === token) return running.result
  const mine = { token, result: renewOnce(token) }
  running = mine
  void mine.result.finally(() => {
    if (running === mine) running = null
  })
  return mine.result
}

async function renewOnce(token: string | null): Promise<Renewal> {
  try {
    const reply = await request<{ access?: string; refresh?: string } | null>('/api/token/refresh/', {
      method: 'POST',
      auth: false,
      headers: authHeaders,
      body: JSON.stringify(refreshPayload(token)),
    })
    if (getRefreshToken() !== token) return 'outdated'
    if (!reply?.access) return 'refused'
    // A host that cannot store the tokens leaves them valid for this run. One that is away stores them later.
    void saveSession({ access: reply.access, refresh: reply.refresh ?? token }).catch(() => undefined)
    return 'renewed'
  } catch (error) {
    if (getRefreshToken() !== token) return 'outdated'
    const refused = error instanceof ApiError && error.status < 500 && error.status !== 429
    return refused && !isUnavailable() ? 'refused' : 'unanswered'
  }
}

const unanswered = new Set<Promise<unknown>>()

function write<T>(path: string, options: RequestOptions): Promise<T> {
  const answer = request<T>(path, options)
  unanswered.add(answer)
  const done = () => unanswered.delete(answer)
  answer.then(done, done)
  return answer
}

/** Resolves once no write waits for its answer, those included that waited for others to be answered. */
export async function writesAnswered(): Promise<void> {
  do {
    await Promise.allSettled(unanswered)
    await new Promise((resolve) => setTimeout(resolve))
  } while (unanswered.size > 0)
}

const withBody = (method: string) => {
  return <T = unknown>(path: string, data?: unknown, options?: RequestOptions): Promise<T> =>
    write<T>(path, { ...options, method, body: JSON.stringify(data) })
}

export const api = {
  get: <T = unknown>(path: string, options?: RequestOptions): Promise<T> =>
    request<T>(path, { ...options, method: 'GET' }),
  delete: <T = unknown>(path: string, options?: RequestOptions): Promise<T> =>
    write<T>(path, { ...options, method: 'DELETE' }),
  post: withBody('POST'),
  patch: withBody('PATCH'),
  put: withBody('PUT'),
}

const ownMessage = (error: unknown) => (error instanceof Error && error.message) || 'Something went wrong.'

/**
 * What the server said about a refused request: its `detail`, a field's first message, or else `fallback`, by default
 * the error's own message.
 */
export function errorMessage(error: unknown, fallback = ownMessage(error)): string {
  const body = error instanceof ApiError ? error.body : null
  if (typeof body !== 'object' || body === null) return fallback
  const { detail, ...fields } = body as Record<string, unknown>
  if (typeof detail === 'string' && detail) return detail
  const first = Object.values(fields).find(
    (messages) => Array.isArray(messages) && typeof messages[0] === 'string',
  )
  return first ? (first as string[])[0] || fallback : fallback
}
