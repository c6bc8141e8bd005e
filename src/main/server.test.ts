import { once } from 'node:events'
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { expect, test, vi } from 'vitest'
import { waitForServer } from './server.ts'

test('prints why a server cannot be reached, and again only when the reason changes', async () => {
  const print = vi.spyOn(console, 'error').mockReturnValue()
  const listen = async (port: number, answer: Parameters<typeof createServer>[1]) => {
    const server = createServer(answer).listen(port, '127.0.0.1')
    await once(server, 'listening')
    return server
  }
  const close = (server: Server) => {
    server.closeAllConnections()
    return new Promise((resolve) => server.close(resolve))
  }
  let requests = 0
  const proxy = await listen(0, (_request, reply) => {
    requests++
    reply.writeHead(502).end()
  })
  const { port } = proxy.address() as AddressInfo
  const address = `http://127.0.0.1:${port}`
  const reason = (text: string) => [`Nuvra cannot reach the server ${address}: ${text}`]

  const isDown = await waitForServer(address, 1)
  await vi.waitFor(() => expect(requests).toBeGreaterThan(2), 30_000)
  await close(proxy)
  await vi.waitFor(() => expect(print).toHaveBeenCalledTimes(2), 30_000)
  expect([isDown(), ...print.mock.calls]).toEqual([
    true,
    reason('it answers with the error 502'),
    reason('it refuses the connection. Is the server running?'),
  ])

  const server = await listen(port, (_request, reply) => reply.end())
  await vi.waitFor(() => expect(isDown()).toBe(false), 30_000)
  expect(print).toHaveBeenCalledTimes(2)
  await close(server)
})
