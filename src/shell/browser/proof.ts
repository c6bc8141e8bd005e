import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto'
import type { WebSocket } from '@fastify/websocket'

/** What a host says first: its own fresh number, and that it knows the key. */
interface Greeting {
  number: string
  proof: number[]
}

/**
 * Lets in who knows the key. Neither side sends it: each proves it over the fresh numbers of both and the addresses of
 * bridge and server, so that nobody between them can pass a proof on to another address, and no tab goes on with the
 * address that the server had before. Nothing else is read before.
 */
export function greet(
  socket: WebSocket,
  { key, addresses, number }: { key: string; addresses: string; number: unknown },
  letIn: () => void,
): void {
  const own = randomBytes(16).toString('hex')
  const proof = (who: 'host' | 'page') =>
    createHmac('sha256', key).update([who, addresses, own, number].join(' ')).digest()
  socket.once('message', (sent: Buffer) => (isSame(sent, proof('page')) ? letIn() : socket.close()))
  socket.send(JSON.stringify({ number: own, proof: [...proof('host')] } satisfies Greeting))
}

/**
 * The page's side: makes its proof in answer to a greeting, and null when that does not come from the host. Sent as
 * text, so it uses nothing from outside itself.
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

export function isSame(sent: string | Buffer, expected: string | Buffer): boolean {
  const [a, b] = [Buffer.from(sent as string), Buffer.from(expected as string)]
  return a.length === b.length && timingSafeEqual(a, b)
}
