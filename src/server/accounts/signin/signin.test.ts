import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, beforeEach, describe, expect, test } from 'vitest'
import type { App } from '../../context.ts'
import { codeIn, newAttempt, PASSWORD, signUp, submitForm, testServer } from '../../testing.ts'

let time = Date.parse('2026-03-10T08:00:00Z')
let app: App
const email = 'anna@example.com'

beforeAll(async () => {
  app = await testServer({
    clock: () => time,
    limits: { signIn: { tries: 3, within: 10 * 60_000 }, exchange: { tries: 4, within: 60_000 } },
  })
  await signUp(app, email)
})
afterAll(() => app.close())
// An hour later, all tries are available again.
beforeEach(() => void (time += 60 * 60_000))

const attempt = newAttempt()
const submit = (fields: { email: string; password: string; new?: string }) =>
  submitForm(app, attempt.address, fields)

const exchange = (code: string, code_verifier = attempt.verifier) =>
  app.inject({ method: 'POST', url: '/api/auth/desktop/token/', payload: { code, code_verifier } })

describe('the form', () => {
  test.each([
    ['a missing address', '', PASSWORD, 'yes', 'Enter your email address.'],
    ['an invalid address', 'anna', PASSWORD, 'yes', 'This is not an email address.'],
    [
      'a taken address in another case',
      ' Anna@Example.com ',
      PASSWORD,
      'yes',
      'This address has an account already.',
    ],
    ['a missing password', 'new@example.com', '', 'yes', 'Choose a password.'],
    ['a short password', 'new@example.com', 'seven77', 'yes', 'Use at least 8 characters.'],
    ['a common password', 'new@example.com', 'Password123', 'yes', 'That password is easy to guess.'],
    [
      'a password that is the address',
      'new@example.com',
      'new@example.com',
      'yes',
      'the same as your email address',
    ],
    ['a wrong password', email, 'not the lantern', '', 'The email address or the password is wrong.'],
    [
      'an address without an account',
      'who@example.com',
      PASSWORD,
      '',
      'The email address or the password is wrong.',
    ],
  ])('says what is wrong with %s', async (_name, address, password, isNew, words) => {
    const reply = await submit({ email: address, password, new: isNew })
    expect(reply.statusCode).toBe(400)
    expect(reply.body).toContain(words)
    expect(codeIn(reply.body)).toBe('')
  })

  test('finds an account by its address and by the form in which browsers encode it', async () => {
    await signUp(app, 'anna@bücher.example')
    const reply = await submit({ email: 'anna@xn--bcher-kva.example', password: PASSWORD })
    expect(codeIn(reply.body)).not.toBe('')
  })

  test('shows what was typed as text, never as markup', async () => {
    const reply = await submit({ email: '"><script>x</script>', password: PASSWORD })
    expect(reply.body).toContain('value="&quot;&gt;&lt;script&gt;x&lt;/script&gt;"')
    expect(reply.headers['content-security-policy']).toContain("script-src 'self'")
  })

  test.each([attempt.address, '/forgotten.html', '/password.html?token=x', '/email.html?token=x'])(
    'is refused from other sites, which may only link to it: %s',
    async (url) => {
      const headers = { 'sec-fetch-site': 'cross-site' }
      expect((await submitForm(app, url, { email, password: PASSWORD }, headers)).statusCode).toBe(403)
      expect((await app.inject({ url, headers })).statusCode).not.toBe(403)
    },
  )

  test('is where the bare address of the server leads, with the query of the attempt', async () => {
    for (const query of ['', new URL(attempt.address, 'http://nuvra.test').search]) {
      const { statusCode, headers } = await app.inject(`/${query}`)
      expect([statusCode, headers.location]).toEqual([302, `auth.html${query}`])
    }
  })

  test.each([
    '/auth.html',
    attempt.address.replace('S256', 'plain'),
    attempt.address.replace(/challenge=.{9}/, 'challenge='),
  ])('does not open without a valid sign-in attempt: %s', async (address) => {
    expect((await app.inject(address)).body).not.toContain('<form')
    expect((await submitForm(app, address, { email, password: PASSWORD })).statusCode).toBe(400)
  })
})

