import { mkdtempSync, rmSync, statSync, truncateSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import Sqlite from 'better-sqlite3'
import { expect, test, vi } from 'vitest'
import { signUp, testServer } from './testing.ts'

test('a file that lacks its last bytes opens, and what needs them says that it is damaged', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'nuvra-damage-'))
  const file = join(folder, 'nuvra.sqlite')
  let app = await testServer({ file })
  const { send, access } = await signUp(app)
  await send('POST', '/api/captures/', { body: 'x'.repeat(100_000) })
  await app.close()

  // As an older version has left it.
  const db = new Sqlite(file)
  db.pragma('user_version = 0')
  db.close()
  truncateSync(file, statSync(file).size - 100)
  const log = vi.spyOn(console, 'error').mockReturnValue()
  app = await testServer({ file })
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
