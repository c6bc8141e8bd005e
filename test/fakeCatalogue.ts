import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'

export const WORK = {
  key: '/works/OL1W',
  title: 'Der stille Ofen',
  author_name: ['Ada Moreau', 'Tomas Ek'],
  first_publish_year: 1969,
  number_of_pages_median: 304,
  subject: ['Fiction', 'Accessible book'],
  cover_i: 7,
  editions: {
    numFound: 1,
    start: 0,
    numFoundExact: true,
    docs: [{ title: 'The Quiet Kiln', publisher: ['Harbour Press'], publish_year: [1984], cover_i: 9 }],
  },
}

/** A picture of one red dot. */
export const PICTURE = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR4nGP4z8DwHwAFAAH/iZk9HQAAAABJRU5ErkJggg==',
  'base64',
)

type Handler = (request: IncomingMessage, reply: ServerResponse) => void

export const json =
  (body: unknown): Handler =>
  (_request, reply) =>
    reply.setHeader('content-type', 'application/json').end(JSON.stringify(body))

/** Starts a fake of the public catalogue and its covers, which responds as their documentation says. */
export async function fakeCatalogue() {
  const asked: string[] = []
  const fake = {
    asked,
    search: json({ numFound: 1, start: 0, numFoundExact: true, docs: [WORK] }),
    cover: ((_request, reply) => reply.setHeader('content-type', 'image/png').end(PICTURE)) as Handler,
  }
  const server = createServer((request, reply) => {
    const url = request.url ?? ''
    asked.push(url)
    fake[url.startsWith('/search.json?') ? 'search' : 'cover'](request, reply)
  })
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  return Object.assign(fake, {
    address,
    end() {
      server.closeAllConnections()
      server.close()
    },
  })
}
