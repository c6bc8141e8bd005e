import { randomBytes } from 'node:crypto'
import { createReadStream, statSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { extname } from 'node:path'
import { pipeline } from 'node:stream'

const AUDIO_SCHEME = 'nuvra-audio'

export const AUDIO_TYPES: Record<string, string> = {
  '.mp3': 'audio/mpeg',
  '.m4a': 'audio/mp4',
  '.aac': 'audio/aac',
  '.ogg': 'audio/ogg',
  '.oga': 'audio/ogg',
  '.opus': 'audio/ogg',
  '.wav': 'audio/wav',
  '.flac': 'audio/flac',
  '.webm': 'audio/webm',
}

interface AudioResponse {
  status: number
  headers: Record<string, string | number>
  /** The bytes of the file to send, from `start` to `end` inclusive. */
  body?: { path: string; start: number; end: number }
}

type PathOf = (id: string) => string | undefined

/** Returns the response to a request for "nuvra-audio://<id>". */
export function getAudioResponse(address: string, range: string | undefined, pathOf: PathOf): AudioResponse {
  const id = idOf(address)
  if (id === null) return { status: 400, headers: {} }
  const path = pathOf(id)
  const size = path === undefined ? null : sizeOf(path)
  if (path === undefined || size === null) return { status: 404, headers: {} }

  const type = AUDIO_TYPES[extname(path).toLowerCase()] ?? 'application/octet-stream'
  const headers = { 'content-type': type, 'accept-ranges': 'bytes' }
  if (range === undefined) {
    return {
      status: 200,
      headers: { ...headers, 'content-length': size },
      body: { path, start: 0, end: size - 1 },
    }
  }
  const [, first, last] = /bytes=(\d*)-(\d*)/.exec(range) ?? []
  const start = first ? Number(first) : 0
  const end = last ? Math.min(Number(last), size - 1) : size - 1
  if (!Number.isFinite(start) || start >= size || start > end) {
    return { status: 416, headers: { 'content-range': `bytes */${size}` } }
  }
  return {
    status: 206,
    headers: {
      ...headers,
      'content-length': end - start + 1,
      'content-range': `bytes ${start}-${end}/${size}`,
    },
    body: { path, start, end },
  }
}

function idOf(address: string): string | null {
  try {
    const { protocol, hostname } = new URL(address)
    return protocol === `${AUDIO_SCHEME}:` ? decodeURIComponent(hostname) : null
  } catch {
    return null
  }
}

function sizeOf(path: string): number | null {
  try {
    const stat = statSync(path)
    return stat.isFile() ? stat.size : null
  } catch {
    return null
  }
}

export interface AudioServer {
  /** The address that replaces "nuvra-audio://". It contains a secret that only the web page knows. */
  base: string
  close(): void
}

/** Serves audio over HTTP, since media players refuse custom schemes. The secret address changes at every start. */
export async function serveAudio(pathOf: PathOf): Promise<AudioServer> {
  const secret = `/${randomBytes(24).toString('base64url')}/`
  const server = createServer((request, response) => {
    const { url = '', method, headers } = request
    if (!url.startsWith(secret) || (method !== 'GET' && method !== 'HEAD')) {
      response.writeHead(404).end()
      return
    }
    const audio = getAudioResponse(`${AUDIO_SCHEME}://${url.slice(secret.length)}`, headers.range, pathOf)
    response.writeHead(audio.status, audio.headers)
    if (!audio.body || audio.body.end < audio.body.start || method === 'HEAD') {
      response.end()
      return
    }
    const { path, start, end } = audio.body
    // Players often drop a connection and open another. `pipeline` then closes the file, and the error can be ignored.
    pipeline(createReadStream(path, { start, end }), response, () => {})
  })
  await new Promise<void>((resolve, reject) => server.once('error', reject).listen(0, '127.0.0.1', resolve))
  return {
    base: `http://127.0.0.1:${(server.address() as AddressInfo).port}${secret}`,
    close() {
      server.close()
      server.closeAllConnections()
    },
  }
}
