// Prepares a fresh clone: packages, system packages and the build. Imports only modules of Node.js, since no packages
// are installed yet.
import { spawn, spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import {
  copyFileSync,
  existsSync,
  mkdirSync,
  readFileSync,
  readdirSync,
  statSync,
  writeFileSync,
} from 'node:fs'
import { createServer } from 'node:net'
import { homedir } from 'node:os'
import { dirname, join } from 'node:path'
import { clearInterval, setInterval } from 'node:timers'
import { setTimeout as sleep } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'

export const root = dirname(dirname(fileURLToPath(import.meta.url)))

/** A set-up step that has failed. The user sees only its message. */
export class SetupError extends Error {}

/**
 * Runs a script. If a set-up step fails, only its message is printed, without a stack trace.
 *
 * @param {() => Promise<unknown>} script
 */
export async function runScript(script) {
  try {
    await script()
  } catch (error) {
    if (!(error instanceof SetupError)) throw error
    console.error(error.message)
    process.exitCode = 1
  }
}

/** The system packages that the window needs. */
const WINDOW_PACKAGES = [
  'gjs',
  'gir1.2-gtk-3.0',
  'gir1.2-webkit2-4.1',
  'gstreamer1.0-libav',
  'gir1.2-secret-1',
  'gir1.2-dbusmenu-glib-0.4',
  'xdg-utils',
]
const TEST_PACKAGES = [
  ...WINDOW_PACKAGES,
  'chromium',
  'xvfb',
  'openbox',
  'xdotool',
  'gnome-keyring',
  'ffmpeg',
  'dunst',
  'x11-utils',
]

/** Throws if this Node.js is too old. */
export function checkNode() {
  const [major = 0, minor = 0] = process.versions.node.split('.').map(Number)
  if (major < 20 || (major === 20 && minor < 19)) {
    throw new SetupError(`Nuvra needs Node.js 20.19 or newer; this is ${process.versions.node}.`)
  }
}

/**
 * @param {{ system?: 'window' | 'tests' | undefined, build?: boolean }} wants
 */
export async function ensureReady({ system, build = true } = {}) {
  checkNode()
  const done = await takeTurn()
  try {
    if (system) {
      // Whatever needs a missing package reports that itself. Everything else works.
      await ensureSystemPackages(system === 'tests' ? TEST_PACKAGES : WINDOW_PACKAGES).catch(
        (/** @type {Error} */ { message }) => say(message),
      )
    }
    await ensurePackages()
    if (build) await ensureBuilt()
  } finally {
    done()
  }
}

/**
 * Waits until no other set-up of this folder runs. The lock is a socket without a file, which is released however its
 * process ends.
 *
 * @returns {Promise<() => void>}
 */
async function takeTurn() {
  const name = `\0nuvra-setup-${createHash('sha256').update(root).digest('hex')}`
  for (let waited = false; ; waited = true) {
    const turn = createServer()
    const taken = await new Promise((resolve) => {
      turn.once('error', (/** @type {NodeJS.ErrnoException} */ { code }) => resolve(code === 'EADDRINUSE'))
      turn.listen(name, () => resolve(false))
    })
    if (!taken) return () => void turn.close()
    if (!waited) say('Waiting for another set-up of this folder')
    await sleep(250)
  }
}

/** @param {string} text */
function say(text) {
  process.stderr.write(`${text}\n`)
}

/**
 * @param {string} command
 * @param {string[]} args
 * @param {string} failure
 * @param {NodeJS.ProcessEnv} [env]
 */
async function run(command, args, failure, env = {}) {
  const child = spawn(command, args, {
    cwd: root,
    env: { ...process.env, ...env },
    stdio: ['ignore', 'pipe', 'pipe'],
  })
  let output = ''
  child.stdout.on('data', (chunk) => (output += String(chunk)))
  child.stderr.on('data', (chunk) => (output += String(chunk)))
  const terminal = process.stderr.isTTY
  const dots = setInterval(() => terminal && process.stderr.write('.'), 1000)
  const code = await new Promise((resolve) => {
    child.on('error', () => resolve(127))
    child.on('close', resolve)
  })
  clearInterval(dots)
  if (terminal) process.stderr.write('\n')
  if (code !== 0) throw new SetupError(`${failure}\n${output.split('\n').slice(-25).join('\n').trim()}`)
}

/**
 * Returns whether packages were installed. If only the user can install them, throws an error that contains the command.
 *
 * @param {string[]} names
 */
async function ensureSystemPackages(names) {
  if (areKnown(names)) return false
  if (process.platform !== 'linux' || spawnSync('dpkg-query', ['--version']).status !== 0) return false
  const listed = spawnSync('dpkg-query', ['-W', '-f=${Package} ${db:Status-Status}\n', ...names], {
    encoding: 'utf8',
  })
  const installed = new Set(
    listed.stdout
      .split('\n')
      .filter((line) => line.endsWith(' installed'))
      .map((line) => line.split(' ')[0]),
  )
  const missing = names.filter((name) => !installed.has(name))
  if (missing.length === 0) return false
  const command = `apt-get install --no-install-recommends ${missing.join(' ')}`
  if (process.getuid?.() !== 0) {
    throw new SetupError(`Some system packages are missing. To install them: sudo ${command}`)
  }
  say(`Installing system packages: ${missing.join(', ')}`)
  const env = { DEBIAN_FRONTEND: 'noninteractive' }
  try {
    await run('apt-get', ['update', '-qq'], 'The package lists could not be read.', env)
    await run(
      'apt-get',
      ['install', '-y', '--no-install-recommends', ...missing],
      'System packages could not be installed.',
      env,
    )
    return true
  } catch (error) {
    const reason = error instanceof Error ? error.message.split('\n')[0] : error
    throw new SetupError(`${reason} To try yourself: ${command}`)
  }
}

/**
 * Returns whether these packages are installed. Unlike `dpkg-query`, this takes hardly any time, and is enough for most
 * starts.
 *
 * @param {string[]} names
 */
function areKnown(names) {
  const lists = '/var/lib/dpkg/info'
  if (!existsSync(lists)) return false
  const known = new Set(readdirSync(lists).map((file) => file.replace(/(:[^:]*)?\.list$/, '')))
  return names.every((name) => known.has(name))
}

async function ensurePackages() {
  const lock = createHash('sha256')
    .update(readFileSync(join(root, 'package-lock.json')))
    .digest('hex')
  const stamp = join(root, 'node_modules', '.nuvra-packages')
  const wanted = `${lock} ${process.versions.modules}`
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === wanted) return
  say('Installing packages (the first time takes a minute or two)')
  await run(
    'npm',
    ['ci', '--ignore-scripts', '--prefer-offline', '--no-audit', '--no-fund'],
    'The packages could not be installed. Is the network there?',
  )
  await ensureDatabaseDriver()
  writeFileSync(stamp, wanted)
}

