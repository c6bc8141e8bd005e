import { once } from 'node:events'
import { connect as open } from 'node:net'

export interface Answer {
  status: number
  body: string
}

const END = Buffer.from('\r\n\r\n')

/** One kept connection to a server here, with as little work per request as can be: the server is what is measured. */
export async function connect(port: number, headers: Record<string, string>) {
  const socket = open({ port, host: '127.0.0.1', noDelay: true })
  await once(socket, 'connect')
  const fixed = Object.entries({ host: 'localhost', 'content-type': 'application/json', ...headers })
    .map(([name, value]) => `${name}: ${value}\r\n`)
    .join('')

  let answer: (answer: Answer) => void = () => undefined
  let parts: Buffer[] = []
  let have = 0
  /** Bytes of the whole answer, once its head is here. */
  let need = Infinity
  let start = 0

  socket.on('data', (part) => {
    parts.push(part)
    have += part.length
    if (need === Infinity) {
      const head = Buffer.concat(parts)
      const end = head.indexOf(END)
      if (end === -1) return
      start = end + END.length
      need = start + Number(/content-length: (\d+)/i.exec(head.toString('latin1', 0, end))?.[1] ?? 0)
    }
    if (have < need) return
    const whole = Buffer.concat(parts)
    parts = []
    have = 0
    need = Infinity
    answer({ status: Number(whole.toString('latin1', 9, 12)), body: whole.toString('utf8', start) })
  })

  return {
    send: (method: string, path: string, body?: object): Promise<Answer> => {
      const text = body ? JSON.stringify(body) : ''
      const length = `content-length: ${Buffer.byteLength(text)}\r\n`
      socket.write(`${method} ${path} HTTP/1.1\r\n${fixed}${length}\r\n${text}`)
      return new Promise((resolve) => (answer = resolve))
    },
    close: () => socket.destroy(),
  }
}
