import { once } from 'node:events'
import { createServer, type AddressInfo } from 'node:net'
import { setImmediate as turn } from 'node:timers/promises'
import { expect, test, vi } from 'vitest'
import { createServerPort } from './serverPort.ts'

test('finds a free port after many taken ones without a warning', async () => {
  const other = createServer()
  await once(other.listen(0, '127.0.0.1'), 'listening')
  const { port } = other.address() as AddressInfo
  const warned = vi.fn()
  process.once('warning', warned)

  const serverPort = createServerPort()
  for (let tries = 0; tries < 12; tries++) expect(await serverPort.open(port)).toBe(false)
  other.close()
  expect(await serverPort.open(port)).toBe(true)
  await turn()
  serverPort.close()
  process.off('warning', warned)
  expect(warned).not.toHaveBeenCalled()
})
