/*
 * Runs the page server on a local port and visits it as one browser, whose first invitation leads
 * to the package message and whose second leads straight to the interface.
 */
import { randomBytes } from 'node:crypto'
import { expect, test } from 'vitest'
import { servePages } from './http.ts'

test('each browser is told once which packages the window lacks', async () => {
  const server = await servePages({
    secret: randomBytes(32),
    openPort: async (open) => {
      // Counts upwards until a port can be opened, so a port in use does not fail the test.
      let port = 28_100
      while (!(await open(port))) port++
      return port
    },
    missingPackages: ['gjs', 'gir1.2-gtk-3.0'],
    ready: Promise.resolve(),
    read: () => Promise.resolve({ type: 'text/html', body: 'the interface' }),
    apiBase: () => '',
    onPage: () => {},
  })
  let cookie = ''
  /** Opens an address as a browser does, with its redirects and its cookie. */
  async function open(address: string): Promise<string> {
    // `fetch` keeps no cookies, so redirects are followed by hand to send on what each response
    // sets.
    const response = await fetch(address, { redirect: 'manual', headers: { cookie } })
    cookie = response.headers.get('set-cookie')?.split(';')[0] ?? cookie
    const next = response.headers.get('location')
    return next === null ? response.text() : open(new URL(next, address).href)
  }

  try {
    const invitation = server.invite()
    const message = await open(invitation)
    expect(message.replace(/<.*?>/g, '')).toContain('sudo apt install gjs gir1.2-gtk-3.0')
    const [, next = ''] = /href="([^"]+)"/.exec(message) ?? []
    expect(await open(new URL(next, invitation).href)).toBe('the interface')
    // The cookie is still the same, so the message is skipped.
    expect(await open(server.invite())).toBe('the interface')
  } finally {
    await server.close()
  }
})
