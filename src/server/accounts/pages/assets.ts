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

/** New whenever the content is, so that browsers may keep the file for good. */
const versioned = (name: string, { content }: Asset) =>
  `${name}?v=${hash('sha256', content, 'base64url').slice(0, 8)}`

const styleWithFonts = Object.entries(fonts).reduce(
  (text, [name, font]) => text.replace(name, versioned(name, font)),
  style,
)

/** The page's files, part of the program itself: there is nothing to find on disk and nothing to ask elsewhere for. */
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
