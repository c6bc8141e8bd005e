import { execFileSync } from 'node:child_process'
import { once } from 'node:events'
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { request } from 'node:http'
import { connect, createServer, type Socket } from 'node:net'
import { join } from 'node:path'
import websocket from '@fastify/websocket'
import Fastify from 'fastify'
import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { NuvraBridge } from '../src/bridge/contract'
import { newHome, signUp, startApp, type App } from './app'
import { launchBrowser } from './browser'

const home = newHome()
const data = join(home.folder, '.local', 'share', 'nuvra')
let browser: Browser
let page: Page
let app: App

beforeAll(async () => {
  mkdirSync(data, { recursive: true })
  writeFileSync(join(home.folder, 'tone.wav'), tone(2))
  writeFileSync(join(data, 'media.json'), JSON.stringify({ m1: join(home.folder, 'tone.wav') }))
  ;[browser, app] = await Promise.all([launchBrowser(), startApp(home.folder)])
  page = await browser.newPage()
  await page.goto(app.address)
})

afterAll(async () => {
  await browser.close()
  await app.end()
  home.remove()
})

const workspace = () => page.getByText('Personal').first().waitFor()

test('a new user signs in through the browser and stays signed in', async () => {
  await signUp(page)
  await workspace()
  const { origin } = new URL(app.address)

  await app.end()
  app = await startApp(home.folder)
  expect(new URL(app.address).origin).toBe(origin)
  await page.reload()
  await workspace()

  // Killed, it has no time to say goodbye; the open page finds the next one by itself.
  const failures: string[] = []
  page.on('console', (message) => failures.push(`${message.location().url} ${message.text()}`))
  await app.end('SIGKILL')
  const searches = () => failures.filter((text) => text.includes('nuvra-bridge'))
  await expect.poll(() => searches().length, { timeout: 5000 }).toBeGreaterThan(1)
  // After many of them a browser lets some seconds pass before the next one.
  expect(searches().join()).not.toContain('WebSocket')
  app = await startApp(home.folder)
  const stored = await page.evaluate(() => (window as unknown as { nuvra: NuvraBridge }).nuvra.auth.get())
  expect(stored).toContain('access')
})

test('the fonts are there for the first text', async () => {
  // Without an answer there is no text yet that could ask for them.
  await page.route('**/api/**', () => undefined)
  const asked = ['inter', 'hanken'].map((name) => page.waitForRequest(new RegExp(`/${name}.*woff2$`)))
  await page.reload()
  await Promise.all(asked)
  await page.unroute('**/api/**')
  await page.reload()
  await workspace()
})

test('who asks for a server that has died waits for the next one, and nobody else gets its port', async () => {
  const { server: port } = JSON.parse(readFileSync(join(data, 'ports.json'), 'utf8')) as { server: number }
  const server = execFileSync('pgrep', ['-P', String(app.process.pid)], { encoding: 'utf8' }).trim()
  process.kill(Number(server), 'SIGKILL')
  const answered = answers(page)
  expect(await once(createServer().listen(port, '127.0.0.1'), 'error')).toMatchObject([
    { code: 'EADDRINUSE' },
  ])
  expect(await answered).toBe(true)
  await page.reload()
  await workspace()
})

test('a tab that outlives Nuvra tells nothing to who takes its ports, and goes on with the next one', async () => {
  const ports = JSON.parse(readFileSync(join(data, 'ports.json'), 'utf8')) as Record<string, number>
  await app.end('SIGKILL')
  const heard: string[] = []
  let greeted = 0
  const strangers = Object.values(ports).map(async (port) => {
    const stranger = Fastify({ forceCloseConnections: true })
    await stranger.register(websocket)
    stranger.get('/nuvra-bridge', { websocket: true }, (socket) => {
      greeted++
      socket.on('message', (sent: Buffer) => heard.push(String(sent)))
      socket.send(JSON.stringify({ number: '1', proof: Array(32).fill(1) }))
    })
    stranger.all('/api/*', ({ url }) => heard.push(url))
    await stranger.listen({ port, host: '127.0.0.1' })
    return stranger
  })
  await page.getByRole('button', { name: 'Habits', exact: true }).first().click()
  await expect.poll(() => greeted, { timeout: 20_000 }).toBeGreaterThan(2)
  for (const stranger of strangers) await (await stranger).close()
  expect(heard).toEqual([])

  app = await startApp(home.folder)
  const stored = await page.evaluate(() => (window as unknown as { nuvra: NuvraBridge }).nuvra.auth.get())
  expect(stored).toContain('access')
  await page.reload()
  await workspace()
})

