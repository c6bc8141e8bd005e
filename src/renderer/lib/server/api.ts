import { authHeaders, canRefresh, waitForHost, refreshPayload } from '@platform'
import { clearSession, getAccessToken, getRefreshToken, saveSession } from './session'
import { isUnavailable, noteStatus } from './serverStatus'

/** The address of the server. The host writes it into the document. Without the host, it is a setting of the build. */
export const API_BASE = (
  document.querySelector<HTMLMetaElement>('meta[name="nuvra-api"]')?.content ||
  (import.meta.env['VITE_API_URL'] as string | undefined) ||
  location.origin
).replace(/\/+$/, '')

const isHere = /^(localhost|127\.[\d.]+|\[::1\])$/.test(new URL(API_BASE, location.href).hostname)

/**
 * Sends a request to the server. If the server runs on this machine, this first waits until the host is running:
 * another program could have taken the port, and would receive the tokens.
 */
export async function fetchFromServer(path: string, options?: RequestInit): Promise<Response> {
  const host = isHere ? waitForHost() : undefined
  if (host) await host
  return fetch(API_BASE + path, options)
}

/** The messages for responses that have none themselves. */
const defaultMessage = (status: number) =>
  status >= 500 ? 'Something went wrong on the server. Please try again.' : 'The server did not accept this.'

export class ApiError extends Error {
  override readonly name = 'ApiError'
  readonly status: number
  /** The parsed response, its text if that is not JSON, or null if it is empty. */
  readonly body: unknown

  constructor(status: number, body: unknown, message = defaultMessage(status)) {
    super(message)
    this.status = status
    this.body = body
  }
}

export interface RequestOptions extends Omit<RequestInit, 'headers'> {
  /** Whether to send the access token, and to renew it if the server refuses it. True by default. */
  auth?: boolean | undefined
  headers?: Record<string, string> | undefined
  /**
   * An earlier response to the same request. If nothing has changed since, the request resolves to this object again.
   */
  known?: unknown
  /**
   * Returns the whole response from `known` and a response that may contain only the changes since then. With this
   * function, the server is asked for such a response.
   */
  applyChanges?: ((known: unknown, response: unknown) => unknown) | undefined
  /** Gets the headers of a successful response. */
  onHeaders?: ((headers: Headers) => void) | undefined
}

/** The ETags of responses, by their parsed bodies. */
const etags = new WeakMap<object, string>()

let onUnauthenticated: (() => void) | null = null

/** The handler runs when the session ends because the server refuses to renew it. */
export function setUnauthenticatedHandler(handler: (() => void) | null): void {
  onUnauthenticated = handler
}

/**
 * In bytes. Chromium puts longer texts together in pieces, which blocks the window. Reading a blob takes a third of
 * that time.
 */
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

async function send(path: string, { known, ...options }: RequestOptions): Promise<Response> {
  const { auth = true, headers, onHeaders, applyChanges, ...rest } = options
  const access = auth ? getAccessToken() : null
  const etag = etags.get(known as object)
  try {
    const since = etag && applyChanges ? `&since=${encodeURIComponent(etag)}` : ''
    const response = await fetchFromServer(path + since, {
      ...rest,
      headers: {
        'Content-Type': 'application/json',
        ...(access ? { Authorization: `Bearer ${access}` } : {}),
        ...(etag ? { 'If-None-Match': etag } : {}),
        ...headers,
      },
    })
    if (response.ok) onHeaders?.(response.headers)
    return response
  } catch (cause) {
    // Every browser has its own message for this, and none of them is meant for users.
    if (!(cause instanceof TypeError)) throw cause
    // A server may send ETags but refuse this header from other origins. Then the whole request fails.
    if (etag) return send(path, options)
    throw new TypeError('Could not reach the server. Check your connection.', { cause })
  }
}

async function parseOrThrow(response: Response, { known, applyChanges }: RequestOptions): Promise<unknown> {
  const received = await parse(response)
  if (response.status === 304 && known) return known
  const body = response.ok && known && applyChanges ? applyChanges(known, received) : received
  const etag = response.headers.get('ETag')
  if (etag && typeof body === 'object' && body !== null) etags.set(body, etag)
  if (response.ok) return body
  noteStatus(response.status, body)
  throw new ApiError(response.status, body)
}

/** Sends a request to the server. Resolves to the parsed response. */
export async function request<T = unknown>(path: string, options: RequestOptions = {}): Promise<T> {
  const response = await send(path, options)
  const token = getRefreshToken()
  if (response.status !== 401 || options.auth === false || !canRefresh(token))
    return (await parseOrThrow(response, options)) as T

  const renewal = await renew()
  if (renewal === 'renewed') return (await parseOrThrow(await send(path, options), options)) as T
  if (renewal === 'unanswered') throw new ApiError(401, null)
  // The first of the waiting requests ends the session. The others then find that it has ended already.
  if (renewal === 'refused' && getRefreshToken() === token) {
    const cleared = clearSession().catch(() => undefined)
    onUnauthenticated?.()
    await cleared
  }
  return (await parseOrThrow(response, options)) as T
}

/**
 * How a renewal ended. "unanswered": the server is down or cannot be reached, so the session may still be valid.
 * "outdated": the user has signed out, or in again, in the meantime, so the result is not used.
 */
type Renewal = 'renewed' | 'refused' | 'unanswered' | 'outdated'

let running: { token: string | null; result: Promise<Renewal> } | null = null

/** Renews the tokens. Callers that wait for the same token share one request. */
function renew(): Promise<Renewal> {
  const token = getRefreshToken()
  if (running?.token === token) return running.result
  const renewal = { token, result: renewOnce(token) }
  running = renewal
  void renewal.result.finally(() => {
    if (running === renewal) running = null
  })
  return renewal.result
}

async function renewOnce(token: string | null): Promise<Renewal> {
  try {
    const response = await request<{ access?: string; refresh?: string } | null>('/api/token/refresh/', {
      method: 'POST',
      auth: false,
      headers: authHeaders,
      body: JSON.stringify(refreshPayload(token)),
    })
    if (getRefreshToken() !== token) return 'outdated'
    if (!response?.access) return 'refused'
    // If the host cannot store the tokens, they are valid until the window closes. If the host is not running, it
    // stores them later.
    void saveSession({ access: response.access, refresh: response.refresh ?? token }).catch(() => undefined)
    return 'renewed'
  } catch (error) {
    if (getRefreshToken() !== token) return 'outdated'
    const refused = error instanceof ApiError && error.status < 500 && error.status !== 429
    return refused && !isUnavailable() ? 'refused' : 'unanswered'
  }
}

const pendingWrites = new Set<Promise<unknown>>()

function write<T>(path: string, options: RequestOptions): Promise<T> {
  const response = request<T>(path, options)
  pendingWrites.add(response)
  const done = () => pendingWrites.delete(response)
  response.then(done, done)
  return response
}

/** Resolves once the server has responded to all writes, including those that start when another one has finished. */
export async function whenWritesFinish(): Promise<void> {
  do {
    await Promise.allSettled(pendingWrites)
    await new Promise((resolve) => setTimeout(resolve))
  } while (pendingWrites.size > 0)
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
 * Returns the server's message about a refused request: its `detail` or the first message about a field. Without one,
 * returns `fallback`, by default the error's own message.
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