describe('tries', () => {
  test('run out for one address, even if all are made at once, and are available again after a while', async () => {
    const wrong = await Promise.all(
      Array.from({ length: 6 }, (_, index) => submit({ email, password: `guess ${index}` })),
    )
    expect(wrong.map((reply) => reply.statusCode).sort()).toEqual([400, 400, 400, 429, 429, 429])
    const locked = await submit({ email, password: PASSWORD })
    expect([locked.statusCode, codeIn(locked.body)]).toEqual([429, ''])
    expect(locked.body).toContain('Too many tries. Wait 10 minutes, then try again.')
    expect((await submit({ email: 'someone@example.com', password: 'else' })).statusCode).toBe(400)
    time += 10 * 60_000
    expect(codeIn((await submit({ email, password: PASSWORD })).body)).not.toBe('')
  })

  test('are available again just as soon if the clock was ahead for a moment', async () => {
    time += 40 * 24 * 60 * 60_000
    for (let count = 0; count < 3; count++) await submit({ email, password: 'a guess' })
    time -= 40 * 24 * 60 * 60_000
    expect((await submit({ email, password: PASSWORD })).body).toContain('Wait 10 minutes')
    time += 10 * 60_000
    expect((await submit({ email, password: PASSWORD })).statusCode).toBe(200)
  })

  test('are reset by the right password', async () => {
    for (let round = 0; round < 3; round++) {
      await submit({ email, password: 'one slip' })
      await submit({ email, password: 'and another' })
      expect((await submit({ email, password: PASSWORD })).statusCode).toBe(200)
    }
  })

  test.each([
    ['for each machine on its own behind a proxy', 'http://nuvra.test', [400, 429, 400]],
    ['for all machines together without a proxy', undefined, [400, 429, 429]],
  ])('run out %s', async (_name, publicAddress, statuses) => {
    const app = await testServer({ publicAddress, limits: { machine: { tries: 1, within: 60_000 } } })
    const actual = []
    // Only the last entry comes from the proxy; clients can make up the others.
    for (const chain of ['10.0.0.1', '10.0.0.2, 10.0.0.1', '10.0.0.1, 10.0.0.2']) {
      const headers = { 'x-forwarded-for': chain }
      actual.push(
        (await submitForm(app, attempt.address, { email, password: 'a guess' }, headers)).statusCode,
      )
    }
    expect(actual).toEqual(statuses)
    await app.close()
  })

  test('that strangers use up do not lock the owner out on the latest machines, not even after a restart', async () => {
    const folder = mkdtempSync(join(tmpdir(), 'nuvra-tries-'))
    const options = { file: join(folder, 'nuvra.sqlite'), limits: { signIn: { tries: 3, within: 60_000 } } }
    let app = await testServer(options)
    const from = async (machine: string, password = PASSWORD) => {
      const headers = { 'x-forwarded-for': machine }
      return (await submitForm(app, attempt.address, { email, password }, headers)).statusCode
    }
    const useUpTries = async (machine = '10.6.6.6') => {
      for (let count = 0; count < 3; count++) await from(machine, 'a guess')
      return from(machine)
    }
    await signUp(app, email)
    expect(await from('10.0.0.1')).toBe(200)
    expect([await useUpTries(), await from('10.0.0.2'), await from('10.0.0.1')]).toEqual([429, 429, 200])
    // An owner's machine can use up its own tries.
    expect([await useUpTries('10.0.0.1'), await from('127.0.0.1')]).toEqual([429, 200])

    await app.close()
    app = await testServer(options)
    expect([await useUpTries(), await from('10.0.0.1')]).toEqual([429, 200])

    await app.close()
    app = await testServer(options)
    for (let count = 0; count < 20; count++) expect(await from(`10.1.1.${count}`)).toBe(200)
    expect([await useUpTries(), await from('10.0.0.1'), await from('10.1.1.0')]).toEqual([429, 429, 200])
    await app.close()
    rmSync(folder, { recursive: true })
  })

  test('run out for sign-in codes', async () => {
    const guesses = await Promise.all(Array.from({ length: 5 }, () => exchange('AAAAAAAA')))
    expect(guesses.map((reply) => reply.statusCode).sort()).toEqual([400, 400, 400, 400, 429])
  })
})

describe('the code', () => {
  const newCode = async () => {
    const { body } = await submit({ email, password: PASSWORD })
    const code = codeIn(body)
    // The link to the application and the field for copying have the same code.
    expect(body).toContain(`href="nuvra://sign-in?state=state-1&amp;code=${code}"`)
    return code
  }

  test('starts one session only', async () => {
    const code = await newCode()
    expect(code).toMatch(/^[A-Z0-9]{8}$/)
    const first = await exchange(code)
    expect(first.json()).toEqual({
      access: expect.any(String) as string,
      refresh: expect.any(String) as string,
      account: expect.any(String) as string,
    })
    const second = await exchange(code)
    expect([second.statusCode, second.json()]).toEqual([400, { detail: 'That code is not valid.' }])
  })

  test('works only with the verifier of its own attempt', async () => {
    const code = await newCode()
    expect((await exchange(code, newAttempt().verifier)).statusCode).toBe(400)
    expect((await exchange(code)).statusCode).toBe(200)
  })

  test('expires', async () => {
    const code = await newCode()
    time += 5 * 60_000
    expect((await exchange(code)).statusCode).toBe(400)
  })
})
