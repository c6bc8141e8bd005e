import { chmodSync, mkdirSync, mkdtempSync, rmSync, readFileSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import Sqlite from 'better-sqlite3'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { DataFault } from '../DataFault.ts'
import { openDatabase } from './database.ts'

let folder: string
let file: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'nuvra-database-'))
  file = join(folder, 'nuvra.sqlite')
})
afterEach(() => {
  chmodSync(folder, 0o700)
  rmSync(folder, { recursive: true })
})

const newer = [{ name: 'of tomorrow', sql: 'CREATE TABLE t (a)' }]

function refuses(words: RegExp) {
  const open = () => openDatabase(file, [])
  expect(open).toThrow(DataFault)
  expect(open).toThrow(file)
  expect(open).toThrow(words)
}

test.each<[name: string, words: RegExp, spoil: () => void]>([
  ['damaged', /is damaged/, () => writeFileSync(file, 'no database')],
  ['a folder', /there is a folder/, () => mkdirSync(file)],
  ['of a newer version', /Update Nuvra/, () => openDatabase(file, newer).close()],
])('says what can be done with a file that is %s', (_, words, spoil) => {
  spoil()
  refuses(words)
})

test('takes what was deleted out of older files, as soon as that is possible', () => {
  const db = new Sqlite(file)
  db.function('f', { deterministic: true }, (value: unknown) => value)
  db.exec(
    `CREATE TABLE t (a); INSERT INTO t VALUES ('a secret'), ('no secret'); DELETE FROM t WHERE a = 'a secret'`,
  )
  db.exec('CREATE INDEX cannot_be_written_anew ON t (f(a))')
  db.close()
  const words = () => readFileSync(file, 'latin1')
  openDatabase(file, []).close()
  expect(words()).toContain('a secret')

  const later = openDatabase(file, [])
  later.exec('DROP INDEX cannot_be_written_anew')
  later.close()
  openDatabase(file, []).close()
  expect(words()).not.toContain('a secret')
  expect(words()).toContain('no secret')
})

// Root may do everything.
test.skipIf(process.getuid?.() === 0)('says what can be done where rights are missing', () => {
  writeFileSync(file, '', { mode: 0o400 })
  refuses(/may not read and write/)
  chmodSync(file, 0o600)
  chmodSync(folder, 0o500)
  refuses(/may not read and write/)
})
