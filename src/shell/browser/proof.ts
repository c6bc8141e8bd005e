import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto'
import type { WebSocket } from '@fastify/websocket'

/** The first message of the host: its random number, and the proof that it knows the key. */
interface Greeting {
  number: string
  proof: number[]
}

/**
 * Accepts the connection only if the web page knows the key. Neither side sends the key itself. Each signs the random
 * numbers of both sides and the addresses of the WebSocket and the REST API. This way a proof cannot be reused at
 * another address, and a tab with an old server address is refused. No other message is handled before.
 */
export function verifyPage(
  socket: WebSocket,
  { key, addresses, number }: { key: string; addresses: string; number: unknown },
  onVerified: () => void,
): void {
  const ownNumber = randomBytes(16).toString('hex')
  const proof = (who: 'host' | 'page') =>
    createHmac('sha256', key).update([who, addresses, ownNumber, number].join(' ')).digest()
  socket.once('message', (sent: Buffer) => (isEqual(sent, proof('page')) ? onVerified() : socket.close()))
  socket.send(JSON.stringify({ number: ownNumber, proof: [...proof('host')] } satisfies Greeting))
}

/**
 * The web page's side of the proof. The returned function checks the greeting of the host and resolves to the web
 * page's own proof, or to null if the greeting is not from the host.
 *
 * The browser gets the source text of this function, so it must not use anything from outside itself.
 */
export function createProver(key: string, addresses: string) {
  const { subtle } = crypto
  const bytes = (text: string) => new TextEncoder().encode(text)
  const algorithm = { name: 'HMAC', hash: 'SHA-256' }
  const secret = subtle.importKey('raw', bytes(key), algorithm, false, ['sign', 'verify'])
  return async (greeting: string, number: string): Promise<ArrayBuffer | null> => {
    const { number: theirs, proof } = JSON.parse(greeting) as Greeting
    const text = (who: 'host' | 'page') => bytes([who, addresses, theirs, number].join(' '))
    const isHost = await subtle.verify('HMAC', await secret, Uint8Array.from(proof), text('host'))
    return isHost ? subtle.sign('HMAC', await secret, text('page')) : null
  }
}

export function isEqual(sent: string | Buffer, expected: string | Buffer): boolean {
  const [a, b] = [Buffer.from(sent as string), Buffer.from(expected as string)]
  return a.length === b.length && timingSafeEqual(a, b)
}
