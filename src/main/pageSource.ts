import { readFile, realpath } from 'node:fs/promises'
import { extname, join, sep } from 'node:path'
import type { PageExtras, PageFile, PageSource } from '../shell/port.ts'

const TYPES: Record<string, string> = {
  '.css': 'text/css; charset=utf-8',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.mp3': 'audio/mpeg',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.txt': 'text/plain; charset=utf-8',
  '.wasm': 'application/wasm',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
}

interface PageOptions {
  /** The folder of the built interface. */
  folder: string
  /** Returns the address of the REST API, without a trailing slash. It is not known before the server has started. */
  apiBase: () => string
  /** Whether a remote server has not responded since the start. The interface then begins with a message about it. */
  isServerDown?: () => boolean
  /**
   * Resolves to the reason why the data on this machine cannot be opened, or to null. The interface then shows only
   * this reason.
   */
  dataFault?: () => Promise<string | null>
  audioBase: string
  /** The address of a development server that serves the interface instead of the folder. */
  devServer?: string | undefined
}

/**
 * Reads the files of the interface. The index gets the server's address, and a content policy that allows no other
 * server.
 */
export function createPageSource(options: PageOptions): PageSource {
  const { folder, apiBase, isServerDown, dataFault, audioBase, devServer } = options
  const read = devServer ? fromServer(devServer) : fromFolder(folder)
  return {
    audioBase,
    apiBase,
    async read(address, extra = {}) {
      const path = address.replace(/[?#].*$/, '')
      const file = await read(path === '/' ? '/index.html' : devServer ? address : path)
      if (!file || (path !== '/' && path !== '/index.html')) return file
      const text = 'file' in file ? await readFile(file.file, 'utf8') : String(Buffer.from(file.body))
      const policy = contentPolicy(apiBase(), new URL(audioBase).origin, extra, devServer)
      const fault = await dataFault?.()
      const head = [
        `<meta http-equiv="Content-Security-Policy" content="${escaped(policy)}" />`,
        `<meta name="nuvra-api" content="${escaped(apiBase())}" />`,
        ...(fault || isServerDown?.()
          ? [`<meta name="nuvra-server-away" content="${escaped(fault ?? '')}" />`]
          : []),
        ...(extra.scripts ?? []).map((address) => `<script defer src="${escaped(address)}"></script>`),
      ]
      const body = text.replace(/<head[^>]*>/i, (start) => [start, ...head].join('\n    '))
      return { type: file.type, body }
    },
  }
}

function contentPolicy(
  apiBase: string,
  audio: string,
  { connect = [] }: PageExtras,
  devServer?: string,
): string {
  const sources: Record<string, string[]> = {
    'default-src': ["'self'"],
    'script-src': ["'self'"],
    'style-src': ["'self'", "'unsafe-inline'"],
    'font-src': ["'self'", 'data:'],
    'img-src': ["'self'", 'data:', 'blob:'],
    'media-src': ["'self'", 'nuvra-audio:', 'blob:', audio],
    'connect-src': ["'self'", new URL(apiBase).origin, ...connect],
  }
  if (devServer) {
    sources['script-src']?.push("'unsafe-inline'")
    sources['connect-src']?.push(devServer.replace(/^http/, 'ws'))
  }
  return Object.entries(sources)
    .map(([directive, allowed]) => [directive, ...allowed].join(' '))
    .join('; ')
}

function escaped(text: string) {
  return text.replaceAll('&', '&amp;').replaceAll('"', '&quot;').replaceAll('<', '&lt;')
}

type Read = (path: string) => Promise<PageFile | null>

function fromFolder(folder: string): Read {
  return async (path) => {
    try {
      const root = await realpath(folder)
      const file = await realpath(join(root, decodeURIComponent(path)))
      const type = TYPES[extname(file).toLowerCase()]
      return type && file.startsWith(root + sep) ? { type, file } : null
    } catch {
      return null
    }
  }
}

function fromServer(server: string): Read {
  return async (path) => {
    const response = await fetch(server + path, {
      headers: { accept: path === '/index.html' ? 'text/html' : '*/*' },
    })
    if (!response.ok) return null
    return {
      type: response.headers.get('content-type') ?? 'application/octet-stream',
      body: new Uint8Array(await response.arrayBuffer()),
    }
  }
}
