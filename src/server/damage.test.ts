import { mkdtempSync, rmSync, statSync, truncateSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { signUp, testServer } from './testing.ts'

test('a request that needs a missing part of the file reports that the file is damaged', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'nuvra-damage-'))
  const file = join(folder, 'nuvra.sqlite')
  let app = await testServer({ file })
  const { send, access } = await signUp(app)
  await send('POST', '/api/captures/', { body: 'x'.repeat(100_000) })
  await app.close()

  app = await testServer({ file })
  truncateSync(file, statSync(file).size - 100)
  const log = vi.spyOn(console, 'error').mockReturnValue()
  const get = (url: string) => app.inject({ url, headers: { authorization: `Bearer ${access}` } })
  expect((await get('/api/spaces/')).statusCode).toBe(200)
  expect((await get('/api/captures/')).json()).toEqual({
    detail: expect.stringContaining('file with your data is damaged') as string,
  })
  expect(log).toHaveBeenCalledOnce()
  log.mockRestore()
  await app.close()
  rmSync(folder, { recursive: true })
})
