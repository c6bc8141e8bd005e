/*
 * Runs requests, the renewal of tokens and the server status against a stubbed `fetch`, which
 * records each call and lets the current test choose the response. Each test starts with the
 * access token "old" and the refresh token "r1", so a fake server that accepts another token
 * forces a 401 and then a renewal. Session, handler and status live in modules that the tests
 * share, so they are reset after each one.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { api, API_BASE, ApiError, errorMessage, request, setUnauthenticatedHandler } from './api'
import { isUnavailable, markAvailable, noteStatus, subscribeStatus } from './serverStatus'
import { clearSession, getAccessToken, getRefreshToken, saveSession } from './session'

const REFRESH = '/api/token/refresh/'

interface Call {
  path: string
  method: string
  bearer: string | undefined
  body: string | undefined
}

/**
 * Kept in the order of sending, since some tests tell first attempts from repeats by position.
 */
let calls: Call[]
/** Responds to each request. Tests replace it. */
let handleRequest: (call: Call) => Response | Promise<Response>
const ended = vi.fn()

/**
 * A string is sent as it is, which allows bodies that are not JSON. Without a body it passes null,
 * since a 204 response must not have one.
 */
const createResponse = (status: number, body?: unknown) =>
  new Response(body === undefined ? null : typeof body === 'string' ? body : JSON.stringify(body), { status })
const refreshes = () => calls.filter(({ path }) => path === REFRESH).length

/** Accepts one access token, and responds to a renewal with `renewal`. */
const fakeServer = (valid: string, renewal: () => Response | Promise<Response>) => (call: Call) => {
  if (call.path === REFRESH) return renewal()
  // The detail "expired" marks the refusal of the request itself, so that tests can tell it from
  // the response to the renewal.
  return call.bearer === `Bearer ${valid}`
    ? createResponse(200, { ok: true })
    : createResponse(401, { detail: 'expired' })
}

/** A response that the test sends later. */
function deferred() {
  let arrive: (response: Response) => void = () => undefined
  // The executor runs at once, so `arrive` is already the real resolver when it is returned.
  const promise = new Promise<Response>((resolve) => (arrive = resolve))
  return { promise, arrive }
}

beforeEach(async () => {
  calls = []
  ended.mockClear()
  setUnauthenticatedHandler(ended)
  vi.stubGlobal('fetch', (url: string, init: RequestInit) => {
    const headers = init.headers as Record<string, string>
    const call = {
      path: url.slice(API_BASE.length),
      method: init.method ?? 'GET',
      bearer: headers['Authorization'],
      body: init.body as string | undefined,
    }
    calls.push(call)
    return Promise.resolve(handleRequest(call))
  })
  await saveSession({ access: 'old', refresh: 'r1' })
})

afterEach(async () => {
  setUnauthenticatedHandler(null)
  markAvailable()
  await clearSession()
})

describe('a request', () => {
  it.each([
    ['JSON', createResponse(200, { a: 1 }), { a: 1 }],
    ['an empty response', createResponse(204), null],
    ['text that is not JSON', createResponse(200, 'hello'), 'hello'],
  ])('resolves to the body: %s', async (_, response, body) => {
    // A response body can be read only once, so each row brings its own response for its single
    // request.
    handleRequest = () => response
    expect(await api.get('/api/x/')).toEqual(body)
  })

  it('rejects with the status and the parsed body', async () => {
    handleRequest = () => createResponse(400, { name: ['Too long.'] })
    const error = await api.post('/api/x/', { name: 'x' }).catch((reason: unknown) => reason)
    expect(error).toBeInstanceOf(ApiError)
    expect(error).toMatchObject({
      status: 400,
      body: { name: ['Too long.'] },
      message: 'The server did not accept this.',
    })
    // The message about the field wins over both the general message and the fallback.
    expect(errorMessage(error, 'Failed')).toBe('Too long.')
  })

  it('rejects with a message for users if the server cannot be reached', async () => {
    handleRequest = () => Promise.reject(new TypeError('no network'))
    await expect(api.get('/api/x/')).rejects.toThrow('Could not reach the server. Check your connection.')
    expect(isUnavailable()).toBe(false)
  })
})

