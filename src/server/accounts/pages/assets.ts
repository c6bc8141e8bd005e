import { hash } from 'node:crypto'
import hanken from '@fontsource-variable/hanken-grotesk/files/hanken-grotesk-latin-wght-normal.woff2?inline'
import inter from '@fontsource-variable/inter/files/inter-latin-opsz-normal.woff2?inline'
import mark from '../../../renderer/assets/mark.svg?raw'
import type { App } from '../../context.ts'
import script from './page.js?raw'
import style from './page.css?raw'

interface Asset {
  type: string
  content: Buffer
}

const FONT = 'font/woff2'
const decode = (address: string) => Buffer.from(address.slice(address.indexOf(',') + 1), 'base64')
const fonts = {
  'inter.woff2': { type: FONT, content: decode(inter) },
  'hanken.woff2': { type: FONT, content: decode(hanken) },
}

/** Adds a hash of the content to the address, so that browsers can cache the file forever. */
const versioned = (name: string, { content }: Asset) =>
  `${name}?v=${hash('sha256', content, 'base64url').slice(0, 8)}`

const styleWithFonts = Object.entries(fonts).reduce(
  (text, [name, font]) => text.replace(name, versioned(name, font)),
  style,
)

/**
 * The files of the sign-in pages. They are bundled with the program, so that nothing is read from the disk or loaded
 * from other servers.
 */
const FILES = {
  ...fonts,
  'page.css': { type: 'text/css; charset=utf-8', content: Buffer.from(styleWithFonts) },
  'page.js': { type: 'text/javascript; charset=utf-8', content: Buffer.from(script) },
  'mark.svg': { type: 'image/svg+xml', content: Buffer.from(mark) },
} satisfies Record<string, Asset>

export const asset = (name: keyof typeof FILES) => `auth/${versioned(name, FILES[name])}`

export function serveAssets(app: App) {
  for (const [name, { type, content }] of Object.entries(FILES)) {
    app.get(`/auth/${name}`, async (_request, reply) =>
      reply
        .header('cache-control', 'public, max-age=31536000, immutable')
        .header('x-content-type-options', 'nosniff')
        .type(type)
        .send(content),
    )
  }
}
