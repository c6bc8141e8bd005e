/*
 * Tests session renewal, sign-out and the name fields over HTTP, against one server whose clock is
 * the variable `time`. The tests share the server and that clock, so the months that pass in the
 * first test have passed for the later ones too. Each test signs up its own accounts and needs
 * nothing else from the tests before it.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { App } from '../../context.ts'
import { signUp, testServer } from '../../testing.ts'

const DAY = 24 * 60 * 60_000
let time = Date.parse('2026-03-10T08:00:00Z')
let app: App
beforeAll(async () => {
  app = await testServer({ clock: () => time })
})
afterAll(() => app.close())

const post = (url: string, refresh: string) => app.inject({ method: 'POST', url, payload: { refresh } })
const me = async (access: string) =>
  (await app.inject({ url: '/api/auth/me/', headers: { authorization: `Bearer ${access}` } })).statusCode

test('a session lasts as long as it is used, and keeps its refresh token', async () => {
  const { refresh } = await signUp(app)
  // Twenty steps of 30 days make 600 days, while the 366 unused days below are enough to end the
  // session. So it can survive this loop only if each renewal extends it.
  for (let month = 0; month < 20; month++) {
    time += 30 * DAY
    const reply = await post('/api/token/refresh/', refresh)
    // No new refresh token comes back, so the client goes on with the one it has.
    expect(Object.keys(reply.json<object>())).toEqual(['access'])
    expect(await me(reply.json<{ access: string }>().access)).toBe(200)
  }
  time += 366 * DAY
  expect((await post('/api/token/refresh/', refresh)).statusCode).toBe(401)
})

test('signing out ends this session at once, and no other', async () => {
  const { access, refresh } = await signUp(app)
  const other = await signUp(app)
  // A second access token of the same session, since signing out must end renewed tokens as well
  // as the first one.
  const renewed = (await post('/api/token/refresh/', refresh)).json<{ access: string }>().access
  expect([await me(access), await me(renewed)]).toEqual([200, 200])

  expect((await post('/api/auth/logout/', refresh)).statusCode).toBe(204)
  expect([await me(access), await me(renewed), await me(other.access)]).toEqual([401, 401, 200])
  expect((await post('/api/token/refresh/', refresh)).statusCode).toBe(401)
  // Another window may sign out as well.
  expect((await post('/api/auth/logout/', refresh)).statusCode).toBe(204)
})

test('first and last name can be changed separately', async () => {
  const { email, send } = await signUp(app)
  await send('PATCH', '/api/auth/me/', { first_name: 'Anna' })
  const { body } = await send('PATCH', '/api/auth/me/', { last_name: 'Berg' })
  expect(body).toEqual({
    id: expect.any(String) as string,
    email,
    first_name: 'Anna',
    last_name: 'Berg',
    has_password: true,
  })
  // An empty string clears the name, whereas a field that is left out keeps its value.
  expect((await send('PATCH', '/api/auth/me/', { first_name: '' })).body).toMatchObject({ first_name: '' })
})
