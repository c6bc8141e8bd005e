import { execFile, spawn } from 'node:child_process'
import { homedir } from 'node:os'
import { createInterface } from 'node:readline'
import type { Duplex, Readable } from 'node:stream'

interface Program {
  write: (line: string) => void
  /** Ends the process by force. Normally it ends by itself, after `quit` or when this process ends. */
  kill: () => void
  ended: Promise<void>
}

/** Harmless output of the libraries. Errors of the window process itself begin with "Gjs". */
const HARMLESS_OUTPUT =
  /^$|^\tUsing the fallback|^(\*\* )?\(\S+\): (?!Gjs-)\S*(WARNING|CRITICAL|Message) |^Gtk-Message|^WebKit wasn't able|^GStreamer element/

/** Starts the window process. Its channel is file descriptor 3, since WebKit writes to the standard output. */
export function startProgram(script: string, receive: (line: string) => void): Program {
  const child = spawn('gjs', ['-m', script], {
    cwd: homedir(),
    stdio: ['ignore', 'ignore', 'pipe', 'pipe'],
    // Ctrl+C in a terminal must only reach the host, which then ends this process properly.
    detached: true,
    env: { ...process.env, no_proxy: bypassProxy(process.env['no_proxy']) },
  })
  createInterface({ input: child.stderr as Readable }).on('line', (line) => {
    if (!HARMLESS_OUTPUT.test(line)) console.error(line)
  })
  const channel = child.stdio[3] as Duplex
  let rest = ''
  channel.setEncoding('utf8')
  // Node's own line reader also splits at characters that JSON does not escape, such as U+2028.
  channel.on('data', (text: string) => {
    const lines = (rest + text).split('\n')
    rest = lines.pop() ?? ''
    lines.forEach(receive)
  })
  // The channel reports a reset connection when the process ends. The `exit` event handles that.
  channel.on('error', () => {})
  return {
    write: (line) => void channel.write(line),
    kill: () => void child.kill('SIGKILL'),
    ended: new Promise((resolve) => child.once('exit', () => resolve()).once('error', () => resolve())),
  }
}

/** Picked audio files are served from this machine, which a proxy could not reach. */
function bypassProxy(direct: string | undefined) {
  return [direct, '127.0.0.1', 'localhost'].filter(Boolean).join(',')
}

/** Tries out a sandbox. If WebKit is told to use one and the system does not allow it, the whole process exits. */
export function canSandbox() {
  return new Promise<boolean>((resolve) => {
    const command = ['--ro-bind', '/', '/', '--proc', '/proc', '--dev', '/dev', 'true']
    execFile('bwrap', command, { timeout: 5000 }, (error) => resolve(!error))
  })
}
