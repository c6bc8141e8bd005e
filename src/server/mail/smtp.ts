import { randomUUID } from 'node:crypto'
import { on } from 'node:events'
import { connect as connectPlain, isIP, type Socket } from 'node:net'
import { connect as connectSecure } from 'node:tls'
import { domainToASCII } from 'node:url'
import type { Mail } from './mailer.ts'

const LIMIT_MS = 30_000
const THIS_MACHINE = ['localhost', '127.0.0.1', '::1']

interface Reply {
  code: number
  text: string
}

const base64 = (text: string) => Buffer.from(text).toString('base64')

/**
 * Sends one mail through a server: encrypted from the start (`smtps:`), or else after STARTTLS. Only a server on this
 * machine gets it unencrypted. Errors name the step and the server's code, never an address or a secret.
 */
export async function sendBySmtp(server: URL, from: string, mail: Mail): Promise<void> {
  const { hostname, username, password } = server
  const host = hostname.replace(/^\[|\]$/g, '')
  const sender = envelope(from)
  const recipient = envelope(mail.to)
  const secure = server.protocol === 'smtps:'
  const endpoint = { host, port: Number(server.port) || (secure ? 465 : 587) }
  const identity = { host, ...(!isIP(host) && { servername: host }) }
  const signal = AbortSignal.timeout(LIMIT_MS)

  let socket: Socket = secure ? connectSecure({ ...endpoint, ...identity }) : connectPlain(endpoint)
  let replies = readReplies(socket, signal)
  /**
   * Sends a line, if there is one, and returns the server's reply. Throws if the reply has another code than expected.
   */
  async function sendLine(step: string, expected: number, line?: string): Promise<string> {
    if (line !== undefined) socket.write(`${line}\r\n`)
    const { value } = await replies.next()
    if (value?.code !== expected) {
      throw new Error(`The mail server answers ${value?.code ?? 'nothing'} to ${step}.`)
    }
    return value.text
  }
  const greet = () => sendLine('EHLO', 250, 'EHLO [127.0.0.1]')

  try {
    await sendLine('the connection', 220)
    let offers = await greet()
    if (!secure && !THIS_MACHINE.includes(host)) {
      await sendLine('STARTTLS', 220, 'STARTTLS')
      await replies.return(undefined)
      socket = connectSecure({ socket, ...identity })
      replies = readReplies(socket, signal)
      // Somebody could have changed what the server offered before the encryption, so it is asked again.
      offers = await greet()
    }
    if (username) {
      const [name, secret] = [username, password].map(decodeURIComponent) as [string, string]
      if (/^250.AUTH .*\bPLAIN\b/im.test(offers)) {
        await sendLine('AUTH', 235, `AUTH PLAIN ${base64(`\0${name}\0${secret}`)}`)
      } else {
        await sendLine('AUTH', 334, 'AUTH LOGIN')
        await sendLine('AUTH', 334, base64(name))
        await sendLine('AUTH', 235, base64(secret))
      }
    }
    const plain = /^[!-~]+$/.test(sender + recipient)
    await sendLine('MAIL', 250, `MAIL FROM:<${sender}>${plain ? '' : ' SMTPUTF8'}`)
    await sendLine('RCPT', 250, `RCPT TO:<${recipient}>`)
    await sendLine('DATA', 354, 'DATA')
    await sendLine('the mail', 250, `${compose(sender, recipient, mail)}\r\n.`)
    socket.end('QUIT\r\n', () => socket.destroy())
  } catch (error) {
    socket.destroy()
    throw error
  }
}

/** Yields each complete reply. Its last line has a space, or nothing, after the code. Ends with the connection. */
async function* readReplies(socket: Socket, signal: AbortSignal): AsyncGenerator<Reply, undefined> {
  // Without a listener, an error after the last reply would end the process.
  socket.on('error', () => undefined)
  let text = ''
  for await (const [part] of on(socket, 'data', { signal, close: ['close'] })) {
    text += String(part)
    const [, code] = /(?:^|\n)(\d{3})(?: .*)?\r?\n$/.exec(text) ?? []
    if (code === undefined) continue
    yield { code: Number(code), text }
    text = ''
  }
  return undefined
}

/** Encodes an address for use in a command. Throws if it has characters that could end the command early. */
function envelope(address: string): string {
  const at = address.lastIndexOf('@')
  const encoded = `${address.slice(0, at)}@${domainToASCII(address.slice(at + 1))}`
  if (!/^[!-;=?-~\p{L}\p{M}\p{N}]+@[\w.-]+$/u.test(encoded))
    throw new Error('The mail server would not understand the address.')
  return encoded
}

/** The text is encoded as base64: its lines are short and never begin with a dot, which could end the mail. */
function compose(from: string, to: string, { subject, text }: Mail): string {
  return [
    `From: Nuvra <${from}>`,
    `To: <${to}>`,
    `Subject: ${subject}`,
    `Date: ${new Date().toUTCString().replace('GMT', '+0000')}`,
    `Message-ID: <${randomUUID()}@${from.split('@').pop()}>`,
    'Auto-Submitted: auto-generated',
    'MIME-Version: 1.0',
    'Content-Type: text/plain; charset=utf-8',
    'Content-Transfer-Encoding: base64',
    '',
    ...(base64(text).match(/.{1,76}/g) ?? []),
  ].join('\r\n')
}
