import { execFileSync, fork, type ChildProcess } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync } from 'node:fs'
import { createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { build } from 'vite'
import { afterEach, beforeAll, beforeEach, expect, test } from 'vitest'
import { programs } from '../../scripts/build.js'
import { codeIn, newAttempt, PASSWORD } from './testing.ts'

// Inside the project, so that the program finds the native module of the database.
const outDir = join(import.meta.dirname, '../../node_modules/.cache/server-test')

let folder: string
let port: number
let child: ChildProcess
let output: string

beforeAll(async () => {
  await build({ ...programs[0], build: { ...programs[0]?.build, outDir } })
})

beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'nuvra-server-'))
  output = ''
  const probe = createServer().listen(0, '127.0.0.1')
  await once(probe, 'listening')
  port = (probe.address() as { port: number }).port
  await new Promise((resolve) => probe.close(resolve))
})

afterEach(async () => {
  await end('SIGKILL')
  rmSync(folder, { recursive: true })
})

function start(env = {}) {
  child = fork(join(outDir, 'main.js'), {
    env: { ...process.env, NUVRA_SERVER_PORT: String(port), NUVRA_DATA_DIR: folder, ...env },
    stdio: ['ignore', 'pipe', 'pipe', 'ipc'],
  })
  for (const stream of [child.stdout, child.stderr]) stream?.on('data', (part) => (output += String(part)))
  return child
}

const ready = ({ stdout }: ChildProcess) => stdout && once(stdout, 'data')

async function end(signal: NodeJS.Signals) {
  if (child.exitCode !== null || child.signalCode !== null) return child.exitCode
  child.kill(signal)
  await once(child, 'exit')
  return child.exitCode
}

async function send(method: string, path: string, body?: object | URLSearchParams, access?: string) {
  const reply = await fetch(`http://127.0.0.1:${port}${path}`, {
    method,
    headers: {
      ...(!(body instanceof URLSearchParams) && { 'content-type': 'application/json' }),
      ...(access && { authorization: `Bearer ${access}` }),
    },
    ...(body && { body: body instanceof URLSearchParams ? body : JSON.stringify(body) }),
  })
  return { status: reply.status, text: await reply.text() }
}

/** Creates an account and returns the secrets that are exchanged on the way. */
async function signUp() {
  const { address, verifier } = newAttempt()
  const form = new URLSearchParams({ email: 'anna@example.com', password: PASSWORD, new: 'yes' })
  const code = codeIn((await send('POST', address, form)).text)
  const { text } = await send('POST', '/api/auth/desktop/token/', { code, code_verifier: verifier })
  return { code, ...(JSON.parse(text) as { access: string; refresh: string }) }
}

test('a server that is killed while it writes keeps everything that it has confirmed', async () => {
  await ready(start())
  const { access } = await signUp()
  const confirmed = new Map<string, string>()

  for (let round = 0; round < 3; round++) {
    if (round > 0) await ready(start())
    const enough = confirmed.size + 200
    const writers = Array.from({ length: 12 }, async (_, writer) => {
      for (let count = 0; ; count++) {
        const body = `${round} ${writer} ${count}`
        const { text } = await send('POST', '/api/captures/', { body }, access)
        confirmed.set((JSON.parse(text) as { id: string }).id, body)
        if (confirmed.size === enough) child.kill('SIGKILL')
      }
    })
    // Each writer rejects when its connection breaks.
    await Promise.allSettled(writers)
  }

  await ready(start())
  const { text } = await send('GET', '/api/captures/', undefined, access)
  const stored = new Map(
    (JSON.parse(text) as { id: string; body: string }[]).map(({ id, body }) => [id, body]),
  )
  expect(confirmed.size).toBeGreaterThanOrEqual(600)
  for (const [id, body] of confirmed) expect(stored.get(id)).toBe(body)
})

test('writes no secrets to its files or its output', async () => {
  await ready(start())
  const { code, access, refresh } = await signUp()
  await send(
    'POST',
    newAttempt().address,
    new URLSearchParams({ email: 'anna@example.com', password: 'wrong one', new: '' }),
  )
  await send('POST', '/api/token/refresh/', { refresh, extra: 1 })
  await send('GET', `/api/auth/me/?token=${access}`, undefined, 'unknown')

  const files = readdirSync(folder).map((name) => join(folder, name))
  const everything = [output, ...files.map((file) => readFileSync(file, 'latin1'))].join('\n')
  expect(everything).toContain('anna@example.com')
  for (const secret of [PASSWORD, 'wrong one', code, access, refresh])
    expect(everything).not.toContain(secret)
  for (const file of files) expect(statSync(file).mode & 0o077).toBe(0)
})

test('prints its address and where its mail goes, and leaves a single file when it is stopped', async () => {
  await ready(start())
  await signUp()
  expect(await end('SIGTERM')).toBe(0)
  expect(output).toBe(
    `Nuvra's server is ready on http://127.0.0.1:${port}\n` +
      `Its mail is written to the folder ${folder}/mail, because NUVRA_SMTP_URL is not set.\n`,
  )
  expect(readdirSync(folder)).toEqual(['nuvra.sqlite'])
})

test('serves connections from the host, and finishes running requests before it stops', async () => {
  const host = createServer({ pauseOnConnect: true }, (socket) => child.send('connection', socket))
  host.listen(port, '127.0.0.1')
  await once(start({ NUVRA_HOST_ADDRESS: `http://127.0.0.1:${port}` }), 'message')
  const { access } = await signUp()
  const slow = send(
    'POST',
    newAttempt().address,
    new URLSearchParams({ email: 'b@example.com', password: PASSWORD, new: 'yes' }),
  )
  // The server is still hashing the password of the slow request.
  expect((await send('GET', '/api/auth/me/', undefined, access)).status).toBe(200)
  child.kill('SIGTERM')
  expect(codeIn((await slow).text)).toHaveLength(8)
  host.close()
})

test('reports that there may be no room when the system refuses a write, although the disk is not full', async () => {
  await ready(start())
  const { access } = await signUp()
  execFileSync('prlimit', [`--pid=${child.pid}`, '--fsize=1000000'])
  const { status, text } = await send('POST', '/api/captures/', { body: 'x'.repeat(1_000_000) }, access)
  expect([status, text]).toEqual([507, expect.stringContaining('may be no room')])
  expect((await send('GET', '/api/captures/', undefined, access)).text).toBe('[]')
})

test('says why it cannot start', async () => {
  const other = createServer().listen(port, '127.0.0.1')
  await once(other, 'listening')
  const [code] = (await once(start(), 'exit')) as [number]
  await new Promise((resolve) => other.close(resolve))
  expect(code).toBe(1)
  expect(output).toBe(
    `Nuvra's server cannot start: another program uses port ${port}. Choose one with NUVRA_SERVER_PORT.\n`,
  )

  for (const [variable, value, words] of [
    ['NUVRA_PUBLIC_URL', 'https://nuvra example.com', 'must look like https://nuvra.example.com.'],
    [
      'NUVRA_DATA_DIR',
      '~/family',
      `must begin with “/”. “~/family” would be the folder ${resolve('~/family')}.`,
    ],
    ['NUVRA_SERVER_PORT', 'abc', 'must be a number up to 65535, not “abc”.'],
    ['NUVRA_SERVER_PORT', '99999', 'must be a number up to 65535, not “99999”.'],
  ] as const) {
    output = ''
    expect(await once(start({ [variable]: value }), 'close')).toEqual([1, null])
    expect(output).toBe(`Nuvra's server cannot start: ${variable} ${words}\n`)
  }
})
