/*
 * Starts Nuvra in a temporary home folder, drives it with a browser, and checks how an open tab
 * and the host find, recognise and refuse each other. One home, one signed-in page and one app are
 * shared by the tests, so a test that stops or kills the app stores its successor in `app`, where
 * the hook after each test looks for a live process. Several tests kill the host and put another
 * program on its ports before the next start. Others open a second browser context, which has no
 * cookies or storage of the first. The audio and reminder tests use the same connected page.
 */
import { execFileSync } from 'node:child_process'
import { once } from 'node:events'
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { request } from 'node:http'
import { connect, createServer, type Socket } from 'node:net'
import { join } from 'node:path'
import websocket from '@fastify/websocket'
import Fastify from 'fastify'
import type { Browser, Page } from 'playwright-core'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import type { NuvraBridge } from '../src/bridge/contract'
import { createHome, signUp, startApp, type App } from './app'
import { launchBrowser } from './browser'

/**
 * The folder is created while the module loads, before any hook runs, so the paths below can be
 * constants.
 */
const home = await createHome()
const data = join(home.folder, '.local', 'share', 'nuvra')
let browser: Browser
let page: Page
let app: App

beforeAll(async () => {
  mkdirSync(data, { recursive: true })
  // The length of two seconds is what the audio test later expects as the duration.
  writeFileSync(join(home.folder, 'tone.wav'), silentWav(2))
  // The id m1 leads to the file just written. Both are in place before the first start below.
  writeFileSync(join(data, 'media.json'), JSON.stringify({ m1: join(home.folder, 'tone.wav') }))
  ;[browser, app] = await Promise.all([launchBrowser(), startApp(home.folder)])
  page = await browser.newPage()
  await page.goto(app.address)
  await signUp(page)
})

/** Nuvra has to work after every test, whatever that has done to it. */
afterEach(async () => {
  // Node leaves `exitCode` null when a signal has ended a process, so a killed app is recognised
  // by `signalCode` alone. Both are null while it runs.
  const { exitCode, signalCode } = app.process
  if (exitCode !== null || signalCode !== null) app = await startApp(home.folder)
  // Has to come before the reload: a handler that leaves requests unanswered, as in the font test,
  // would hold up the reloaded page too.
  await page.unrouteAll()
  await page.reload()
  await workspace()
})

// The folder goes last, after the browser and the app that uses it have ended.
afterAll(async () => {
  await browser.close()
  await app.stop()
  home.remove()
})

/**
 * The call goes through the page's bridge, so after a restart it also shows that the open tab has
 * reached the next host without a reload.
 */
const storedSession = () =>
  page.evaluate(() => (window as unknown as { nuvra: NuvraBridge }).nuvra.auth.get())
/** Waits until a port is free: the server of a killed host takes a moment to exit. */
async function portReleased(port: number) {
  // Resolves to true if something accepts the connection: `destroy()` returns the socket, whose
  // `destroyed` is then true, so the probe is closed in the same step. A refused connection ends
  // in the error handler and gives false.
  const isTaken = () =>
    new Promise<boolean>((resolve) => {
      const socket = connect(port, '127.0.0.1', () => resolve(socket.destroy().destroyed))
      socket.once('error', () => resolve(false))
    })
  await expect.poll(isTaken).toBe(false)
}
/**
 * Several elements may contain this text, and `waitFor` rejects a locator that matches more than
 * one, hence `first()`.
 */
const workspace = () => page.getByText('Personal').first().waitFor()

test('a new user stays signed in when Nuvra is restarted or killed', async () => {
  const { origin } = new URL(app.address)

  await app.stop()
  app = await startApp(home.folder)
  // The open tab keeps its address, and browsers keep storage per origin, so a changed port would
  // cut the tab off from both.
  expect(new URL(app.address).origin).toBe(origin)
  await page.reload()
  await workspace()

  // A killed Nuvra can't tell the open tab that it ends, so the tab has to find the next one by itself.
  const failures: string[] = []
  // The browser logs a failed connection with its address, which is in the location or the text,
  // so both are kept for the filter below.
  page.on('console', (message) => failures.push(`${message.location().url} ${message.text()}`))
  await app.stop('SIGKILL')
  const attempts = () => failures.filter((text) => text.includes('nuvra-bridge'))
  // More than one failure shows that the tab keeps trying, and does not give up after the first
  // attempt.
  await expect.poll(() => attempts().length, { timeout: 5000 }).toBeGreaterThan(1)
  // After many failed WebSockets, a browser waits for some seconds before the next one.
  expect(attempts().join()).not.toContain('WebSocket')
  app = await startApp(home.folder)
  expect(await storedSession()).toContain('access')
})

