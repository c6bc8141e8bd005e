import { execFile, spawn } from 'node:child_process'
import { homedir } from 'node:os'
import { createInterface } from 'node:readline'
import type { Duplex, Readable } from 'node:stream'

interface Program {
  write: (line: string) => void
  /** Ends it by force; by itself it ends with `quit` or with this process. */
  kill: () => void
  ended: Promise<void>
}

/** What the libraries below print about matters that trouble nobody; errors of the program itself come from "Gjs". */
const CHATTER =
  /^$|^\tUsing the fallback|^(\*\* )?\(\S+\): (?!Gjs-)\S*(WARNING|CRITICAL|Message) |^Gtk-Message|^WebKit wasn't able|^GStreamer element/

/** Starts the window's program. Its channel is file descriptor 3, since WebKit writes to the standard output. */
export function startProgram(script: string, receive: (line: string) => void): Program {
  const child = spawn('gjs', ['-m', script], {
    cwd: homedir(),
    stdio: ['ignore', 'ignore', 'pipe', 'pipe'],
    // Ctrl+C in a terminal is for the host alone, which ends this program in order.
    detached: true,
    env: { ...process.env, no_proxy: reachThisMachine(process.env['no_proxy']) },
  })
  createInterface({ input: child.stderr as Readable }).on('line', (line) => {
    if (!CHATTER.test(line)) console.error(line)
  })
  const channel = child.stdio[3] as Duplex
  let rest = ''
  channel.setEncoding('utf8')
  // Node's own line reader also splits at signs that JSON leaves as they are.
  channel.on('data', (text: string) => {
    const lines = (rest + text).split('\n')
    rest = lines.pop() ?? ''
    lines.forEach(receive)
  })
  // The program's end shows here as a reset connection; its `exit` event is what counts.
  channel.on('error', () => {})
  return {
    write: (line) => void channel.write(line),
    kill: () => void child.kill('SIGKILL'),
    ended: new Promise((resolve) => child.once('exit', () => resolve()).once('error', () => resolve())),
  }
}

/** Picked audio files come from this machine and must not be asked of a proxy. */
function reachThisMachine(direct: string | undefined) {
  return [direct, '127.0.0.1', 'localhost'].filter(Boolean).join(',')
}

/** WebKit ends the whole program when the system refuses it the sandbox it was told to use, so this tries one first. */
export function canSandbox() {
  return new Promise<boolean>((resolve) => {
    const command = ['--ro-bind', '/', '/', '--proc', '/proc', '--dev', '/dev', 'true']
    execFile('bwrap', command, { timeout: 5000 }, (error) => resolve(!error))
  })
}
