import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { replaceFile } from './files.ts'

/** Below the range that systems use for outgoing connections, so that it is likely to be free at the next start. */
const FIRST_PORT = 27_180
const TRIES = 60
/** The port of `npm run server`, which may start later on this machine. */
const SHARED_SERVER_PORT = 27_182

type Use = 'page' | 'server'

/**
 * Opens the same port for this data folder at every start, since browsers store data and passwords per address. `open`
 * resolves to false when another program has the port.
 */
export async function openSamePort(
  folder: string,
  use: Use,
  open: (port: number) => Promise<boolean>,
): Promise<number> {
  const file = join(folder, 'ports.json')
  const saved = readPorts(file)[use]
  const first = use === 'page' ? FIRST_PORT : FIRST_PORT + TRIES
  for (const port of [
    ...(saved ? [saved] : []),
    ...Array.from({ length: TRIES }, (_, step) => first + step).filter((port) => port !== SHARED_SERVER_PORT),
  ]) {
    if (!(await open(port))) continue
    if (!saved) savePorts(file, { ...readPorts(file), [use]: port })
    return port
  }
  throw new Error('No port is free on this machine.')
}

function savePorts(file: string, ports: Partial<Record<Use, number>>) {
  try {
    replaceFile(file, JSON.stringify(ports))
  } catch {
    // If the folder cannot be written to, the server reports it. The next start looks for a port again.
  }
}

function readPorts(file: string): Partial<Record<Use, number>> {
  try {
    return JSON.parse(readFileSync(file, 'utf8')) as Partial<Record<Use, number>>
  } catch {
    return {}
  }
}