test('the fonts are loaded before the first text is rendered', async () => {
  // While the server does not respond, there is no text that could request a font.
  await page.route('**/api/**', () => undefined)
  // The waiting begins before the reload, or a request that goes out early would be missed. For
  // 'inter', an address that ends in /inter-x.woff2 matches.
  const requests = ['inter', 'hanken'].map((name) => page.waitForRequest(new RegExp(`/${name}.*woff2$`)))
  await page.reload()
  await Promise.all(requests)
})

test('a request waits until a killed server runs again, and no other program can take its port', async () => {
  const { server: port } = JSON.parse(readFileSync(join(data, 'ports.json'), 'utf8')) as { server: number }
  // Lists the child processes of the host. The host must have exactly one, since two lines of
  // output would turn into NaN in the next step.
  const server = execFileSync('pgrep', ['-P', String(app.process.pid)], { encoding: 'utf8' }).trim()
  process.kill(Number(server), 'SIGKILL')
  // Not awaited yet: the request has to be pending while the server is down. Its result is checked
  // at the end.
  const succeeded = requestStatus(page)
  // `once` resolves with the arguments of the event, here an array with the error. The error shows
  // that the port is still held although its server is dead. On a free port no error would come,
  // and the test would time out.
  expect(await once(createServer().listen(port, '127.0.0.1'), 'error')).toMatchObject([
    { code: 'EADDRINUSE' },
  ])
  expect(await succeeded).toBe(true)
})

test('a tab sends nothing to programs that take the ports of a killed Nuvra, and works again with the next one', async () => {
  const ports = JSON.parse(readFileSync(join(data, 'ports.json'), 'utf8')) as Record<string, number>
  await app.stop('SIGKILL')
  const received: string[] = []
  let connections = 0
  const impostors = Object.values(ports).map(async (port) => {
    // Makes `close()` end open connections, which the tab's WebSockets would otherwise hold up.
    const impostor = Fastify({ forceCloseConnections: true })
    await impostor.register(websocket)
    impostor.get('/nuvra-bridge', { websocket: true }, (socket) => {
      connections++
      socket.on('message', (message: Buffer) => received.push(String(message)))
      // Greets the tab as a host does, but with a made-up proof. A tab that accepted it would go
      // on to send messages, which end up in `received`.
      socket.send(JSON.stringify({ number: '1', proof: Array(32).fill(1) }))
    })
    impostor.all('/api/*', ({ url }) => received.push(url))
    // Listening before the killed app's server has exited would fail, as the port would still be
    // taken.
    await portReleased(port)
    await impostor.listen({ port, host: '127.0.0.1' })
    return impostor
  })
  await page.getByRole('button', { name: 'Habits', exact: true }).first().click()
  // An empty list proves something only once the tab has met the impostors, so this waits for a
  // third connection.
  await expect.poll(() => connections, { timeout: 20_000 }).toBeGreaterThan(2)
  // The array holds promises, hence the inner `await`. All ports are given back before Nuvra
  // starts again.
  for (const impostor of impostors) await (await impostor).close()
  expect(received).toEqual([])

  app = await startApp(home.folder)
  expect(await storedSession()).toContain('access')
})

