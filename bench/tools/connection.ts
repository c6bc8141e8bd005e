import { once } from 'node:events'
import { connect as open } from 'node:net'

export interface HttpResponse {
  status: number
  body: string
}

const END = Buffer.from('\r\n\r\n')

/**
 * Opens a connection to a server on this machine and keeps it open. It does as little work for each request as
 * possible, so that mainly the server is measured.
 */
export async function connect(port: number, headers: Record<string, string>) {
  const socket = open({ port, host: '127.0.0.1', noDelay: true })
  await once(socket, 'connect')
  const commonHeaders = Object.entries({ host: 'localhost', 'content-type': 'application/json', ...headers })
    .map(([name, value]) => `${name}: ${value}\r\n`)
    .join('')

  let onResponse: (response: HttpResponse) => void = () => undefined
  let parts: Buffer[] = []
  let received = 0
  /** The size of the whole response in bytes, once its headers have arrived. */
  let expected = Infinity
  let bodyStart = 0

  socket.on('data', (part) => {
    parts.push(part)
    received += part.length
    if (expected === Infinity) {
      const head = Buffer.concat(parts)
      const end = head.indexOf(END)
      if (end === -1) return
      bodyStart = end + END.length
      expected = bodyStart + Number(/content-length: (\d+)/i.exec(head.toString('latin1', 0, end))?.[1] ?? 0)
    }
    if (received < expected) return
    const response = Buffer.concat(parts)
    parts = []
    received = 0
    expected = Infinity
    onResponse({
      status: Number(response.toString('latin1', 9, 12)),
      body: response.toString('utf8', bodyStart),
    })
  })

  return {
    send: (method: string, path: string, body?: object): Promise<HttpResponse> => {
      const text = body ? JSON.stringify(body) : ''
      const length = `content-length: ${Buffer.byteLength(text)}\r\n`
      socket.write(`${method} ${path} HTTP/1.1\r\n${commonHeaders}${length}\r\n${text}`)
      return new Promise((resolve) => (onResponse = resolve))
    },
    close: () => socket.destroy(),
  }
}
