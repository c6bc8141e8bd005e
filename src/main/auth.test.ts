import { createHash } from 'node:crypto'
import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { beforeEach, expect, test, vi } from 'vitest'
import { fakeShell } from '../../test/fakeShell.ts'
import { registerAuth } from './auth.ts'
import { createTokenFile } from './tokenFile.ts'

const INVALID = 'That code is not valid. Start signing in again.'
const EXPIRED = 'That sign-in attempt has expired. Press Sign in again.'
const UNREACHABLE = 'Could not reach the server. Check your connection.'

const fakeServer = vi.fn<typeof fetch>()

beforeEach(() => {
  vi.stubGlobal('fetch', fakeServer)
  const session = { access: 'a1', refresh: 'r1', account: 'u1' }
  fakeServer.mockReset().mockImplementation(() => Promise.resolve(Response.json(session)))
  return () => vi.unstubAllGlobals()
})

function setUp() {
  const shell = fakeShell()
  const folder = mkdtempSync(join(tmpdir(), 'nuvra-auth-'))
  const files = { tokenFile: join(folder, 'auth.bin'), keyFile: join(folder, 'config', 'key') }
  const auth = registerAuth(shell, {
    tokens: createTokenFile({ ...files, server: '', keyStore: shell }),
    apiBase: 'http://api.test/ignored',
    webAuthUrl: 'http://web.test/auth.html?state=old&theme=dark',
  })
  const signIn = async () => {
    await auth.requests['auth:sign-in']()
    return new URL(shell.log.at(-1)?.replace('open ', '') ?? '').searchParams
  }
  const paste = (code: unknown) => auth.requests['auth:submit-code'](code)
  const failures = () => shell.events.map(({ payload }) => payload)
  return { shell, auth, signIn, paste, failures }
}

function sent() {
  const [address, options] = fakeServer.mock.calls[0] as [URL, { body: string; headers: object }]
  const body = JSON.parse(options.body) as Record<string, unknown>
  return { address: address.href, headers: options.headers, body }
}

test('a pasted code signs the user in, with the verifier that only the host knows', async () => {
  const { shell, auth, signIn, paste } = setUp()
  const query = await signIn()
  expect(query.get('theme')).toBe('dark')
  expect(query.getAll('state')).toEqual([expect.stringMatching(/^[\w-]{32}$/)])
  expect(query.get('code_challenge_method')).toBe('S256')

  expect(await paste('  abcd1234 ')).toBe(true)
  const { address, body } = sent()
  expect(address).toBe('http://api.test/api/auth/desktop/token/')
  expect(body['code']).toBe('ABCD1234')
  const challenge = createHash('sha256').update(String(body['code_verifier'])).digest('base64url')
  expect(query.get('code_challenge')).toBe(challenge)
  expect(shell.events).toEqual([{ event: 'auth:signed-in', payload: undefined }])
  expect(await auth.requests['auth:get']()).toBe('{"access":"a1","refresh":"r1","account":"u1"}')

  expect(await paste('ABCD1234')).toBe(false)
  expect(shell.events.at(-1)).toEqual({ event: 'auth:sign-in-failed', payload: EXPIRED })
})

test('an address from the desktop is ignored unless it belongs to the current sign-in attempt', async () => {
  const { shell, auth, signIn } = setUp()
  const old = (await signIn()).get('state')
  const state = (await signIn()).get('state')
  for (const address of [
    `nuvra:?state=${old}&code=Ab`,
    `nuvra:?state=${state}`,
    `https://x.test/?state=${state}&code=Ab`,
    'nuvra',
  ]) {
    await auth.handleAuthCallback(address)
  }
  expect(fakeServer).not.toHaveBeenCalled()
  expect(shell.events).toEqual([])
  await auth.handleAuthCallback(`nuvra://signed-in?state=${state}&code=Ab`)
  expect(sent().body['code']).toBe('Ab')
  expect(shell.events).toHaveLength(1)
})