test('a tab sends nothing to the old address of a server that has moved to another port', async () => {
  const { server: port } = JSON.parse(readFileSync(join(data, 'ports.json'), 'utf8')) as { server: number }
  await app.stop('SIGKILL')
  const received: string[] = []
  const impostor = Fastify({ forceCloseConnections: true })
  impostor.all('/*', ({ method, url }) => received.push(`${method} ${url}`))
  await portReleased(port)
  await impostor.listen({ port, host: '127.0.0.1' })
  // The impostor still holds the old port, so this start has to put the server on another one.
  app = await startApp(home.folder)
  await page.getByRole('button', { name: 'Goals', exact: true }).first().click()
  // The tab finds the host within this time.
  await page.waitForTimeout(2000)
  expect(received).toEqual([])
  await page.reload()
  await workspace()

  // The impostor gives the port back before the next start, so the following tests do not begin
  // with it taken.
  await app.stop()
  await impostor.close()
  app = await startApp(home.folder)
})

test('a program that relays the connection between a tab and the next Nuvra gets no messages', async () => {
  const { port } = new URL(app.address)
  await app.stop('SIGKILL')
  const sockets: Socket[] = []
  const impostor = createServer((socket) => {
    // Without an error listener, a broken connection would end the whole test process.
    socket
      .on('error', () => undefined)
      .once('data', (request) => {
        // A tab requests a WebSocket as soon as something responds on the port.
        if (!/^upgrade:/im.test(String(request))) return socket.end('HTTP/1.1 404 Not Found\r\n\r\n')
        // Reading the first chunk has consumed it. It is put back, and the socket paused, so that
        // the relay below can pass on the complete request later.
        socket.pause().unshift(request)
        return sockets.push(socket)
      })
  })
  await once(impostor.listen(Number(port), '127.0.0.1'), 'listening')
  await expect.poll(() => sockets.length).toBeGreaterThan(0)
  // Stops listening, which frees the port for the next Nuvra, while the connections already
  // accepted stay open.
  impostor.close()

  app = await startApp(home.folder)
  const sent: number[] = []
  for (const socket of sockets) {
    const host = connect(Number(port), '127.0.0.1').on('error', () => undefined)
    // Notes the first byte of each chunk from the tab, then pipes tab to host and host to tab, as
    // `pipe` returns its target.
    socket
      .on('data', ([first = 0]: Buffer) => sent.push(first))
      .pipe(host)
      .pipe(socket)
  }
  expect(await storedSession()).toContain('access')
  // A WebSocket frame begins with 0x80 plus its type, and a close frame has type 8. A text message
  // would begin with 0x81 and stay in the filtered list.
  const [httpRequest, closeFrame] = ['G'.charCodeAt(0), 0x88]
  expect(sent.filter((first) => first !== httpRequest && first !== closeFrame)).toEqual([])
})

test('the address of a second start gives one other browser access', async () => {
  const second = await startApp(home.folder)
  // A new context shares no cookies or storage with the first, so it counts as another browser.
  const otherBrowser = await browser.newContext()
  const other = await otherBrowser.newPage()
  expect((await other.goto(new URL(second.address).origin))?.status()).toBe(403)
  expect((await other.goto(second.address))?.status()).toBe(200)
  await otherBrowser.clearCookies()
  // The cookies are gone and the address has been used once, so the same address no longer opens.
  expect((await other.goto(second.address))?.status()).toBe(403)
  await otherBrowser.close()
})

test('an address that another site links to is refused, and works when the user enters it', async () => {
  const { address } = await startApp(home.folder)
  const otherBrowser = await browser.newContext()
  const other = await otherBrowser.newPage()
  const link = `<a href="${address}">Nuvra</a>`
  // The other site is answered by the test itself, without any network.
  await other.route('http://elsewhere.test/', (route) =>
    route.fulfill({ contentType: 'text/html', body: link }),
  )
  await other.goto('http://elsewhere.test/')
  await other.getByRole('link').click()
  await other.getByText('This browser has not been let in yet.').waitFor()
  // `goto` has no linking page, as when a user enters the address. Status 200 also shows that the
  // refused click has not used the address up.
  expect((await other.goto(other.url()))?.status()).toBe(200)
  await other.getByRole('button', { name: 'Sign in' }).or(other.getByText('Personal')).first().waitFor()
  await otherBrowser.close()
})

