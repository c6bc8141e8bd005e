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

interface AudioAnswer {
  status: number
  headers: Record<string, string | number>
  /** The span of a file to send, both ends included. */
  body?: { path: string; start: number; end: number }
}

type PathOf = (id: string) => string | undefined

/** Answers a request for "nuvra-audio://<id>". */
export function answerAudio(address: string, range: string | undefined, pathOf: PathOf): AudioAnswer {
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
  /** Stands in for "nuvra-audio://": an address on this machine that only the page is told. */
  base: string
  close(): void
}

/** Media players refuse private schemes, so the bytes come over HTTP, behind a token that changes at every start. */
export async function serveAudio(pathOf: PathOf): Promise<AudioServer> {
  const secret = `/${randomBytes(24).toString('base64url')}/`
  const server = createServer((request, response) => {
    const { url = '', method, headers } = request
    if (!url.startsWith(secret) || (method !== 'GET' && method !== 'HEAD')) {
      response.writeHead(404).end()
      return
    }
    const answer = answerAudio(`${AUDIO_SCHEME}://${url.slice(secret.length)}`, headers.range, pathOf)
    response.writeHead(answer.status, answer.headers)
    if (!answer.body || answer.body.end < answer.body.start || method === 'HEAD') {
      response.end()
      return
    }
    const { path, start, end } = answer.body
    // Players close and reopen connections freely; a broken one ends the reading and nothing else.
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
