/*
 * Tests opening, migrating and erasing with real SQLite files, each test in its own temporary
 * folder. Most tests prepare a file in some state, open it with `openDatabase`, and then check the
 * error, the raw bytes or the rows.
 */
import {
  chmodSync,
  mkdirSync,
  mkdtempSync,
  rmSync,
  readFileSync,
  statSync,
  truncateSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import Sqlite from 'better-sqlite3'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { DataFault } from '../DataFault.ts'
import { openDatabase } from './database.ts'
import { createEraser, markForErasure } from './erase.ts'
import { migrations } from './migrations.ts'

let folder: string
let file: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'nuvra-database-'))
  file = join(folder, 'nuvra.sqlite')
})
// A test may leave the folder read-only, and then its files could not be removed.
afterEach(() => {
  chmodSync(folder, 0o700)
  rmSync(folder, { recursive: true })
})

const newer = [{ name: 'of tomorrow', sql: 'CREATE TABLE t (a)' }]

/**
 * Closing first moves the log into the file, so no log can excuse the missing bytes. With 100
 * bytes less, the size is no longer a multiple of the page size.
 */
function truncate() {
  openDatabase(file, newer).close()
  truncateSync(file, statSync(file).size - 100)
}

function expectRefusal(words: RegExp) {
  const open = () => openDatabase(file, [])
  expect(open).toThrow(DataFault)
  expect(open).toThrow(file)
  expect(open).toThrow(words)
}

test.each<[name: string, words: RegExp, spoil: () => void]>([
  ['damaged', /is damaged/, () => writeFileSync(file, 'no database')],
  ['cut off at its end', /is damaged/, truncate],
  ['a folder instead', /there is a folder/, () => mkdirSync(file)],
  ['from a newer version', /Update Nuvra/, () => openDatabase(file, newer).close()],
])('says what to do about a file that is %s', (_, words, spoil) => {
  spoil()
  expectRefusal(words)
})

test('erases deleted data from older files, as soon as that is possible', () => {
  const db = new Sqlite(file)
  db.function('f', { deterministic: true }, (value: unknown) => value)
  db.exec(
    `CREATE TABLE t (a); INSERT INTO t VALUES ('a secret'), ('no secret'); DELETE FROM t WHERE a = 'a secret'`,
  )
  // Connections from `openDatabase` do not have `f`, so `VACUUM` fails on this index. The error is
  // swallowed and `user_version` stays 0, which makes a later start try again.
  db.exec('CREATE INDEX prevents_rewriting ON t (f(a))')
  db.close()
  const content = () => readFileSync(file, 'latin1')
  openDatabase(file, []).close()
  expect(content()).toContain('a secret')

  const reopened = openDatabase(file, [])
  reopened.exec('DROP INDEX prevents_rewriting')
  reopened.close()
  openDatabase(file, []).close()
  expect(content()).not.toContain('a secret')
  expect(content()).toContain('no secret')
})

test('rewrites the file soon after a deletion, and then at most once an hour', () => {
  vi.useFakeTimers()
  const db = openDatabase(file, [])
  const eraseSoon = createEraser(db)
  const exec = vi.spyOn(db, 'exec')
  const rewritesAfter = (minutes: number) => {
    vi.advanceTimersByTime(minutes * 60_000)
    return exec.mock.calls.length
  }
  function remove() {
    markForErasure(db)
    eraseSoon()
  }
  for (let count = 0; count < 3; count++) remove()
  expect([rewritesAfter(0), rewritesAfter(1)]).toEqual([0, 1])
  for (let count = 0; count < 3; count++) remove()
  // The pause began one second after the first removals. It still lasts at minute 51, ends before
  // minute 61 with one rewrite for all three requests, and the next 600 minutes bring none.
  expect([rewritesAfter(50), rewritesAfter(10), rewritesAfter(600)]).toEqual([1, 2, 2])
  remove()
  expect(rewritesAfter(1)).toBe(3)
  db.close()
  vi.useRealTimers()
})

test('finds older notes by their event, and removes their links to deleted events', () => {
  const older = openDatabase(
    file,
    migrations.filter(({ name }) => name !== 'notes by their event'),
  )
  // The rows below name an account and a page that do not exist.
  older.pragma('foreign_keys = OFF')
  const add = older.prepare(
    `INSERT INTO page_rows (id, type, account_id, page_id, position, created_at, body, calendar_page, deleted_at)
     VALUES (?, ?, 'a', 'p', 0, '', ?, ?, ?)`,
  )
  const event = (id: string, deletedAt: number | null) => add.run(id, 'calendar', '{}', null, deletedAt)
  const note = (id: string, eventId: string) =>
    add.run(id, 'notes', `{"calendar_page_id":"c","calendar_event_id":"${eventId}"}`, 'c', null)
  event('existing', null)
  event('deleted', 1)
  note('n1', 'existing')
  note('n2', 'deleted')
  older.close()

  // Migrations are matched by name, so the one left out above runs now.
  const db = openDatabase(file, migrations)
  const notes = db.prepare(
    `SELECT event, body ->> 'calendar_event_id' AS link FROM page_rows WHERE type = 'notes' ORDER BY id`,
  )
  // The second note loses the link in its body but keeps the event in its column, through which
  // undo can find it.
  expect(notes.all()).toEqual([
    { event: 'existing', link: 'existing' },
    { event: 'deleted', link: null },
  ])
  db.close()
})

// Root can access files without permissions.
test.skipIf(process.getuid?.() === 0)('says what to do if permissions are missing', () => {
  // An empty file is a valid new database, so only its mode causes the refusal.
  writeFileSync(file, '', { mode: 0o400 })
  expectRefusal(/may not read and write/)
  chmodSync(file, 0o600)
  // Now the file itself is writable, but SQLite cannot create its log next to it.
  chmodSync(folder, 0o500)
  expectRefusal(/may not read and write/)
})
