import { NewerData } from '../DataFault.ts'
import type { Database } from './database.ts'

export interface Migration {
  /** Must not change after a release: databases store the names of the migrations that they have run. */
  name: string
  sql: string
}

/** Runs all migrations that the database has not run yet, in order, each in its own transaction. */
export function migrate(db: Database, migrations: readonly Migration[]) {
  db.exec('CREATE TABLE IF NOT EXISTS migrations (name TEXT PRIMARY KEY) STRICT')
  const applied = new Set(db.prepare('SELECT name FROM migrations').pluck().all() as string[])
  const known = new Set(migrations.map(({ name }) => name))
  if ([...applied].some((name) => !known.has(name))) throw new NewerData()
  const remember = db.prepare('INSERT INTO migrations (name) VALUES (?)')
  for (const { name, sql } of migrations) {
    if (applied.has(name)) continue
    db.transaction(() => {
      db.exec(sql)
      remember.run(name)
    }).immediate()
  }
}
