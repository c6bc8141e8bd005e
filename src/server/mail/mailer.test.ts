import { execFileSync } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync } from 'node:fs'
import { createServer, type AddressInfo, type Server } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createServer as createTlsServer } from 'node:tls'
import { afterEach, expect, test, vi } from 'vitest'
import { createMailer, type Mail } from './mailer.ts'

const mail: Mail = {
  accountId: 'a1',
  about: 'address',
  to: 'anna@example.com',
  subject: 'Confirm',
  text: `Grüße\n.\nhttps://nuvra.test/${'x'.repeat(100)}\n`,
}

let server: Server | undefined
afterEach(() => void server?.close())

/**
 * Starts a fake mail server. It replies to each line with the entry in `replies` for that line or its first word, and
 * records all lines.
 */
async function fakeMailServer(replies: Record<string, string>, host = '127.0.0.1') {
  const lines: string[] = []
  server = createServer((socket) => {
    socket.on('error', () => undefined).write('220-hello\r\n220 there\r\n')
    let text = ''
    socket.on('data', (part) => {
      text += String(part)
      const complete = text.split('\r\n')
      text = complete.pop() ?? ''
      for (const line of complete) {
        lines.push(line)
        const reply = replies[line] ?? replies[line.split(' ')[0] ?? '']
        if (reply) socket.write(`${reply}\r\n`)
      }
    })
  }).listen(0, host)
  await once(server, 'listening')
  const { port } = server.address() as AddressInfo
  const send = (to = mail.to) => {
    const env = {
      NUVRA_SMTP_URL: `smtp://nuvra%40example.com:se%2Fcret@${host}:${port}`,
      NUVRA_MAIL_FROM: 'nuvra@example.com',
    }
    return createMailer('', env).send({ ...mail, to })
  }
  return { lines, send }
}

const base64 = (text: string) => Buffer.from(text).toString('base64')
const ACCEPT_MAIL = { MAIL: '250 ok', RCPT: '250 ok', DATA: '354 go on', '.': '250 taken' }

test.each([
  [
    '250-me\r\n250 AUTH LOGIN PLAIN',
    { AUTH: '235 ok' },
    [`AUTH PLAIN ${base64('\0nuvra@example.com\0se/cret')}`],
  ],
  [
    '250-me\r\n250-AUTH LOGIN\r\n250 SIZE',
    { AUTH: '334 name', [base64('nuvra@example.com')]: '334 secret', [base64('se/cret')]: '235 ok' },
    ['AUTH LOGIN', base64('nuvra@example.com'), base64('se/cret')],
  ],
])('sends mail to a server that offers %j', async (EHLO, login, loginLines) => {
  const { lines, send } = await fakeMailServer({ EHLO, ...login, ...ACCEPT_MAIL })
  await send()
  const start = 1 + loginLines.length
  expect(lines.slice(1, start)).toEqual(loginLines)
  expect(lines.slice(start, start + 3)).toEqual([
    'MAIL FROM:<nuvra@example.com>',
    'RCPT TO:<anna@example.com>',
    'DATA',
  ])
  const content = lines.slice(start + 3, lines.indexOf('.'))
  expect(content).toContain('Subject: Confirm')
  expect(Buffer.from(content.slice(content.indexOf('')).join(''), 'base64').toString()).toBe(mail.text)
})

test('sends mail to addresses with letters of any language', async () => {
  const EHLO = '250-me\r\n250-SMTPUTF8\r\n250 AUTH PLAIN'
  const { lines, send } = await fakeMailServer({ EHLO, AUTH: '235 ok', ...ACCEPT_MAIL })
  await send('нова+ä@bücher.example')
  expect(lines.slice(2, 4)).toEqual([
    'MAIL FROM:<nuvra@example.com> SMTPUTF8',
    'RCPT TO:<нова+ä@xn--bcher-kva.example>',
  ])
})

test('sends mail through a server that forwards it', async () => {
  const RCPT = '251 User not local; will forward'
  const { lines, send } = await fakeMailServer({ EHLO: '250 me', AUTH: '235 ok', ...ACCEPT_MAIL, RCPT })
  await send()
  expect(lines).toContain('.')
})

