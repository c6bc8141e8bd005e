import { spawn, spawnSync, type ChildProcess, type ChildProcessByStdio } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Readable } from 'node:stream'

const PROGRAMS = { Xvfb: 'xvfb', openbox: 'openbox', 'dbus-daemon': 'dbus', xdotool: 'xdotool' }

/** Why windows cannot be tested here, in one plain sentence; null when they can. */
export const noDisplay = (() => {
  const missing = Object.entries(PROGRAMS).filter(([program]) => spawnSync('which', [program]).status !== 0)
  return missing.length > 0
    ? `Windows are not tested: install ${missing.map(([, name]) => name).join(', ')}.`
    : null
})()

export interface Display {
  /** What a program needs to open its windows here; already part of this process's environment. */
  env: Record<string, string>
  run(command: string, ...args: string[]): Promise<string>
  start(command: string, ...args: string[]): ChildProcessByStdio<null, Readable, null>
  stop(): Promise<void>
}

/** A screen of its own with a window manager, a session bus and an empty home, for programs started by this process. */
export async function startDisplay(): Promise<Display> {
  const home = mkdtempSync(join(tmpdir(), 'nuvra-display-'))
  const children: ChildProcess[] = []
  const env: Record<string, string> = {
    HOME: home,
    XDG_RUNTIME_DIR: home,
    XDG_CONFIG_HOME: join(home, 'config'),
    XDG_DATA_HOME: join(home, 'data'),
    XDG_CACHE_HOME: join(home, 'cache'),
    NO_AT_BRIDGE: '1',
    WAYLAND_DISPLAY: '',
  }
  Object.assign(process.env, env)

  const start = (command: string, ...args: string[]) => {
    const child = spawn(command, args, { stdio: ['ignore', 'pipe', 'ignore'], env: { ...process.env } })
    children.push(child)
    return child
  }
  const firstLine = (child: ChildProcess) =>
    new Promise<string>((resolve, reject) => {
      child.stdout?.once('data', (text: Buffer) => resolve(text.toString().trim()))
      child.once('error', reject).once('exit', () => reject(new Error(`${child.spawnfile} ended at once.`)))
    })

  env['DISPLAY'] =
    `:${await firstLine(start('Xvfb', '-displayfd', '1', '-screen', '0', '1600x1000x24', '-nolisten', 'tcp'))}`
  Object.assign(process.env, env)
  // Services that the bus starts by itself need the display, too. It stands in for the system's bus as well.
  const bus = await firstLine(start('dbus-daemon', '--session', '--nofork', '--print-address'))
  env['DBUS_SESSION_BUS_ADDRESS'] = env['DBUS_SYSTEM_BUS_ADDRESS'] = bus
  Object.assign(process.env, env)
  start('openbox')

  return {
    env,
    start,
    run: (command, ...args) =>
      new Promise((resolve, reject) => {
        const child = start(command, ...args)
        let output = ''
        child.stdout.on('data', (text: Buffer) => (output += text.toString()))
        child.once('error', reject).once('close', (status) => {
          children.splice(children.indexOf(child), 1)
          if (status === 0) resolve(output.trim())
          else reject(new Error(`${command} ${args.join(' ')} failed.`))
        })
      }),
    async stop() {
      for (const child of children.reverse()) {
        if (child.exitCode !== null || child.signalCode !== null) continue
        const ended = new Promise((resolve) => child.once('exit', resolve))
        child.kill()
        await ended
      }
      rmSync(home, { recursive: true, force: true })
    },
  }
}