/** Compiling the driver takes over a minute, so the result is stored in the user's cache folder. */
async function ensureDatabaseDriver() {
  const folder = join(root, 'node_modules', 'better-sqlite3')
  const { version } = JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8'))
  const binary = join(folder, 'build', 'Release', 'better_sqlite3.node')
  const cache = join(process.env['XDG_CACHE_HOME'] || join(homedir(), '.cache'), 'nuvra')
  const kept = join(
    cache,
    `better_sqlite3-${version}-${process.versions.modules}-${process.platform}-${process.arch}.node`,
  )
  if (existsSync(kept)) {
    mkdirSync(dirname(binary), { recursive: true })
    copyFileSync(kept, binary)
    if (driverWorks()) return
  }
  say('Compiling the database driver (once on this machine, about a minute)')
  // Most installations of Node.js include the headers that the compiler needs. For others, they are downloaded.
  const node = dirname(dirname(process.execPath))
  const headers = existsSync(join(node, 'include', 'node', 'node.h')) ? { npm_config_nodedir: node } : {}
  const failure = 'The database driver could not be compiled. It needs python3, make and g++.'
  const compile = () => run('npm', ['rebuild', 'better-sqlite3'], failure, headers)
  try {
    await compile()
  } catch (error) {
    const missing = ['python3', 'make', 'g++'].filter((tool) => spawnSync(tool, ['--version']).status !== 0)
    if (missing.length === 0) throw error
    // The output of the compiler is left out: it would hide what the user has to install.
    const installed = await ensureSystemPackages(missing).catch((/** @type {Error} */ { message }) => {
      throw new SetupError(`The database driver could not be compiled, so Nuvra cannot start yet. ${message}`)
    })
    if (!installed) throw new SetupError(failure)
    await compile()
  }
  if (!driverWorks()) throw new SetupError('The database driver was compiled but does not load.')
  try {
    mkdirSync(cache, { recursive: true })
    copyFileSync(binary, kept)
  } catch {
    // Without a cache folder, the next clone compiles the driver again.
  }
}

function driverWorks() {
  const probe = "new (require('better-sqlite3'))(':memory:').prepare('select 1').get()"
  return spawnSync(process.execPath, ['-e', probe], { cwd: root }).status === 0
}

async function ensureBuilt() {
  const stamp = join(root, 'dist', '.built')
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === stateOfSources()) return
  say('Building')
  await run(process.execPath, [join(root, 'scripts', 'build.js')], 'The build failed.')
}

/**
 * Returns a hash that changes with every file of the build. Comparing which file is newer would fail when the clock is
 * changed.
 */
export function stateOfSources() {
  const hash = createHash('sha256')
  /** @param {string} path */
  const add = (path) => {
    const stat = statSync(path)
    if (stat.isDirectory()) for (const name of readdirSync(path)) add(join(path, name))
    else hash.update(`${path} ${stat.mtimeMs} ${stat.size}\n`)
  }
  for (const path of [
    'src',
    'samples',
    'resources',
    'scripts/build.js',
    'vite.config.ts',
    'package-lock.json',
  ])
    add(join(root, path))
  return hash.digest('hex')
}
