import { execFile } from 'node:child_process'
import { createConnection, type NetConnectOpts } from 'node:net'
import { join } from 'node:path'

export type Availability = { ok: true } | { ok: false; reason: string }

/** The libraries of the window's program, with the Debian package of each. */
const LIBRARIES = [
  { name: 'Gtk', version: '3.0', packageName: 'gir1.2-gtk-3.0' },
  { name: 'WebKit2', version: '4.1', packageName: 'gir1.2-webkit2-4.1' },
]

/** Whether this machine can show the native window; the reason is one plain sentence. */
export async function nativeShellAvailable(env: NodeJS.ProcessEnv = process.env): Promise<Availability> {
  const [display, missing] = await Promise.all([hasDisplay(env), missingPackages(env)])
  if (!display) return { ok: false, reason: 'There is no display to open a window on.' }
  if (missing.length > 0)
    return { ok: false, reason: `The window needs packages that are missing: ${missing.join(', ')}.` }
  return { ok: true }
}

async function hasDisplay(env: NodeJS.ProcessEnv) {
  const { WAYLAND_DISPLAY: wayland, XDG_RUNTIME_DIR: runtime = '', DISPLAY: x = '' } = env
  if (wayland && (await answers({ path: wayland.startsWith('/') ? wayland : join(runtime, wayland) })))
    return true
  const [, host = '', number] = /^(.*):(\d+)(?:\.\d+)?$/.exec(x) ?? []
  if (number === undefined) return false
  if (host !== '' && host !== 'unix') return answers({ host, port: 6000 + Number(number) })
  const path = `/tmp/.X11-unix/X${number}`
  return (await answers({ path })) || answers({ path: `\0${path}` })
}

function answers(address: NetConnectOpts) {
  return new Promise<boolean>((resolve) => {
    const socket = createConnection({ ...address, timeout: 2000 })
    const end = (open: boolean) => () => {
      socket.destroy()
      resolve(open)
    }
    socket.on('connect', end(true)).on('error', end(false)).on('timeout', end(false))
  })
}

function missingPackages(env: NodeJS.ProcessEnv) {
  const script = `
    const installed = imports.gi.GIRepository.Repository.get_default()
    print(JSON.stringify(${JSON.stringify(LIBRARIES)}
      .filter(({ name, version }) => !installed.enumerate_versions(name).includes(version))
      .map(({ packageName }) => packageName)))`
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
