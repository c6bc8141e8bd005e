/*
 * Follows a change of email address from the request through the mailed links to the buttons
 * behind them. Two servers share one clock: on `app`, whose mailer has a folder, one button
 * changes the address, while on `appWithMail` the first button only sends a second link to the new
 * address. Both mail through the mock `send`, which is cleared before each test, so that `link()`
 * finds the latest mail of the current test.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest'
import type { App } from '../../context.ts'
import type { Mail } from '../../mail/mailer.ts'
import { codeIn, newAttempt, PASSWORD, signUp, submitForm, testServer, type Person } from '../../testing.ts'

const HOUR = 60 * 60_000
let time = Date.parse('2026-03-10T08:00:00Z')
let app: App
/** A server for which a mail server is set up. */
let appWithMail: App
let anna: Person
const send = vi.fn<(mail: Mail) => Promise<void>>()

beforeAll(async () => {
  // The two mailers differ only in `folder`, and that alone makes the servers behave differently
  // in these tests.
  const mailer = { send, forget: () => undefined }
  app = await testServer({ clock: () => time, mailer: { ...mailer, folder: 'mail' } })
  appWithMail = await testServer({ clock: () => time, mailer })
})
afterAll(() => Promise.all([app.close(), appWithMail.close()]))
beforeEach(async () => {
  // A link works for less than this hour, so none from an earlier test is still valid.
  time += HOUR
  send.mockClear()
  anna = await signUp(app)
})

/**
 * Inside this function, `send` is the person's request function and hides the mock of the same
 * name. The default is evaluated at each call, so it is the `anna` of the current test.
 */
const requestChange = (new_email: string, { send } = anna) =>
  send<{ new_email?: string[]; detail?: string; sent?: boolean }>('POST', '/api/auth/email-change/request/', {
    new_email,
  })
/** Returns the path of the link in the latest mail. */
const link = () => /http:\/\/nuvra\.test(\/\S+)/.exec(send.mock.lastCall?.[0].text ?? '')?.[1] ?? ''
/**
 * Does what the button on the page does: it posts to the address of the link. Without an argument,
 * it takes the link of the latest mail at the time of the call.
 */
const press = async (url = link(), server = app) => (await server.inject({ method: 'POST', url })).statusCode
const email = async ({ send } = anna) => (await send<{ email: string }>('GET', '/api/auth/me/')).body.email
/**
 * Base 36 gives digits and lower-case letters only, so the address equals its normalized form and
 * can be compared directly.
 */
const newAddress = () => `${Math.random().toString(36).slice(2)}@example.com`
/**
 * Asks `app` only, so it says nothing about accounts on `appWithMail`.
 */
const canSignIn = async (email: string) => {
  const page = await submitForm(app, newAttempt().address, { email, password: PASSWORD })
  return codeIn(page.body) !== ''
}

test('the button behind the link in a mail to the current address changes the address, once', async () => {
  const next = newAddress()
  // Sent with spaces around it and in capitals, yet the account must end up with exactly `next`.
  expect((await requestChange(` ${next.toUpperCase()} `)).body).toEqual({ sent: true })
  expect(send.mock.lastCall?.[0].to).toBe(anna.email)
  // The mail contains nothing that somebody has typed.
  expect(send.mock.lastCall?.[0].text).not.toContain('@')
  // Mail programs open links by themselves, so this must not change the address.
  const page = await app.inject(link())
  expect([page.statusCode, page.body.includes(next)]).toEqual([200, true])
  expect(await email()).toBe(anna.email)

  expect(await press()).toBe(200)
  expect([await email(), await canSignIn(next), await canSignIn(anna.email)]).toEqual([next, true, false])
  // A used link is refused with 410, whether it is pressed or merely opened.
  expect([await press(), (await app.inject(link())).statusCode]).toEqual([410, 410])
})

test('a link stops working after an hour, or when a newer one is sent', async () => {
  await requestChange(newAddress())
  const first = link()
  await requestChange(newAddress())
  expect(await press(first)).toBe(410)
  // The second link is now exactly an hour old, which is already too old.
  time += HOUR
  expect(await press()).toBe(410)
  expect(await canSignIn(anna.email)).toBe(true)
})

test('refuses an invalid or taken address, even if it was taken in the meantime', async () => {
  const other = await signUp(app)
  // This exceeds the length in the request's schema, so it is refused before the handler runs, but
  // in the same form as the other errors of the field.
  expect((await requestChange('a'.repeat(200_000))).body).toEqual({
    new_email: ['This may hold at most 1000 characters.'],
  })
  expect((await requestChange('anna')).body).toEqual({ new_email: ['This is not an email address.'] })
  expect((await requestChange(other.email.toUpperCase())).body).toEqual({
    new_email: ['Another account has this address already.'],
  })
  expect(send).not.toHaveBeenCalled()

  const next = newAddress()
  // The address is free when the link is requested and taken when the button is pressed, so it has
  // to be checked both times.
  await requestChange(next)
  await signUp(app, next)
  expect(await press()).toBe(400)
  expect(await email()).toBe(anna.email)
})