test('a browser whose storage is full still has access after a reload', async () => {
  const { address } = await startApp(home.folder)
  const full = await browser.newContext()
  const other = await full.newPage()
  // Storage belongs to an origin, so the page must be on Nuvra's origin before it is filled, even
  // though access is refused there.
  await other.goto(new URL(address).origin)
  await other.evaluate(() => {
    // Halving fills the space with few writes. With room for 5,000,000 characters, and the keys
    // left aside, 4,194,304 fit, the next two sizes fail, and 524,288 fit into the 805,696 that
    // are left.
    for (let size = 2 ** 22; size >= 1; size /= 2) {
      try {
        localStorage.setItem(`full${size}`, 'x'.repeat(size))
      } catch {
        // A text of half the size may still fit.
      }
    }
  })
  await other.goto(address)
  await other.reload()
  await other.getByRole('button', { name: 'Sign in' }).or(other.getByText('Personal')).first().waitFor()
  await full.close()
})

test('an address opens the page that it names, and a browser has no settings of the desktop', async () => {
  await page.getByRole('button', { name: 'Goals', exact: true }).first().click()
  await expect.poll(() => new URL(page.url()).hash).toMatch(/^#\/p\//)
  const second = await startApp(home.folder)
  const other = await (await browser.newContext()).newPage()
  await other.goto(second.address + new URL(page.url()).hash)
  await other.getByRole('heading', { level: 1, name: 'Goals' }).waitFor()

  await other.keyboard.press('Control+f')
  await other.getByRole('combobox', { name: 'Search' }).fill('startup view')
  await other.getByRole('option', { name: 'Startup view' }).click()
  // This switch shows that the settings have been rendered, without which the absence of the other
  // one would mean nothing.
  await other.getByRole('switch', { name: 'Reopen my tabs' }).waitFor()
  await expect.poll(() => other.getByRole('switch', { name: /computer starts/ }).count()).toBe(0)
  await other.context().close()
})

test("only Nuvra's own page can connect to the host", async () => {
  const { host, port, origin } = new URL(app.address)
  const cookies = await page.context().cookies(origin)
  const cookie = cookies.map(({ name, value }) => `${name}=${value}`).join('; ')
  const upgrade = { connection: 'Upgrade', upgrade: 'websocket', 'sec-websocket-version': '13' }
  // Sends the handshake from Node, because a page can't choose its own Host and Origin headers.
  // Node emits 'upgrade' for an accepted handshake and 'response' for a refusal, and either gives
  // the status.
  const status = (headers: Record<string, string>) =>
    new Promise<number | undefined>((resolve, reject) => {
      const key = { 'sec-websocket-key': 'dGhlIHNhbXBsZSBub25jZQ==' }
      const upgradeRequest = request({
        host: '127.0.0.1',
        port,
        path: '/nuvra-bridge',
        headers: { ...key, ...upgrade, ...headers },
      })
      upgradeRequest.once('upgrade', (response, socket) => {
        socket.destroy()
        resolve(response.statusCode)
      })
      upgradeRequest.once('response', (response) => resolve(response.statusCode)).once('error', reject)
      upgradeRequest.end()
    })
  // This request is accepted, and each of the next three differs from it in one header, so each
  // refusal is due to that header.
  expect(await status({ cookie, host, origin })).toBe(101)
  expect(await status({ cookie, host, origin: 'http://evil.test' })).toBe(403)
  expect(await status({ cookie, host: `evil.test:${port}`, origin })).toBe(403)
  expect(await status({ host, origin })).toBe(403)
})

test('the cookie alone, which every program on this machine can get, gives no access', async () => {
  const { host, origin } = new URL(app.address)
  const otherBrowser = await browser.newContext()
  await otherBrowser.addCookies(await page.context().cookies(origin))
  const other = await otherBrowser.newPage()
  await other.goto(origin)
  await other.getByText('This browser has not been let in yet.').waitFor()
  // Collects what the host sends until it closes the connection. The promise depends on that
  // close, so a host that kept the socket open would make the test time out.
  const listen = (query: string) =>
    other.evaluate(
      (address) =>
        new Promise<string[]>((resolve) => {
          const received: string[] = []
          const socket = new WebSocket(address)
          socket.onclose = () => resolve(received)
          socket.onmessage = ({ data }: MessageEvent<string>) => {
            received.push(data)
            // The host must not accept its own proof as the page's.
            if (received.length === 1)
              socket.send(Uint8Array.from((JSON.parse(data) as { proof: number[] }).proof))
            // The call follows the wrong proof at once. An answer to it would be a second message
            // and break the expected length of one.
            socket.send(JSON.stringify({ kind: 'call', id: 1, operation: 'auth:get', args: [] }))
          }
        }),
      `ws://${host}/nuvra-bridge${query}`,
    )
  expect(await listen('?number=1')).toHaveLength(1)
  // Tabs of older versions connect without a number. They would show the host's greeting as a notice, again and again.
  expect(await listen('')).toEqual([])
  await otherBrowser.close()
})

test('the user’s own audio files play from their private address', async () => {
  const played = await page.evaluate(async () => {
    const player = new Audio('nuvra-audio://m1')
    const tag = document.createElement('audio')
    tag.setAttribute('src', 'nuvra-audio://m1')
    for (const element of [player, tag]) {
      // The metadata has to be there before the duration can be read or a position set. A file
      // that can't be loaded fails the test with the browser's message.
      await new Promise((resolve, reject) => {
        element.addEventListener('loadedmetadata', resolve)
        element.addEventListener('error', () => reject(new Error(element.error?.message)))
        element.load()
      })
    }
    player.currentTime = 1.5
    // The event is fired asynchronously, so a listener added after the position was set still gets
    // it.
    await new Promise((resolve) => player.addEventListener('seeked', resolve))
    return [player.src, tag.getAttribute('src'), player.duration, player.currentTime]
  })
  expect(played).toEqual(['nuvra-audio://m1', 'nuvra-audio://m1', 2, 1.5])
})

test('reminders are shown as notifications of the browser', async () => {
  await page.context().grantPermissions(['notifications'])
  const seen = await page.evaluate(async () => {
    const { nuvra } = window as unknown as { nuvra: NuvraBridge }
    const notice = new Promise<string[]>((resolve) => {
      // The subclass still creates the real notification, and passes its title and text on to the
      // test.
      const Real = Notification
      window.Notification = class extends Real {
        constructor(title: string, options?: NotificationOptions) {
          super(title, options)
          resolve([title, options?.body ?? ''])
        }
      }
    })
    // The listener and the replaced class come before `set`, so that a reminder which fires at
    // once is not missed.
    const report = new Promise((resolve) => nuvra.reminders.onFired(resolve))
    const accepted = await nuvra.reminders.set([{ key: 'k1', at: 5, title: 'Call Ada', body: 'Home' }])
    return [accepted, await notice, await report]
  })
  expect(seen).toEqual([1, ['Call Ada', 'Home'], [{ key: 'k1', at: 5 }]])
})

/**
 * Runs `fetch` inside the page, so the request takes the same way as the page's own. A network
 * error becomes false instead of a rejection.
 */
function requestStatus(page: Page) {
  return page.evaluate(async () => {
    const api = document.querySelector<HTMLMetaElement>('meta[name="nuvra-api"]')?.content ?? ''
    return fetch(`${api}/api/status/`).then(
      (response) => response.ok,
      () => false,
    )
  })
}

/** Returns a silent WAV file, with 8,000 samples of one byte a second. */
function silentWav(seconds: number) {
  const size = 8000 * seconds
  // In 8-bit WAV, samples are unsigned and 128 is the silent middle. The first 44 bytes are all
  // overwritten by the header. Two seconds give 16,000 samples and a file of 16,044 bytes.
  const file = Buffer.alloc(44 + size, 128)
  file.write('RIFF', 0)
  // This size leaves out the first eight bytes of the file: 16,036 for two seconds.
  file.writeUInt32LE(36 + size, 4)
  file.write('WAVEfmt ', 8)
  file.writeUInt32LE(16, 16)
  // Format 1 is uncompressed PCM, followed by one channel, the sample rate, the bytes a second,
  // the bytes per sample and the bits per sample.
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
