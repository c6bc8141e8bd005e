import { NewerData } from '../DataFault.ts'
import type { Database } from './database.ts'

export interface Migration {
  /** Never changes once released: it is how a database remembers what it has seen. */
  name: string
  sql: string
}

/** Runs what this database has not seen yet, in order, each step whole or not at all. */
export function migrate(db: Database, migrations: readonly Migration[]) {
  db.exec('CREATE TABLE IF NOT EXISTS migrations (name TEXT PRIMARY KEY) STRICT')
  const seen = new Set(db.prepare('SELECT name FROM migrations').pluck().all() as string[])
  const known = new Set(migrations.map(({ name }) => name))
  if ([...seen].some((name) => !known.has(name))) throw new NewerData()
  const remember = db.prepare('INSERT INTO migrations (name) VALUES (?)')
  for (const { name, sql } of migrations) {
    if (seen.has(name)) continue
    db.transaction(() => {
      db.exec(sql)
      remember.run(name)
    }).immediate()
  }
}