test.each([
  ['a refused code', () => new Response('{}', { status: 400 }), INVALID],
  ['a response without tokens', () => Response.json({ access: '' }), 'The server did not return a session.'],
  ['a response that is not JSON', () => new Response('<html>'), UNREACHABLE],
  ['an unreachable server', () => Promise.reject(new TypeError('fetch failed')), UNREACHABLE],
])('reports %s and lets the user try again', async (_name, respond, message) => {
  const { signIn, paste, failures } = setUp()
  await signIn()
  fakeServer.mockImplementationOnce(async () => respond())
  expect(await paste('AAAA1111')).toBe(false)
  expect(failures()).toEqual([message])
  expect(await paste('BBBB2222')).toBe(true)
})

test('the web page gets the sign-in address that no browser has opened, unless the attempt was cancelled', async () => {
  const { shell, auth, signIn } = setUp()
  const query = await signIn()
  shell.notOpened?.()
  expect(shell.events).toEqual([{ event: 'auth:not-opened', payload: shell.log[0]?.replace('open ', '') }])
  expect([...query.keys()].sort()).toEqual(['code_challenge', 'code_challenge_method', 'state', 'theme'])
  await auth.requests['auth:cancel']()
  shell.notOpened?.()
  expect(shell.events).toHaveLength(1)
})

test('blank codes are ignored, and an attempt ends after five minutes or when it is cancelled', async () => {
  const { auth, signIn, paste, failures } = setUp()
  await signIn()
  expect([await paste('  '), await paste(7)]).toEqual([false, false])
  expect(failures()).toEqual([])

  vi.setSystemTime(Date.now() + 6 * 60_000)
  expect(await paste('AAAA1111')).toBe(false)
  vi.useRealTimers()
  await signIn()
  await auth.requests['auth:cancel']()
  expect(await paste('AAAA1111')).toBe(false)
  expect(failures()).toEqual([EXPIRED, EXPIRED])
})

test('signing out revokes the token, and deletes the session even if the server cannot be reached', async () => {
  const { shell, auth } = setUp()
  await auth.requests['auth:set']('{"access":"a1","refresh":"r1"}')
  fakeServer.mockRejectedValueOnce(new TypeError('fetch failed'))
  expect(await auth.requests['auth:sign-out']('r1')).toBe(true)
  const { address, body, headers } = sent()
  expect([address, body]).toEqual(['http://api.test/api/auth/logout/', { refresh: 'r1' }])
  expect(headers).toMatchObject({ Authorization: 'Bearer a1' })
  expect(await auth.requests['auth:get']()).toBeNull()
  expect(shell.events).toEqual([{ event: 'auth:signed-out', payload: undefined }])

  await auth.requests['auth:sign-out'](null)
  expect(fakeServer).toHaveBeenCalledTimes(1)
})

test('signing out does not wait for a server that hangs', async () => {
  const { auth } = setUp()
  await auth.requests['auth:set']('{"access":"a1","refresh":"r1"}')
  fakeServer.mockReturnValueOnce(new Promise(() => {}))
  expect(await auth.requests['auth:sign-out']('r1')).toBe(true)
  expect(await auth.requests['auth:get']()).toBeNull()
})

test('restores the session when a key store that was locked at the start is unlocked', async () => {
  vi.useFakeTimers()
  const shell = fakeShell()
  let reads = 0
  const tokens = {
    readTokens: () => Promise.resolve(++reads < 3 ? ('locked' as const) : { text: '{"access":"a1"}' }),
    writeTokens: () => Promise.resolve(true),
    clearTokens: () => Promise.resolve(true as const),
  }
  const auth = registerAuth(shell, { tokens, apiBase: 'http://api.test', webAuthUrl: 'http://web.test' })
  expect(await auth.requests['auth:get']()).toBeNull()
  await vi.advanceTimersByTimeAsync(5_000)
  expect(shell.events).toEqual([])
  await vi.advanceTimersByTimeAsync(10_000)
  expect(shell.events).toEqual([{ event: 'auth:signed-in', payload: undefined }])
  vi.useRealTimers()
})
