import { mkdirSync, mkdtempSync, readFileSync, readdirSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { fakeShell } from '../../test/fakeShell.ts'
import { createTokenFile } from './tokenFile.ts'

const TOKENS = '{"access":"secret-access","refresh":null}'

function setUp() {
  const shell = fakeShell()
  const folder = mkdtempSync(join(tmpdir(), 'nuvra-tokens-'))
  const files = { tokenFile: join(folder, 'auth.bin'), keyFile: join(folder, 'config', 'key') }
  /** Simulates a restart: only the files and the key store remain. */
  const open = (server = '') => createTokenFile({ ...files, server, keyStore: shell })
  return { shell, folder, open, ...files }
}

test.each(['key store', 'key file'])(
  'tokens survive a restart, encrypted with a key from the %s',
  async (place) => {
    const { shell, folder, open, tokenFile, keyFile } = setUp()
    if (place === 'key file') shell.secrets = 'none'
    expect(await open().writeTokens(TOKENS)).toBe(true)
    expect(await open().readTokens()).toEqual({ text: TOKENS })
    expect(readFileSync(tokenFile, 'latin1')).not.toContain('secret')
    expect(statSync(tokenFile).mode & 0o077).toBe(0)
    if (place === 'key file') expect(statSync(keyFile).mode & 0o077).toBe(0)
    else expect(readdirSync(folder)).toEqual(['auth.bin'])
  },
)

test('tokens are not returned for another server, and stay stored for the first one', async () => {
  const { open } = setUp()
  await open().writeTokens(TOKENS)
  expect(await open('https://other.test').readTokens()).toBeNull()
  expect(await open().readTokens()).toEqual({ text: TOKENS })
})

test('tokens can be read again after a locked key store is unlocked', async () => {
  const { shell, open, tokenFile } = setUp()
  await open().writeTokens(TOKENS)
  const { secrets } = shell
  shell.secrets = 'locked'
  const before = readFileSync(tokenFile)
  expect(await open().readTokens()).toBe('locked')
  expect(readFileSync(tokenFile)).toEqual(before)
  shell.secrets = secrets
  expect(await open().readTokens()).toEqual({ text: TOKENS })
})

test('never replaces the key of stored tokens when the key store seems to be empty', async () => {
  const { shell, open } = setUp()
  await open().writeTokens(TOKENS)
  const key = shell.secrets instanceof Map ? [...shell.secrets.values()][0] : undefined
  vi.spyOn(shell, 'readSecret').mockResolvedValueOnce(null)
  await open().writeTokens('{"access":"new","refresh":null}')
  expect(shell.secrets instanceof Map && [...shell.secrets.values()]).toEqual([key])
  expect(await open().readTokens()).toEqual({ text: '{"access":"new","refresh":null}' })
})

test('a key store that stays locked is not asked again each time the tokens are renewed', async () => {
  const { shell, open } = setUp()
  const writeSecret = vi.spyOn(shell, 'writeSecret').mockResolvedValue(false)
  await open().writeTokens(TOKENS)
  await open().writeTokens(TOKENS)
  expect(writeSecret).toHaveBeenCalledOnce()
})

test('signing in does not wait for a key store that asks the user for a password', async () => {
  const { shell, open } = setUp()
  vi.useFakeTimers()
  const tokens = open()
  let answer: (stored: boolean) => void = () => {}
  const writeSecret = vi
    .spyOn(shell, 'writeSecret')
    .mockReturnValue(new Promise((resolve) => (answer = resolve)))
  const written = tokens.writeTokens(TOKENS)
  await vi.advanceTimersByTimeAsync(2_000)
  expect(await written).toBe(true)
  vi.useRealTimers()
  answer(false)
  expect(await open().writeTokens(TOKENS)).toBe(true)
  expect(writeSecret).toHaveBeenCalledTimes(1)
  expect(await open().readTokens()).toEqual({ text: TOKENS })
})

test('writes nothing if there is no place for a key', async () => {
  const { shell, open, tokenFile, keyFile } = setUp()
  shell.secrets = 'none'
  writeFileSync(join(keyFile, '..'), 'a file where the folder should be')
  expect(await open().writeTokens(TOKENS)).toBe(false)
  expect(await open().readTokens()).toBeNull()
  expect(() => readFileSync(tokenFile)).toThrow()
})

test('a write that fails rejects and leaves the old tokens', async () => {
  const { open, tokenFile } = setUp()
  await open().writeTokens(TOKENS)
  mkdirSync(`${tokenFile}.new`)
  await expect(open().writeTokens('new')).rejects.toThrow()
  expect(await open().readTokens()).toEqual({ text: TOKENS })
})

test('the last of several calls wins, and a damaged file is read as no tokens', async () => {
  const { open, tokenFile } = setUp()
  const tokens = open()
  await Promise.all([tokens.writeTokens('first'), tokens.writeTokens('second'), tokens.clearTokens()])
  expect(await tokens.readTokens()).toBeNull()
  await tokens.writeTokens(TOKENS)
  const content = readFileSync(tokenFile)
  content[40] = (content[40] ?? 0) ^ 1
  writeFileSync(tokenFile, content)
  expect(await tokens.readTokens()).toBeNull()
})
