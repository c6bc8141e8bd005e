import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import type { App } from '../../context.ts'
import type { Mail } from '../../mail/mailer.ts'
import { codeIn, newAttempt, PASSWORD, signUp, submitForm, testServer, type Person } from '../../testing.ts'

const HOUR = 60 * 60_000
const NEXT = 'a lantern on the shore'
let time = Date.parse('2026-03-10T08:00:00Z')
let app: App
let anna: Person
const send = vi.fn<(mail: Mail) => Promise<void>>()

beforeAll(async () => {
  app = await testServer({ clock: () => time, mailer: { send, forget: () => undefined, folder: 'mail' } })
})
afterAll(() => app.close())
beforeEach(async () => {
  time += HOUR
  anna = await signUp(app)
  send.mockReset()
})

const post = (url: string, fields: Record<string, string>) =>
  app.inject({
    method: 'POST',
    url,
    headers: { 'content-type': 'application/x-www-form-urlencoded' },
    payload: new URLSearchParams(fields).toString(),
  })
const requestLink = (email = anna.email) => post('/forgotten.html', { email })
/** Waits until `count` mails were sent and returns the path of the link in the last one. */
async function link(count = 1) {
  await expect.poll(() => send.mock.calls.length).toBe(count)
  return /http:\/\/nuvra\.test(\/\S+)/.exec(send.mock.lastCall?.[0].text ?? '')?.[1] ?? ''
}
const choosePassword = (url: string, password = NEXT) => post(url, { password })
const signIn = (password: string) => submitForm(app, newAttempt().address, { email: anna.email, password })
const canSignIn = async (password: string) => codeIn((await signIn(password)).body) !== ''

test('a mailed link lets the user choose a new password, once, and ends all sessions', async () => {
  const { verifier, address } = newAttempt()
  const code = codeIn((await submitForm(app, address, { email: anna.email, password: PASSWORD })).body)
  // Uses up all tries, which a new password has to reset.
  for (let count = 0; count < 8; count++) await signIn('a guess')
  expect((await requestLink(` ${anna.email.toUpperCase()} `)).statusCode).toBe(200)
  const url = await link()
  expect(send.mock.lastCall?.[0].to).toBe(anna.email)
  // The mail contains nothing that somebody has typed.
  expect(send.mock.lastCall?.[0].text).not.toContain('@')
  expect((await app.inject(url)).body).toContain(anna.email)
  expect((await choosePassword(url, 'short')).body).toContain('Use at least 8 characters.')
  expect((await anna.send('GET', '/api/auth/me/')).status).toBe(200)

  expect((await choosePassword(url)).statusCode).toBe(200)
  expect([await canSignIn(PASSWORD), await canSignIn(NEXT)]).toEqual([false, true])
  expect((await anna.send('GET', '/api/auth/me/')).status).toBe(401)
  for (const [path, payload] of [
    ['/api/token/refresh/', { refresh: anna.refresh }],
    ['/api/auth/desktop/token/', { code, code_verifier: verifier }],
  ] as const)
    expect((await app.inject({ method: 'POST', url: path, payload })).statusCode).toBeGreaterThanOrEqual(400)
  expect([(await app.inject(url)).statusCode, (await choosePassword(url, PASSWORD)).statusCode]).toEqual([
    410, 410,
  ])
})

test('the machine that has chosen a new password can sign in, even after strangers have used up all tries', async () => {
  const signIn = async (machine: string, password: string) => {
    const headers = { 'x-forwarded-for': machine }
    return (await submitForm(app, newAttempt().address, { email: anna.email, password }, headers)).statusCode
  }
  const useUpTries = () => Promise.all(Array.from({ length: 9 }, () => signIn('10.6.6.6', 'a guess')))
  await useUpTries()
  await requestLink()
  const url = await link()
  const headers = { 'content-type': 'application/x-www-form-urlencoded', 'x-forwarded-for': '10.0.0.1' }
  await app.inject({ method: 'POST', url, headers, payload: `password=${NEXT}` })
  expect(await signIn('10.0.0.2', NEXT)).toBe(200)
  await useUpTries()
  expect([await signIn('10.0.0.1', NEXT), await signIn('10.0.0.3', NEXT)]).toEqual([200, 429])
})

test('does not reveal which addresses have an account', async () => {
  const responseTo = async (email: string) => {
    const { statusCode, body } = await requestLink(email)
    return [statusCode, body.replaceAll(email, '')]
  }
  const stranger = 'who@example.com'
  for (let count = 0; count < 6; count++)
    expect(await responseTo(anna.email)).toEqual(await responseTo(stranger))
  expect((await requestLink()).statusCode).toBe(429)
  await link(5)
  expect(new Set(send.mock.calls.map(([{ to }]) => to))).toEqual(new Set([anna.email]))
})

test('a new password cancels a change of the email address, even after its second link was sent', async () => {
  // Only with a mail server is there a second link.
  const appWithMail = await testServer({ clock: () => time, mailer: { send, forget: () => undefined } })
  const owner = await signUp(appWithMail)
  await owner.send('POST', '/api/auth/email-change/request/', { new_email: 'stranger@example.com' })
  expect((await appWithMail.inject({ method: 'POST', url: await link() })).statusCode).toBe(200)
  const second = await link(2)
  expect(send.mock.lastCall?.[0].to).toBe('stranger@example.com')
  const headers = { 'content-type': 'application/x-www-form-urlencoded' }
  await appWithMail.inject({
    method: 'POST',
    url: '/forgotten.html',
    headers,
    payload: `email=${owner.email}`,
  })
  const url = await link(3)
  expect(
    (await appWithMail.inject({ method: 'POST', url, headers, payload: `password=${NEXT}` })).statusCode,
  ).toBe(200)
  expect((await appWithMail.inject({ method: 'POST', url: second })).statusCode).toBe(410)
  await appWithMail.close()
})

test('responds before the mail is sent, and works again after a mail could not be sent', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue()
  send.mockRejectedValueOnce(new Error('connection refused'))
  expect((await requestLink()).statusCode).toBe(200)
  await expect.poll(() => log.mock.calls).toEqual([['A mail could not be sent:', 'connection refused']])
  log.mockRestore()
  await requestLink()
  expect((await choosePassword(await link(2))).statusCode).toBe(200)
})

test('a link stops working after an hour, after another link was used, and after the address has changed', async () => {
  await requestLink()
  const late = await link()
  time += HOUR
  expect((await choosePassword(late)).statusCode).toBe(410)

  await requestLink()
  const first = await link(2)
  await requestLink()
  expect((await choosePassword(await link(3))).statusCode).toBe(200)
  expect((await choosePassword(first)).statusCode).toBe(410)

  anna = await signUp(app)
  await requestLink()
  const old = await link(4)
  await anna.send('POST', '/api/auth/email-change/request/', { new_email: `new.${anna.email}` })
  expect((await app.inject({ method: 'POST', url: await link(5) })).statusCode).toBe(200)
  expect((await choosePassword(old)).statusCode).toBe(410)
})
