import { rowMigrations } from '../rows/migrations.ts'
import type { Migration } from './migrate.ts'

/**
 * All migrations since the first release, in order. Add new ones at the end, and never change one that was released.
 */
export const migrations: readonly Migration[] = [
  {
    name: 'accounts',
    sql: `
      CREATE TABLE accounts (
        id TEXT PRIMARY KEY,
        email TEXT NOT NULL UNIQUE,
        password TEXT NOT NULL,
        first_name TEXT NOT NULL DEFAULT '',
        last_name TEXT NOT NULL DEFAULT '',
        created_at INTEGER NOT NULL
      ) STRICT;

      CREATE TABLE sessions (
        id INTEGER PRIMARY KEY,
        account_id TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE,
        refresh_hash TEXT NOT NULL UNIQUE,
        expires_at INTEGER NOT NULL
      ) STRICT;
      CREATE INDEX sessions_by_account ON sessions (account_id);

      CREATE TABLE access_tokens (
        hash TEXT PRIMARY KEY,
        session_id INTEGER NOT NULL REFERENCES sessions ON DELETE CASCADE,
        expires_at INTEGER NOT NULL
      ) STRICT, WITHOUT ROWID;
      CREATE INDEX access_tokens_by_session ON access_tokens (session_id);

      CREATE TABLE sign_in_codes (
        hash TEXT PRIMARY KEY,
        account_id TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE,
        challenge TEXT NOT NULL,
        expires_at INTEGER NOT NULL
      ) STRICT, WITHOUT ROWID;
    `,
  },
  {
    name: 'workspace',
    sql: `
      CREATE TABLE spaces (
        id TEXT PRIMARY KEY,
        account_id TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE,
        name TEXT NOT NULL,
        favorite INTEGER NOT NULL DEFAULT 0,
        is_default INTEGER NOT NULL DEFAULT 0,
        position INTEGER NOT NULL
      ) STRICT;
      CREATE INDEX spaces_in_order ON spaces (account_id, position);

      CREATE TABLE pages (
        id TEXT PRIMARY KEY,
        account_id TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE,
        space_id TEXT NOT NULL REFERENCES spaces ON DELETE CASCADE,
        type_id TEXT NOT NULL,
        name TEXT NOT NULL,
        favorite INTEGER NOT NULL DEFAULT 0,
        locked INTEGER NOT NULL DEFAULT 0,
        banner TEXT NOT NULL DEFAULT 'null',
        icon TEXT NOT NULL DEFAULT 'null',
        position INTEGER NOT NULL
      ) STRICT;
      CREATE INDEX pages_in_order ON pages (space_id, position);
      CREATE INDEX pages_by_account ON pages (account_id);

      CREATE TABLE page_settings (
        page_id TEXT NOT NULL REFERENCES pages ON DELETE CASCADE,
        feature TEXT NOT NULL,
        record TEXT NOT NULL,
        PRIMARY KEY (page_id, feature)
      ) STRICT, WITHOUT ROWID;

      CREATE TABLE captures (
        id TEXT PRIMARY KEY,
        account_id TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE,
        title TEXT NOT NULL,
        body TEXT NOT NULL,
        pinned INTEGER NOT NULL,
        triaged_to TEXT REFERENCES pages ON DELETE SET NULL,
        is_sample INTEGER NOT NULL,
        created_at TEXT NOT NULL
      ) STRICT;
      CREATE INDEX captures_in_order ON captures (account_id, created_at);
      CREATE INDEX captures_by_page ON captures (triaged_to);
    `,
  },
  ...rowMigrations,
  {
    name: 'answers',
    sql: `
      CREATE TABLE answers (
        account_id TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE,
        -- The route of the request, then its idempotency key.
        key TEXT NOT NULL,
        row_id TEXT NOT NULL,
        given_at INTEGER NOT NULL,
        PRIMARY KEY (account_id, key)
      ) STRICT, WITHOUT ROWID;
      CREATE INDEX answers_by_age ON answers (given_at);
    `,
  },
  {
    name: 'leaving and moving',
    sql: `
      CREATE TABLE email_changes (
        account_id TEXT PRIMARY KEY REFERENCES accounts ON DELETE CASCADE,
        hash TEXT NOT NULL UNIQUE,
        email TEXT NOT NULL,
        expires_at INTEGER NOT NULL
      ) STRICT, WITHOUT ROWID;

      -- Feedback from users who have deleted their account, without a link to the account.
      CREATE TABLE farewells (
        day TEXT NOT NULL,
        answers TEXT NOT NULL
      ) STRICT;
    `,
  },
  {
    name: 'forgotten passwords',
    sql: `
      CREATE TABLE password_resets (
        hash TEXT PRIMARY KEY,
        account_id TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE,
        expires_at INTEGER NOT NULL
      ) STRICT, WITHOUT ROWID;
      CREATE INDEX password_resets_by_account ON password_resets (account_id);
    `,
  },
  {
    name: 'machines',
    sql: `
      -- The machines on which an account's owner has signed in, as hashes. The latest has the highest number.
      CREATE TABLE machines (
        number INTEGER PRIMARY KEY,
        account_id TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE,
        machine TEXT NOT NULL,
        UNIQUE (account_id, machine)
      ) STRICT;
    `,
  },
  {
    name: 'links to new addresses',
    sql: `ALTER TABLE email_changes ADD COLUMN second_hash TEXT`,
  },
  {
    name: 'moved rows without their bodies',
    sql: `
      -- Without this index, SQLite reads the whole body of a row to get to the column after it.
      CREATE INDEX page_rows_moved ON page_rows (id, moved_to) WHERE moved_to IS NOT NULL;
    `,
  },
  {
    name: 'moved rows without an index',
    // Each of these rows is now read only once in a request.
    sql: 'DROP INDEX page_rows_moved',
  },
]
