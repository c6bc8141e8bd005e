import { execFile } from 'node:child_process'
import { existsSync } from 'node:fs'
import { createConnection, type NetConnectOpts } from 'node:net'
import { join } from 'node:path'

type Availability = { ok: true } | { ok: false; reason: string; missingPackages?: string[] }

/** The libraries that the window process needs, with the Debian package of each. */
const LIBRARIES = [
  { name: 'Gtk', version: '3.0', packageName: 'gir1.2-gtk-3.0' },
  { name: 'WebKit2', version: '4.1', packageName: 'gir1.2-webkit2-4.1' },
]

/** Checks whether this machine can show the native window. The reason is one sentence for the user. */
export async function nativeShellAvailable(env: NodeJS.ProcessEnv = process.env): Promise<Availability> {
  if (!(await hasDisplay(env))) return { ok: false, reason: 'There is no display to open a window on.' }
  const missingPackages = await findMissingPackages(env)
  if (missingPackages.length === 0) return { ok: true }
  const reason = `The window needs packages that are not installed: ${missingPackages.join(', ')}.`
  return { ok: false, reason, missingPackages }
}

async function hasDisplay(env: NodeJS.ProcessEnv) {
  const { WAYLAND_DISPLAY: wayland, XDG_RUNTIME_DIR: runtime = '', DISPLAY: x = '' } = env
  if (wayland && (await canConnect({ path: wayland.startsWith('/') ? wayland : join(runtime, wayland) })))
    return true
  const [, host = '', number] = /^(.*):(\d+)(?:\.\d+)?$/.exec(x) ?? []
  if (number === undefined) return false
  if (host !== '' && host !== 'unix') return canConnect({ host, port: 6000 + Number(number) })
  // X11 also works without this file, but WebKit needs it for its sandbox, and exits without it.
  return canConnect({ path: `/tmp/.X11-unix/X${number}` })
}

function canConnect(address: NetConnectOpts) {
  return new Promise<boolean>((resolve) => {
    const socket = createConnection({ ...address, timeout: 2000 })
    const end = (open: boolean) => () => {
      socket.destroy()
      resolve(open)
    }
    socket.on('connect', end(true)).on('error', end(false)).on('timeout', end(false))
  })
}

async function findMissingPackages(env: NodeJS.ProcessEnv) {
  return areInUsualPlaces(env) ? [] : askGjs(env)
}

/** Looks in the usual folders first. Asking GJS would delay every start by a tenth of a second. */
function areInUsualPlaces({ PATH = '' }: NodeJS.ProcessEnv) {
  const processor = process.arch === 'arm64' ? 'aarch64' : 'x86_64'
  const folders = [`/usr/lib/${processor}-linux-gnu`, '/usr/lib64', '/usr/lib']
  const files = LIBRARIES.map(({ name, version }) => `girepository-1.0/${name}-${version}.typelib`)
  const has = (places: string[], file: string) => places.some((place) => existsSync(join(place, file)))
  return has(PATH.split(':'), 'gjs') && files.every((file) => has(folders, file))
}

function askGjs(env: NodeJS.ProcessEnv) {
  const script = `
    const installed = imports.gi.GIRepository.Repository.get_default()
    const missing = ${JSON.stringify(LIBRARIES)}.filter(
      ({ name, version }) => !installed.enumerate_versions(name).includes(version))
    print(JSON.stringify(missing.map(({ packageName }) => packageName)))`
  return new Promise<string[]>((resolve) => {
    execFile('gjs', ['-c', script], { env, timeout: 10_000 }, (error, output) => {
      resolve(
        error
          ? ['gjs', ...LIBRARIES.map(({ packageName }) => packageName)]
          : (JSON.parse(output) as string[]),
      )
    })
  })
}
