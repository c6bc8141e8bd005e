/*
 * Packages three copies of the app into one temporary home folder and starts them as real
 * processes, to check which copy keeps running, which one gives way and what is printed when a
 * copy cannot run. `start` is for copies that are used while they run, and `startAndEnd` for those
 * that end by themselves. The tests share the copies and the home folder, so each has to stop what
 * it started. The last test damages 1.2.0 further, so it has to stay behind the others that start
 * that copy.
 */
import { spawnSync } from 'node:child_process'
import {
  cpSync,
  existsSync,
  mkdirSync,
  readFileSync,
  readlinkSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { createCopy } from '../scripts/package.js'
import { claimInstance } from '../src/main/instance'
import { createHome, startApp, type App } from './app'
import { launchBrowser } from './browser'

const home = await createHome()
const bin = join(home.folder, 'bin')

/** Starts the copy of this version. */
const start = (version: string, env: NodeJS.ProcessEnv = {}) =>
  startApp(home.folder, { PATH: `${bin}:${process.env['PATH']}`, ...env }, join(home.folder, version))

/**
 * A process that was ended by a signal keeps an exit code of null, so the signal has to be checked
 * as well.
 */
const isRunning = ({ process }: App) => process.exitCode === null && process.signalCode === null

beforeAll(() => {
  // Packaged copies open the browser themselves.
  mkdirSync(bin)
  // This script does nothing, and is found before the system's own because `bin` comes first in
  // the PATH of every start.
  writeFileSync(join(bin, 'xdg-open'), '#!/bin/sh\n', { mode: 0o755 })
  for (const version of ['1.0.0', '1.1.0', '1.2.0'])
    createCopy(join(home.folder, version), { version, feed: '' })
  // As if 1.2.0 was made on a system with a newer C library.
  const driver = 'node_modules/better-sqlite3/build/Release/better_sqlite3.node'
  // Plain text in place of the native module makes loading it fail, while the rest of the copy
  // stays intact.
  writeFileSync(join(home.folder, '1.2.0', 'current', driver), 'made for another system')
})
afterAll(home.remove)

test('a newer copy takes over from an older one, unless it cannot run here', async () => {
  const first = await start('1.0.0')
  const second = await start('1.1.0')
  // There is no polling here: the first copy has to be gone by the time the second one counts as
  // started.
  expect(first.process.exitCode).toBe(0)
  const older = await start('1.0.0')
  const broken = await start('1.2.0')
  // Neither an older copy nor a newer one that cannot run may push out 1.1.0, so both have to end
  // by themselves.
  await expect.poll(() => [older, broken].some(isRunning)).toBe(false)
  expect(isRunning(second)).toBe(true)
  await second.stop()
})

test('a newer copy that was started without a server takes over with that of the older one', async () => {
  const older = await start('1.0.0', { NUVRA_API_URL: 'http://127.0.0.1:9' })
  const menuEntry = join(home.folder, '.local', 'share', 'applications', 'nuvra.desktop')
  // The space at the end of the expected text makes sure that the address stops there.
  await expect.poll(() => readFileSync(menuEntry, 'utf8')).toContain('NUVRA_API_URL=http://127.0.0.1:9 ')
  // Stands in for a newer version. It only notes with which server it is started.
  const program = join(home.folder, 'newer')
  const launcher = join(program, 'nuvra')
  mkdirSync(program)
  writeFileSync(join(program, 'node'), '#!/bin/sh\necho ready\n', { mode: 0o755 })
  writeFileSync(launcher, '#!/bin/sh\necho "$NUVRA_API_URL" > "$HOME/server"\n', { mode: 0o755 })
  // The release does not choose a server itself, so the address in the launcher's output can only
  // come from the older copy.
  const release = { version: '2.0.0', program, launcher, choosesServer: false }
  const data = join(home.folder, '.local', 'share', 'nuvra')
  const folders = { data, config: data, runtime: home.folder, desktop: null }
  const request = { address: null, hidden: false, release }
  // The test process plays the part of the newer copy here. The folders have to be those of the
  // running copy, or the two would not find each other. The callback rejects, so the test fails if
  // the claim relies on it.
  const response = await claimInstance(folders, request, () => Promise.reject(new Error('not expected')))
  expect(response).toEqual({ first: false, invitation: null })
  await expect.poll(() => isRunning(older)).toBe(false)
  const server = () => readFileSync(join(home.folder, 'server'), 'utf8')
  // Gives false until the launcher has written its file. The shell creates the file before `echo`
  // fills it, and polling covers that moment too.
  await expect.poll(() => existsSync(join(home.folder, 'server')) && server()).toBe('http://127.0.0.1:9\n')
})

/** Starts the copy of this version, and waits until it has ended. */
function startAndEnd(version: string, env: NodeJS.ProcessEnv = {}) {
  // Later spreads win: these folders replace inherited ones, and a variable given by a test, such
  // as NUVRA_API_URL, replaces both.
  const own = { HOME: home.folder, XDG_RUNTIME_DIR: home.folder, XDG_DATA_HOME: '', XDG_CONFIG_HOME: '' }
  // This blocks the whole test process until the copy ends, so it suits only starts that are
  // expected to end.
  return spawnSync(join(home.folder, version, 'nuvra'), ['--browser'], {
    env: { ...process.env, PATH: `${bin}:${process.env['PATH']}`, ...own, ...env },
    encoding: 'utf8',
  })
}

test('a newer version that was unpacked over a running one, but cannot run here, is not started again', async () => {
  const copy = join(home.folder, '1.0.0')
  const current = join(copy, 'current')
  const first = await start('1.0.0')
  cpSync(join(home.folder, '1.2.0', 'versions'), join(copy, 'versions'), { recursive: true })
  // The link has to be removed first, because creating one fails where something exists already.
  // Its new target is relative, and is resolved from the folder that holds the link.
  rmSync(current)
  symlinkSync('versions/1.2.0', current)
  expect(startAndEnd('1.0.0').stdout).toMatch(/^Nuvra 1\.2\.0 was made for another system/)
  await first.stop()
  // The link leads back to the version that can run, although the test itself had pointed it to
  // 1.2.0.
  expect(readlinkSync(current)).toBe('versions/1.0.0')
})

test('a second start with another server says that the first one has to end', async () => {
  const first = await start('1.0.0')
  expect(startAndEnd('1.0.0').stdout).toMatch(/^Open Nuvra in your browser/)
  const other = startAndEnd('1.0.0', { NUVRA_API_URL: 'https://nuvra.example.com' })
  expect(other.stdout).toMatch(/^Nuvra is running already, with another server/)
  expect(isRunning(first)).toBe(true)
  await first.stop()
})

test('a copy refuses a data folder that is not a full path', () => {
  // No shell is involved in this start, so the tilde reaches the program as it is typed here.
  const { status, stderr } = startAndEnd('1.0.0', { NUVRA_DATA_DIR: '~/family' })
  expect(status).toBe(1)
  expect(stderr).toMatch(/^Nuvra cannot start: NUVRA_DATA_DIR must begin with “\/”.*\n$/)
})

test('a copy that cannot run here says so, and makes room for one that can', async () => {
  // With no other copy running, this one stays up and serves a page with the explanation, where in
  // the first test it ended.
  const broken = await start('1.2.0')
  const browser = await launchBrowser()
  try {
    const page = await browser.newPage()
    await page.goto(broken.address)
    await page.getByText('This copy of Nuvra was made for another system').waitFor()
    const older = await start('1.0.0')
    // A copy that cannot run gives way even to a lower version number.
    expect(broken.process.exitCode).toBe(0)
    await page.goto(older.address)
    await page.getByRole('button', { name: 'Sign in' }).waitFor()
    await older.stop()
  } finally {
    await browser.close()
  }
})

test('a copy whose Node.js cannot run here says so', () => {
  // The beginning of a program for another processor.
  writeFileSync(join(home.folder, '1.2.0', 'current', 'node'), '\x7fELF\x02\x01\x01')
  // Node.js itself cannot start here, so the message cannot come from JavaScript that it runs.
  const { status, stderr } = startAndEnd('1.2.0')
  expect([status, stderr]).toEqual([
    1,
    'This copy of Nuvra was made for another system, or a newer one, and cannot run here. Your data is untouched.\n',
  ])
})
