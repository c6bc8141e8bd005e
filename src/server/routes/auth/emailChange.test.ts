import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest'
import type { App } from '../../context.ts'
import type { Mail } from '../../mail/mailer.ts'
import { codeIn, newAttempt, PASSWORD, signUp, submitForm, testServer, type Person } from '../../testing.ts'

const HOUR = 60 * 60_000
let time = Date.parse('2026-03-10T08:00:00Z')
let app: App
/** One that has a mail server. */
let mailing: App
let anna: Person
const send = vi.fn<(mail: Mail) => Promise<void>>()

beforeAll(async () => {
  const mailer = { send, forget: () => undefined }
  app = await testServer({ clock: () => time, mailer: { ...mailer, folder: 'mail' } })
  mailing = await testServer({ clock: () => time, mailer })
})
afterAll(() => Promise.all([app.close(), mailing.close()]))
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
const press = async (url = link(), server = app) => (await server.inject({ method: 'POST', url })).statusCode
const email = async ({ send } = anna) => (await send<{ email: string }>('GET', '/api/auth/me/')).body.email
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

describe('with a mail server', () => {
  let ben: Person
  beforeEach(async () => {
    ben = await signUp(mailing)
  })
  const pressHere = (url = link()) => press(url, mailing)
  const letters = () => send.mock.calls.map(([{ to }]) => to)

  test('only the button behind a second letter, to the new address, makes the change', async () => {
    const next = newAddress()
    await ask(next, ben)
    const first = link()
    // Pressed twice, and opened once more: the link in the one second letter stays good.
    expect([await pressHere(first), await pressHere(first)]).toEqual([200, 200])
    expect((await mailing.inject(first)).body).not.toContain('<form')
    expect([letters(), await email(ben)]).toEqual([[ben.email, next], ben.email])
    expect(send.mock.lastCall?.[0].text).not.toContain('@')

    const second = link()
    expect((await mailing.inject(second)).body).toContain(next)
    expect([await pressHere(second), await email(ben)]).toEqual([200, next])
    expect([await pressHere(first), await pressHere(second)]).toEqual([410, 410])
  })

  test('a second letter that could not be sent is sent at the next press', async () => {
    const log = vi.spyOn(console, 'error').mockReturnValue()
    await ask(newAddress(), ben)
    const first = link()
    send.mockRejectedValueOnce(new Error('no way'))
    const reply = await mailing.inject({ method: 'POST', url: first })
    expect([reply.statusCode, reply.body.includes('The mail could not be sent.')]).toEqual([500, true])
    expect(await pressHere(link())).toBe(410)
    expect([await pressHere(first), await pressHere()]).toEqual([200, 200])
    log.mockRestore()
  })

  test('both links end with a newer one, with the account and with time, and take no address from anybody', async () => {
    const begin = async (email = newAddress()) => {
      await ask(email, ben)
      const first = link()
      await pressHere(first)
      return [first, link()]
    }
    const pressAll = (urls: string[]) => Promise.all(urls.map(pressHere))
    const older = await begin()
    const next = newAddress()
    const latest = await begin(next)
    await signUp(mailing, next)
    expect(await pressAll([...older, ...latest])).toEqual([410, 410, 400, 400])

    await ben.send('POST', '/api/auth/delete-account/', { password: PASSWORD })
    expect(await pressAll(latest)).toEqual([410, 410])

    ben = await signUp(mailing)
    const late = await begin()
    time += HOUR
    expect(await pressAll(late)).toEqual([410, 410])
  })

  test('nobody gets too much mail through accounts of others', async () => {
    const next = newAddress()
    const statuses = []
    for (let count = 0; count < 6; count++) {
      await ask(next, await signUp(mailing))
      statuses.push(await pressHere())
    }
    expect(statuses).toEqual([200, 200, 200, 200, 200, 429])
  })
})