test('a tab whose server has another address by now tells nothing to who has the old one', async () => {
  const { server: port } = JSON.parse(readFileSync(join(data, 'ports.json'), 'utf8')) as { server: number }
  await app.end('SIGKILL')
  const heard: string[] = []
  const stranger = Fastify({ forceCloseConnections: true })
  stranger.all('/*', ({ method, url }) => heard.push(`${method} ${url}`))
  await stranger.listen({ port, host: '127.0.0.1' })
  app = await startApp(home.folder)
  await page.getByRole('button', { name: 'Goals', exact: true }).first().click()
  // So long the tab takes at most to find the host.
  await page.waitForTimeout(2000)
  expect(heard).toEqual([])
  await page.reload()
  await workspace()

  await app.end()
  await stranger.close()
  app = await startApp(home.folder)
  await page.reload()
  await workspace()
})

test('a program that had its port passes nothing on between a tab and the next Nuvra', async () => {
  const { port } = new URL(app.address)
  await app.end('SIGKILL')
  const held: Socket[] = []
  const stranger = createServer((socket) => {
    socket
      .on('error', () => undefined)
      .once('data', (asked) => {
        // A tab asks for a WebSocket once anybody answers.
        if (!/^upgrade:/im.test(String(asked))) return socket.end('HTTP/1.1 404 Not Found\r\n\r\n')
        socket.pause().unshift(asked)
        return held.push(socket)
      })
  })
  await once(stranger.listen(Number(port), '127.0.0.1'), 'listening')
  await expect.poll(() => held.length).toBeGreaterThan(0)
  stranger.close()

  app = await startApp(home.folder)
  const sent: number[] = []
  for (const socket of held) {
    const host = connect(Number(port), '127.0.0.1').on('error', () => undefined)
    socket
      .on('data', ([first = 0]: Buffer) => sent.push(first))
      .pipe(host)
      .pipe(socket)
  }
  const stored = await page.evaluate(() => (window as unknown as { nuvra: NuvraBridge }).nuvra.auth.get())
  expect(stored).toContain('access')
  const [asksForSocket, leaves] = ['G'.charCodeAt(0), 0x88]
  expect(sent.filter((first) => first !== asksForSocket && first !== leaves)).toEqual([])
  await page.reload()
  await workspace()
})

test('a second start shows the way in to another browser, once', async () => {
  const second = await startApp(home.folder)
  const stranger = await browser.newContext()
  const other = await stranger.newPage()
  expect((await other.goto(new URL(second.address).origin))?.status()).toBe(403)
  expect((await other.goto(second.address))?.status()).toBe(200)
  await stranger.clearCookies()
  expect((await other.goto(second.address))?.status()).toBe(403)
  await stranger.close()
})

test('an address that was followed from another site lets in who enters it again', async () => {
  const { address } = await startApp(home.folder)
  const stranger = await browser.newContext()
  const other = await stranger.newPage()
  const link = `<a href="${address}">Nuvra</a>`
  await other.route('http://elsewhere.test/', (route) =>
    route.fulfill({ contentType: 'text/html', body: link }),
  )
  await other.goto('http://elsewhere.test/')
  await other.getByRole('link').click()
  await other.getByText('This browser has not been let in yet.').waitFor()
  expect((await other.goto(other.url()))?.status()).toBe(200)
  await other.getByRole('button', { name: 'Sign in' }).or(other.getByText('Personal')).first().waitFor()
  await stranger.close()
})

test('a browser whose store is full stays let in when it loads the page anew', async () => {
  const { address } = await startApp(home.folder)
  const full = await browser.newContext()
  const other = await full.newPage()
  await other.goto(new URL(address).origin)
  await other.evaluate(() => {
    for (let size = 2 ** 22; size >= 1; size /= 2) {
      try {
        localStorage.setItem(`full${size}`, 'x'.repeat(size))
      } catch {
        // Half of it may fit.
      }
    }
  })
  await other.goto(address)
  await other.reload()
  await other.getByRole('button', { name: 'Sign in' }).or(other.getByText('Personal')).first().waitFor()
  await full.close()
})