test('reports a mail that could not be sent, and limits the number of mails', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue()
  // Fails the next mail only; those in the loop below are sent.
  send.mockRejectedValueOnce(new Error('connection refused'))
  expect(await requestChange(newAddress())).toEqual({
    status: 500,
    body: { detail: 'The mail could not be sent. Try again later.' },
  })
  expect(log.mock.calls).toEqual([['A mail could not be sent:', 'connection refused']])
  const statuses = []
  // Five mails are allowed, and the one that failed was the first. So four of these five requests
  // succeed and the last gets 429, while `send` has run five times, counting the failed call.
  for (let count = 0; count < 5; count++) {
    // Asking for the current address does not use up a try.
    expect((await requestChange(anna.email.toUpperCase())).body).toEqual({ sent: false })
    statuses.push((await requestChange(newAddress())).status)
  }
  expect(statuses).toEqual([200, 200, 200, 200, 429])
  expect(send).toHaveBeenCalledTimes(5)
})

describe('with a mail server', () => {
  let ben: Person
  beforeEach(async () => {
    ben = await signUp(appWithMail)
  })
  const pressHere = (url = link()) => press(url, appWithMail)
  const recipients = () => send.mock.calls.map(([{ to }]) => to)

  test('the address changes only with the button behind a second link, which is sent to the new address', async () => {
    const next = newAddress()
    await requestChange(next, ben)
    const first = link()
    // Pressing the first button twice sends one second mail only, and its link still works.
    expect([await pressHere(first), await pressHere(first)]).toEqual([200, 200])
    expect((await appWithMail.inject(first)).body).not.toContain('<form')
    // Both mails are out by now, one to each address, but the account still has the old one.
    expect([recipients(), await email(ben)]).toEqual([[ben.email, next], ben.email])
    expect(send.mock.lastCall?.[0].text).not.toContain('@')

    const second = link()
    expect((await appWithMail.inject(second)).body).toContain(next)
    expect([await pressHere(second), await email(ben)]).toEqual([200, next])
    // Completing the change uses up both links, including the first, which could be pressed
    // repeatedly until then.
    expect([await pressHere(first), await pressHere(second)]).toEqual([410, 410])
  })

  test('a second mail that could not be sent is sent when the button is pressed again', async () => {
    const log = vi.spyOn(console, 'error').mockReturnValue()
    await requestChange(newAddress(), ben)
    const first = link()
    send.mockRejectedValueOnce(new Error('connection refused'))
    const reply = await appWithMail.inject({ method: 'POST', url: first })
    expect([reply.statusCode, reply.body.includes('The mail could not be sent.')]).toEqual([500, true])
    // The mock records the rejected mail too, so its link can be read here. It must not work,
    // since that mail never arrived.
    expect(await pressHere(link())).toBe(410)
    // The first link has stayed valid. Pressing it sends another second mail, and `pressHere()`
    // then takes the link from that one.
    expect([await pressHere(first), await pressHere()]).toEqual([200, 200])
    log.mockRestore()
  })

  test('both links expire, end with newer ones and with the account, and cannot take an address that is in use', async () => {
    // Returns both links of one change; pressing the first is what sends the mail with the second.
    const begin = async (email = newAddress()) => {
      await requestChange(email, ben)
      const first = link()
      await pressHere(first)
      return [first, link()]
    }
    const pressAll = (urls: string[]) => Promise.all(urls.map(pressHere))
    const older = await begin()
    const next = newAddress()
    const latest = await begin(next)
    await signUp(appWithMail, next)
    // The older pair ended with the newer request, hence 410. The latest pair is still current,
    // but `next` now belongs to another account, hence 400 for both of its links.
    expect(await pressAll([...older, ...latest])).toEqual([410, 410, 400, 400])

    await ben.send('POST', '/api/auth/delete-account/', { password: PASSWORD })
    // The links that just gave 400 give 410 once their account is gone.
    expect(await pressAll(latest)).toEqual([410, 410])

    ben = await signUp(appWithMail)
    const late = await begin()
    time += HOUR
    expect(await pressAll(late)).toEqual([410, 410])
  })

  test('limits the mails to one address, even if several accounts request them', async () => {
    const next = newAddress()
    const statuses = []
    // Each round uses a new account, so the limit for one account is not reached and only the
    // count for `next` grows. Five second mails go out, and the sixth press gets 429.
    for (let count = 0; count < 6; count++) {
      await requestChange(next, await signUp(appWithMail))
      statuses.push(await pressHere())
    }
    expect(statuses).toEqual([200, 200, 200, 200, 200, 429])
  })
})
