/*
 * Tests the deletion of accounts on a server whose database is a real file, so that the tests can
 * read and change it through connections of their own and search its raw bytes. The clock stands
 * still, which fixes the day stored with the answers and keeps all counted tries within the same
 * minute.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import Sqlite from 'better-sqlite3'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { App } from '../../context.ts'
import { codeIn, newAttempt, PASSWORD, signUp, submitForm, testServer, type Person } from '../../testing.ts'

const folder = mkdtempSync(join(tmpdir(), 'nuvra-deletion-'))
const file = join(folder, 'nuvra.sqlite')
const forget = vi.fn()
let app: App
beforeAll(async () => {
  const clock = () => Date.parse('2026-03-10T12:00:00Z')
  app = await testServer({
    file,
    clock,
    mailer: { send: () => Promise.resolve(), forget },
    limits: { signIn: { tries: 3, within: 60_000 } },
  })
})
// The server closes first, so that it no longer uses the files when their folder is removed.
afterAll(async () => {
  await app.close()
  rmSync(folder, { recursive: true })
})

const remove = ({ send }: Person, body: object) => send('POST', '/api/auth/delete-account/', body)
const signIn = (email: string) => submitForm(app, newAttempt().address, { email, password: PASSWORD })

/** Returns all rows of all tables as text, with the table `farewells` at the end. */
function everything() {
  // A separate connection sees only what the server has committed.
  const db = new Sqlite(file, { readonly: true })
  // The comparison yields 0 for other tables and 1 for `farewells`, which therefore comes last.
  // The first test relies on this when it replaces the end of the text.
  const tables = db
    .prepare(`SELECT name FROM sqlite_schema WHERE type = 'table' ORDER BY name = 'farewells'`)
    .pluck()
    .all() as string[]
  const rows = tables.map((table) => JSON.stringify(db.prepare(`SELECT * FROM "${table}"`).all()))
  db.close()
  return rows.join('\n')
}

test('deletes all data of an account at once, ends its sessions, and changes nothing of other accounts', async () => {
  const ben = await signUp(app)
  // Taken after Ben's sign-up and before Anna's: once she is deleted, the database must be back in
  // exactly this state, apart from the farewell.
  const before = everything()
  const anna = await signUp(app)
  const { body: me } = await anna.send<{ id: string }>('GET', '/api/auth/me/')
  // These requests give Anna data beyond her account itself: a capture, a requested address and a
  // request from the page for forgotten passwords. The sign-in further down adds a code that is
  // never exchanged.
  await anna.send('POST', '/api/captures/?key=1', { body: 'only mine' })
  await anna.send('POST', '/api/auth/email-change/request/', { new_email: 'next@example.com' })
  await submitForm(app, '/forgotten.html', { email: anna.email, password: '' })
  // Leaves deleted data in the file, as SQLite does when it moves rows around.
  const db = new Sqlite(file)
  db.exec(`INSERT INTO farewells VALUES ('', '${'long deleted '.repeat(100)}'); DELETE FROM farewells`)
  db.close()
  const unusedCode = codeIn((await signIn(anna.email)).body)
  expect(unusedCode).not.toBe('')

  const feedback = { reasons: ['price', 'bugs'], detail: 'Bye', disliked: ['look'], replacement: 'Paper' }
  expect((await remove(anna, { password: PASSWORD, ...feedback })).status).toBe(204)

  expect((await anna.send('GET', '/api/auth/me/')).status).toBe(401)
  const renewal = { method: 'POST', url: '/api/token/refresh/', payload: { refresh: anna.refresh } } as const
  expect((await app.inject(renewal)).statusCode).toBe(401)
  expect(forget).toHaveBeenCalledWith(me.id)
  // The answers are JSON text inside a row, hence the inner `JSON.stringify`. `before` ends in
  // `[]`, the still empty table `farewells`, and the pattern swaps only this for the one expected
  // row, which holds a day and the answers but no account.
  const answers = JSON.stringify([{ day: '2026-03-10', answers: JSON.stringify(feedback) }])
  expect(everything()).toBe(before.replace(/\[\]$/, answers))
  const remaining = () => {
    // With `latin1`, each byte becomes one character, so binary files can be searched for plain
    // words. Reading the whole folder includes any files that SQLite keeps beside the database.
    const files = readdirSync(folder).map((name) => readFileSync(join(folder, name), 'latin1'))
    const words = [anna.email, 'only mine', 'next@example.com', 'long deleted']
    return words.filter((word) => files.some((file) => file.includes(word)))
  }
  // The bytes may disappear some time after the reply, so this tries again for up to five seconds.
  await vi.waitFor(() => expect(remaining()).toEqual([]), 5000)
  expect((await ben.send('GET', '/api/auth/me/')).status).toBe(200)
  // The email address can be used again.
  expect((await signUp(app, anna.email)).access).not.toBe('')
})

test('requires the password, and counts tries together with those at sign-in', async () => {
  const anna = await signUp(app)
  const wrong = { status: 400, body: { password: ['That is not your password.'] } }
  // Three tries are allowed. A request without a password, one with a wrong password and a failed
  // sign-in use them up, so that even the right password gets 429 afterwards and the account
  // stays.
  expect(await remove(anna, { confirm: 'delete my account' })).toEqual(wrong)
  expect(await remove(anna, { password: 'a guess' })).toEqual(wrong)
  expect((await submitForm(app, newAttempt().address, { email: anna.email, password: 'x' })).statusCode).toBe(
    400,
  )
  expect((await remove(anna, { password: PASSWORD })).status).toBe(429)
  expect((await anna.send('GET', '/api/auth/me/')).status).toBe(200)
})

test('requires the phrase, in upper or lower case, if the account has no password', async () => {
  const anna = await signUp(app)
  const db = new Sqlite(file)
  // Written straight to the database, after which the route asks this account for the phrase
  // instead of a password.
  db.prepare(`UPDATE accounts SET password = '' WHERE email = ?`).run(anna.email)
  db.close()
  expect((await remove(anna, { confirm: 'delete it' })).status).toBe(400)
  expect((await remove(anna, { confirm: ' Delete my ACCOUNT ' })).status).toBe(204)
})