test('an address opens the page that it names, and a browser is offered nothing of the desktop', async () => {
  await page.getByRole('button', { name: 'Goals', exact: true }).first().click()
  await expect.poll(() => new URL(page.url()).hash).toMatch(/^#\/p\//)
  const second = await startApp(home.folder)
  const other = await (await browser.newContext()).newPage()
  await other.goto(second.address + new URL(page.url()).hash)
  await other.getByRole('heading', { level: 1, name: 'Goals' }).waitFor()

  await other.keyboard.press('Control+f')
  await other.getByRole('combobox', { name: 'Search' }).fill('startup view')
  await other.getByRole('option', { name: 'Startup view' }).click()
  await other.getByRole('switch', { name: 'Reopen my tabs' }).waitFor()
  await expect.poll(() => other.getByRole('switch', { name: /computer starts/ }).count()).toBe(0)
  await other.context().close()
})

test('other pages of the same browser get nothing', async () => {
  const { host, port, origin } = new URL(app.address)
  const cookies = await page.context().cookies(origin)
  const cookie = cookies.map(({ name, value }) => `${name}=${value}`).join('; ')
  const upgrade = { connection: 'Upgrade', upgrade: 'websocket', 'sec-websocket-version': '13' }
  const status = (headers: Record<string, string>) =>
    new Promise<number | undefined>((resolve, reject) => {
      const key = { 'sec-websocket-key': 'dGhlIHNhbXBsZSBub25jZQ==' }
      const asked = request({
        host: '127.0.0.1',
        port,
        path: '/nuvra-bridge',
        headers: { ...key, ...upgrade, ...headers },
      })
      asked.once('upgrade', (answer, socket) => {
        socket.destroy()
        resolve(answer.statusCode)
      })
      asked.once('response', (answer) => resolve(answer.statusCode)).once('error', reject)
      asked.end()
    })
  expect(await status({ cookie, host, origin })).toBe(101)
  expect(await status({ cookie, host, origin: 'http://evil.test' })).toBe(403)
  expect(await status({ cookie, host: `evil.test:${port}`, origin })).toBe(403)
  expect(await status({ host, origin })).toBe(403)
})

test('the cookie alone, which every program on this machine may get, opens nothing', async () => {
  const { host, origin } = new URL(app.address)
  const stranger = await browser.newContext()
  await stranger.addCookies(await page.context().cookies(origin))
  const other = await stranger.newPage()
  await other.goto(origin)
  await other.getByText('This browser has not been let in yet.').waitFor()
  const listen = (query: string) =>
    other.evaluate(
      (address) =>
        new Promise<string[]>((resolve) => {
          const heard: string[] = []
          const socket = new WebSocket(address)
          socket.onclose = () => resolve(heard)
          socket.onmessage = ({ data }: MessageEvent<string>) => {
            heard.push(data)
            // The host's own proof is none of the page's.
            if (heard.length === 1)
              socket.send(Uint8Array.from((JSON.parse(data) as { proof: number[] }).proof))
            socket.send(JSON.stringify({ kind: 'call', id: 1, operation: 'auth:get', args: [] }))
          }
        }),
      `ws://${host}/nuvra-bridge${query}`,
    )
  expect(await listen('?number=1')).toHaveLength(1)
  // Tabs from before there was a key would show the host's greeting as a notice, again and again.
  expect(await listen('')).toEqual([])
  await stranger.close()
})

test('the user’s own audio files play by their private address', async () => {
  const played = await page.evaluate(async () => {
    const player = new Audio('nuvra-audio://m1')
    const tag = document.createElement('audio')
    tag.setAttribute('src', 'nuvra-audio://m1')
    for (const element of [player, tag]) {
      await new Promise((resolve, reject) => {
        element.addEventListener('loadedmetadata', resolve)
        element.addEventListener('error', () => reject(new Error(element.error?.message)))
        element.load()
      })
    }
    player.currentTime = 1.5
    await new Promise((resolve) => player.addEventListener('seeked', resolve))
    return [player.src, tag.getAttribute('src'), player.duration, player.currentTime]
  })
  expect(played).toEqual(['nuvra-audio://m1', 'nuvra-audio://m1', 2, 1.5])
})

test('reminders show as the browser’s notices', async () => {
  await page.context().grantPermissions(['notifications'])
  const seen = await page.evaluate(async () => {
    const { nuvra } = window as unknown as { nuvra: NuvraBridge }
    const notice = new Promise<string[]>((resolve) => {
      const Real = Notification
      window.Notification = class extends Real {
        constructor(title: string, options?: NotificationOptions) {
          super(title, options)
          resolve([title, options?.body ?? ''])
        }
      }
    })
    const report = new Promise((resolve) => nuvra.reminders.onFired(resolve))
    const accepted = await nuvra.reminders.set([{ key: 'k1', at: 5, title: 'Call Ada', body: 'Home' }])
    return [accepted, await notice, await report]
  })
  expect(seen).toEqual([1, ['Call Ada', 'Home'], [{ key: 'k1', at: 5 }]])
})

function answers(page: Page) {
  return page.evaluate(async () => {
    const api = document.querySelector<HTMLMetaElement>('meta[name="nuvra-api"]')?.content ?? ''
    return fetch(`${api}/api/status/`).then(
      (reply) => reply.ok,
      () => false,
    )
  })
}

/** A WAV file of silence: 8,000 samples of one byte a second. */
function tone(seconds: number) {
  const size = 8000 * seconds
  const file = Buffer.alloc(44 + size, 128)
  file.write('RIFF', 0)
  file.writeUInt32LE(36 + size, 4)
  file.write('WAVEfmt ', 8)
  file.writeUInt32LE(16, 16)
  file.writeUInt16LE(1, 20)
  file.writeUInt16LE(1, 22)
  file.writeUInt32LE(8000, 24)
  file.writeUInt32LE(8000, 28)
  file.writeUInt16LE(1, 32)
  file.writeUInt16LE(8, 34)
  file.write('data', 36)
  file.writeUInt32LE(size, 40)
  return file
}
