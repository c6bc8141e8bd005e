import { hash } from 'node:crypto'
import hanken from '@fontsource-variable/hanken-grotesk/files/hanken-grotesk-latin-wght-normal.woff2?inline'
import inter from '@fontsource-variable/inter/files/inter-latin-opsz-normal.woff2?inline'
import mark from '../../../renderer/assets/mark.svg?raw'
import type { App } from '../../context.ts'
import script from './page.js?raw'
import style from './page.css?raw'

const decode = (address: string) => Buffer.from(address.slice(address.indexOf(',') + 1), 'base64')

/** The page's files, part of the program itself: there is nothing to find on disk and nothing to ask elsewhere for. */
const FILES = {
  'page.css': { type: 'text/css; charset=utf-8', content: Buffer.from(style) },
  'page.js': { type: 'text/javascript; charset=utf-8', content: Buffer.from(script) },
  'mark.svg': { type: 'image/svg+xml', content: Buffer.from(mark) },
  'inter.woff2': { type: 'font/woff2', content: decode(inter) },
  'hanken.woff2': { type: 'font/woff2', content: decode(hanken) },
}

type FileName = keyof typeof FILES

/** The address of a file, new whenever its content is, so that browsers may keep it for good. */
export const asset = (name: FileName) =>
  `auth/${name}?v=${hash('sha256', FILES[name].content, 'base64url').slice(0, 8)}`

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
