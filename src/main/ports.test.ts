/*
 * Checks that a port, once chosen, is kept in the data folder and preferred later.
 */
import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { openSamePort } from './ports.ts'

test('opens the same port at every start, but never takes that of a shared server', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'nuvra-ports-'))
  const taken = [27_180, 27_181]
  const open = (port: number) => Promise.resolve(!taken.includes(port))
  // 27180 and 27181 are taken and 27182 is reserved, so 27183 is next.
  expect(await openSamePort(folder, 'page', open)).toBe(27_183)
  taken.pop()
  // 27181 is free now, but the saved port wins.
  expect(await openSamePort(folder, 'page', open)).toBe(27_183)
})