describe('renewing the tokens', () => {
  it('happens once for all waiting requests, which are then sent again with the new token', async () => {
    const renewal = deferred()
    handleRequest = fakeServer('new', () => renewal.promise)
    const requests = ['/api/a/', '/api/b/', '/api/c/'].map((path) => api.patch(path, { path }))
    // Three refused requests and one renewal make four calls. The renewal is held back until then,
    // so that all three requests have to wait for it.
    await vi.waitFor(() => expect(calls).toHaveLength(4))
    renewal.arrive(createResponse(200, { access: 'new' }))
    expect(await Promise.all(requests)).toEqual(Array(3).fill({ ok: true }))
    expect(refreshes()).toBe(1)
    // Calls from index 4 on are the repeats. They must carry the new token and the same body as
    // before.
    expect(calls.slice(4).map(({ bearer, body }) => [bearer, body])).toEqual(
      ['/api/a/', '/api/b/', '/api/c/'].map((path) => ['Bearer new', JSON.stringify({ path })]),
    )
    // The response brought no new refresh token, so the old one has to stay.
    expect(getRefreshToken()).toBe('r1')
  })

  it('is not repeated when the request is refused again', async () => {
    // The renewal succeeds, but its token "new" is refused as well. A second renewal here could
    // lead to an endless loop.
    handleRequest = fakeServer('another', () => createResponse(200, { access: 'new', refresh: 'r2' }))
    await expect(api.get('/api/a/')).rejects.toMatchObject({ status: 401 })
    expect(refreshes()).toBe(1)
    expect(ended).not.toHaveBeenCalled()
    expect(getRefreshToken()).toBe('r2')
  })

  it.each([
    ['refuses it', () => createResponse(401, { detail: 'revoked' })],
    ['responds without a token', () => createResponse(200, {})],
  ])('ends the session when the server %s', async (_, renewal) => {
    handleRequest = fakeServer('new', renewal)
    const failures = await Promise.allSettled([api.get('/api/a/'), api.get('/api/b/')])
    for (const failure of failures) {
      // Both requests reject with their own 401, not with the response to the renewal they shared.
      expect(failure).toMatchObject({
        status: 'rejected',
        reason: { status: 401, body: { detail: 'expired' } },
      })
    }
    expect(ended).toHaveBeenCalledOnce()
    expect(getAccessToken()).toBeNull()
  })

  // The last column tells whether the server counts as unavailable afterwards. Of these failures,
  // only the 503 does that.
  it.each([
    ['is in maintenance', () => createResponse(503, { code: 'maintenance', detail: 'Back at nine' }), true],
    ['fails', () => createResponse(500, 'oops'), false],
    ['limits requests', () => createResponse(429), false],
    ['cannot be reached', () => Promise.reject(new TypeError('no network')), false],
  ])('keeps the session while the server %s', async (_, renewal, unavailable) => {
    handleRequest = fakeServer('new', renewal)
    // The body is null here, unlike after a refused renewal, where the body of the request's own
    // 401 is kept.
    await expect(api.get('/api/a/')).rejects.toMatchObject({ status: 401, body: null })
    expect(getRefreshToken()).toBe('r1')
    expect(ended).not.toHaveBeenCalled()
    expect(isUnavailable()).toBe(unavailable)
  })

  it.each([
    ['succeeds', () => createResponse(200, { access: 'late', refresh: 'late' })],
    ['fails', () => createResponse(401)],
  ])('does nothing when it %s after the user has signed out', async (_, result) => {
    const renewal = deferred()
    handleRequest = fakeServer('new', () => renewal.promise)
    const waiting = api.get('/api/a/')
    await vi.waitFor(() => expect(refreshes()).toBe(1))
    // Signing out while the renewal is on its way makes its result stale: a late token must not be
    // stored, and a late refusal must not end the session a second time.
    await clearSession()
    renewal.arrive(result())
    await expect(waiting).rejects.toMatchObject({ status: 401, body: { detail: 'expired' } })
    expect(getAccessToken()).toBeNull()
    expect(ended).not.toHaveBeenCalled()
  })

  it('leaves a newer session alone, which has a renewal of its own', async () => {
    const [first, second] = [deferred(), deferred()]
    const renewals = [first, second]
    // Renewals are answered in the order in which they start: the first belongs to "r1", the
    // second to "r9". A third would fail with 500.
    handleRequest = fakeServer('new', () => renewals.shift()?.promise ?? createResponse(500))
    // Caught right away, since it rejects while the test is still busy with the other request.
    const stale = api.get('/api/a/').catch((reason: unknown) => reason)
    await vi.waitFor(() => expect(refreshes()).toBe(1))
    await saveSession({ access: 'other', refresh: 'r9' })
    const fresh = api.get('/api/b/')
    // The second renewal starts although the first is still pending, so requests of the new
    // session do not wait for the old one's result.
    await vi.waitFor(() => expect(refreshes()).toBe(2))
    first.arrive(createResponse(401))
    expect(await stale).toMatchObject({ status: 401 })
    expect(getRefreshToken()).toBe('r9')
    second.arrive(createResponse(200, { access: 'new' }))
    expect(await fresh).toEqual({ ok: true })
    expect(ended).not.toHaveBeenCalled()
  })

  it('does not happen without a refresh token, nor for requests without authentication', async () => {
    handleRequest = () => createResponse(401)
    await expect(request('/api/a/', { auth: false })).rejects.toMatchObject({ status: 401 })
    // Replaces the session by one without a refresh token. The 401 is then final, and the two
    // recorded calls show that no renewal was sent.
    await saveSession({ access: 'old' })
    await expect(api.get('/api/a/')).rejects.toMatchObject({ status: 401 })
    expect(calls.map(({ bearer }) => bearer)).toEqual([undefined, 'Bearer old'])
    expect(getAccessToken()).toBe('old')
  })
})

