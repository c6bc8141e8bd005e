import { randomUUID } from 'node:crypto'
import { once } from 'node:events'
import { connect } from 'node:net'
import { domainToASCII } from 'node:url'
import { promisify } from 'node:util'
import SMTPConnection, { type SMTPError } from 'nodemailer/lib/smtp-connection'
import type { Mail } from './mailer.ts'

const LIMIT_MS = 30_000
const THIS_MACHINE = ['localhost', '127.0.0.1', '::1']

const base64 = (text: string) => Buffer.from(text).toString('base64')

/**
 * Sends one mail through a server: encrypted from the start (`smtps:`), or else after STARTTLS. Only a server on this
 * machine gets it unencrypted. Errors name the step and the server's code, never an address or a secret.
 */
export async function sendBySmtp(server: URL, from: string, mail: Mail): Promise<void> {
  const host = server.hostname.replace(/^\[|\]$/g, '')
  const secure = server.protocol === 'smtps:'
  const sender = envelope(from)
  const recipient = envelope(mail.to)
  const signal = AbortSignal.timeout(LIMIT_MS)

  // Nodemailer would look the name up itself, and ignore /etc/hosts: even "localhost" could then be another machine.
  const socket = connect({ host, port: Number(server.port) || (secure ? 465 : 587) })
  const isLocal = THIS_MACHINE.includes(host)
  const smtp = new SMTPConnection({
    connection: socket,
    host,
    secure,
    requireTLS: !isLocal,
    // Mail servers often have no valid certificate for "localhost".
    ignoreTLS: isLocal,
    name: '[127.0.0.1]',
  })
  const failure = new Promise<never>((_, reject) => {
    smtp.on('error', reject)
    signal.addEventListener('abort', () => {
      reject(new Error(`The mail server takes longer than ${LIMIT_MS / 1000} seconds.`))
      socket.destroy()
    })
  })
  const sending = async () => {
    await once(socket, 'connect')
    await promisify(smtp.connect.bind(smtp))()
    if (server.username) {
      const [user, pass] = [server.username, server.password].map(decodeURIComponent)
      await promisify(smtp.login.bind(smtp))({ user, pass })
    }
    await promisify(smtp.send.bind(smtp))({ from: sender, to: recipient }, compose(sender, recipient, mail))
    smtp.quit()
  }
  try {
    await Promise.race([sending(), failure])
  } catch (error) {
    socket.destroy()
    throw withoutReply(error as SMTPError)
  }
}

/** Removes the text of the server's reply, which may repeat an address or the password. */
function withoutReply({ message, code, command = '', response, responseCode }: SMTPError): Error {
  if (!response) return new Error(message || code)
  const step = command === 'CONN' ? 'the connection' : command.split(' ')[0]
  return new Error(`The mail server answers ${responseCode ?? 'nothing that makes sense'} to ${step}.`)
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