test('gives up after 30 seconds, however far it has come', async () => {
  const limit = new AbortController()
  const timeout = vi.spyOn(AbortSignal, 'timeout').mockReturnValue(limit.signal)
  const { lines, send } = await fakeMailServer({ EHLO: '250 me', AUTH: '235 ok', MAIL: '250 ok' })
  const sending = expect(send()).rejects.toThrow('The mail server takes longer than 30 seconds.')
  await vi.waitFor(() => expect(lines).toContain('RCPT TO:<anna@example.com>'))
  limit.abort()
  await sending
  expect(timeout).toHaveBeenCalledWith(30_000)
  timeout.mockRestore()
})

test('sends nothing to a server on another machine that does not encrypt', async () => {
  // 127.0.0.2 is this machine, too, but counts as another one.
  const { lines, send } = await fakeMailServer(
    { EHLO: '250 me', STARTTLS: '502 what?', ...ACCEPT_MAIL },
    '127.0.0.2',
  )
  await expect(send()).rejects.toThrow('The mail server answers 502 to STARTTLS.')
  expect(lines).toEqual(['EHLO [127.0.0.1]', 'STARTTLS'])
})

test('sends nothing to a server with a certificate that this machine does not trust', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'nuvra-mail-'))
  const [key = '', cert = ''] = ['key', 'crt'].map((name) => join(folder, name))
  const request = 'req -x509 -newkey rsa:2048 -nodes -subj /CN=mail -addext subjectAltName=IP:127.0.0.1'
  execFileSync('openssl', [...request.split(' '), '-keyout', key, '-out', cert], { stdio: 'ignore' })
  const received = vi.fn()
  server = createTlsServer({ key: readFileSync(key), cert: readFileSync(cert) }, (socket) => {
    socket.on('data', received).on('error', () => undefined)
    socket.write('220 hello\r\n')
  }).listen(0, '127.0.0.1')
  await once(server, 'listening')
  const { port } = server.address() as AddressInfo
  const env = { NUVRA_SMTP_URL: `smtps://127.0.0.1:${port}`, NUVRA_MAIL_FROM: 'nuvra@example.com' }
  await expect(createMailer('', env).send(mail)).rejects.toThrow('self-signed certificate')
  expect(received).not.toHaveBeenCalled()
  rmSync(folder, { recursive: true })
})

test('an error of the server reveals neither the password nor the address', async () => {
  const { send } = await fakeMailServer({ EHLO: '250 AUTH PLAIN', AUTH: '535 not se/cret', ...ACCEPT_MAIL })
  await expect(send()).rejects.toThrow(/^The mail server answers 535 to AUTH\.$/)
})

test.each(['a>b@example.com', 'a\r\nRCPT TO:<b@example.com>'])('refuses %j as a recipient', async (to) => {
  const { lines, send } = await fakeMailServer({})
  await expect(send(to)).rejects.toThrow('would not understand the address')
  expect(lines).toEqual([])
})

test('without a mail server, writes the latest mail of each kind to a private file, and deletes it with the account', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'nuvra-mail-'))
  const mailer = createMailer(folder, {})
  await mailer.send({ ...mail, text: 'an older one' })
  await mailer.send(mail)
  await mailer.send({ ...mail, about: 'password', text: 'another one' })
  const names = readdirSync(join(folder, 'mail'))
  expect(names).toHaveLength(2)
  const path = join(folder, 'mail', 'a1.txt')
  expect(readFileSync(path, 'utf8')).toBe(`To: anna@example.com\nSubject: Confirm\n\n${mail.text}`)
  expect([path, join(folder, 'mail')].map((place) => statSync(place).mode & 0o077)).toEqual([0, 0])
  mailer.forget('a1')
  expect(readdirSync(join(folder, 'mail'))).toEqual([])
  rmSync(folder, { recursive: true })
})

test.each([
  [{ NUVRA_SMTP_URL: 'mail.example.com' }, 'NUVRA_SMTP_URL must look like'],
  [{ NUVRA_SMTP_URL: 'smtp://me:100%@mail.example.com' }, '%25 for “%”'],
  [{ NUVRA_SMTP_URL: 'smtp://me:12/34@mail.example.com' }, '%2F for “/”'],
  [{ NUVRA_SMTP_URL: 'smtp://mail.example.com' }, 'NUVRA_MAIL_FROM must be'],
  [
    { NUVRA_SMTP_URL: 'smtp://mail.example.com', NUVRA_MAIL_FROM: 'Nuvra <nuvra@example.com>' },
    'NUVRA_MAIL_FROM must be',
  ],
])('refuses the settings %j', (env, words) => {
  expect(() => createMailer('', env)).toThrow(words)
})