it('only 502, 503 and 504 mean that the server is down, and each change is reported once', () => {
  const changed = vi.fn()
  const stop = subscribeStatus(changed)
  noteStatus(500, null)
  expect(isUnavailable()).toBe(false)
  noteStatus(502, '<html>')
  // Already unavailable since the 502, so this is no change and is not reported.
  noteStatus(503, null)
  expect(changed).toHaveBeenCalledTimes(1)
  // The maintenance code is a change of its own, even with a detail that is not a text.
  noteStatus(503, { code: 'maintenance', detail: 5 })
  expect(changed).toHaveBeenCalledTimes(2)
  markAvailable()
  markAvailable()
  expect(changed).toHaveBeenCalledTimes(3)
  stop()
})

describe('while the host is not running', () => {
  // Never settles, so the host stays away for the whole test.
  const silence = () => new Promise<never>(() => undefined)

  it.each([
    ['gets no requests on this machine, where another program may use its port', '127.0.0.1', 0],
    ['can be used on another machine, and renews the tokens', 'nuvra.example.com', 3],
  ])('the server %s', async (_, host, requestCount) => {
    document.head.innerHTML = `<meta name="nuvra-api" content="http://${host}">`
    // The server's address is read from the document when the module loads.
    const fresh = `./api?${host}`
    const page = (await import(fresh)) as typeof import('./api')
    document.head.innerHTML = ''
    // Storing the tokens never finishes either, yet the request to the other machine has to
    // complete.
    vi.stubGlobal('nuvra', { waitForHost: silence, auth: { set: silence } })
    // Goes by the token: the request with "old" gets a 401, the renewal brings "new", and the
    // repeat succeeds, which makes three calls.
    handleRequest = ({ bearer }) =>
      bearer === 'Bearer old' ? createResponse(401) : createResponse(200, { access: 'new' })
    const read = vi.fn()
    void page.request('/api/x/').then(read)
    // That nothing is sent cannot be awaited, so the test allows a fixed time.
    await new Promise((resolve) => setTimeout(resolve, 20))
    vi.stubGlobal('nuvra', undefined)
    // The second number is 0 when no request was sent, and otherwise 1, for the one response that
    // was read.
    expect([calls.length, read.mock.calls.length]).toEqual([requestCount, requestCount && 1])
  })
})
