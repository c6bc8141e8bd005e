import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import type { App } from '../../context.ts'
import type { Mail } from '../../mail/mailer.ts'
import { codeIn, newAttempt, PASSWORD, signUp, submitForm, testServer, type Person } from '../../testing.ts'

const HOUR = 60 * 60_000
let time = Date.parse('2026-03-10T08:00:00Z')
let app: App
let anna: Person
const send = vi.fn<(mail: Mail) => Promise<void>>()

beforeAll(async () => {
  app = await testServer({ clock: () => time, mailer: { send, forget: () => undefined } })
})
afterAll(() => app.close())
beforeEach(async () => {
  time += HOUR
  send.mockClear()
  anna = await signUp(app)
})

const ask = (new_email: string, { send } = anna) =>
  send<{ new_email?: string[]; detail?: string; sent?: boolean }>('POST', '/api/auth/email-change/request/', {
    new_email,
  })
/** What the latest mail leads to, as a path. */
const link = () => /http:\/\/nuvra\.test(\/\S+)/.exec(send.mock.lastCall?.[0].text ?? '')?.[1] ?? ''
const press = async (url = link()) => (await app.inject({ method: 'POST', url })).statusCode
const email = async () => (await anna.send<{ email: string }>('GET', '/api/auth/me/')).body.email
const newAddress = () => `${Math.random().toString(36).slice(2)}@example.com`
const signsIn = async (email: string) => {
  const page = await submitForm(app, newAttempt().address, { email, password: PASSWORD })
  return codeIn(page.body) !== ''
}

test('the address changes by the button behind the link that went to the present one, once', async () => {
  const next = newAddress()
  expect((await ask(` ${next.toUpperCase()} `)).body).toEqual({ sent: true })
  expect(send.mock.lastCall?.[0].to).toBe(anna.email)
  // Nothing that was typed.
  expect(send.mock.lastCall?.[0].text).not.toContain('@')
  // Mail programs open links by themselves.
  const page = await app.inject(link())
  expect([page.statusCode, page.body.includes(next)]).toEqual([200, true])
  expect(await email()).toBe(anna.email)

  expect(await press()).toBe(200)
  expect([await email(), await signsIn(next), await signsIn(anna.email)]).toEqual([next, true, false])
  expect([await press(), (await app.inject(link())).statusCode]).toEqual([410, 410])
})

test('a link ends with time and when another one is asked for', async () => {
  await ask(newAddress())
  const first = link()
  await ask(newAddress())
  expect(await press(first)).toBe(410)
  time += HOUR
  expect(await press()).toBe(410)
  expect(await signsIn(anna.email)).toBe(true)
})

test('an address that is none or taken is refused, also when it was taken in the meantime', async () => {
  const other = await signUp(app)
  expect((await ask('a'.repeat(200_000))).body).toEqual({
    new_email: ['This may hold at most 1000 characters.'],
  })
  expect((await ask('anna')).body).toEqual({ new_email: ['This is not an email address.'] })
  expect((await ask(other.email.toUpperCase())).body).toEqual({
    new_email: ['Another account has this address already.'],
  })
  expect(send).not.toHaveBeenCalled()

  const next = newAddress()
  await ask(next)
  await signUp(app, next)
  expect(await press()).toBe(400)
  expect(await email()).toBe(anna.email)
})

test('mail that cannot be sent is said to be so, and nobody gets too much of it', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue()
  send.mockRejectedValueOnce(new Error('no way'))
  expect(await ask(newAddress())).toEqual({
    status: 500,
    body: { detail: 'The mail could not be sent. Try again later.' },
  })
  expect(log.mock.calls).toEqual([['A mail could not be sent:', 'no way']])
  const statuses = []
  for (let count = 0; count < 5; count++) {
    // The present one is no try.
    expect((await ask(anna.email.toUpperCase())).body).toEqual({ sent: false })
    statuses.push((await ask(newAddress())).status)
  }
  expect(statuses).toEqual([200, 200, 200, 200, 429])
  expect(send).toHaveBeenCalledTimes(5)
})
