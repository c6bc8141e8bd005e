import type { IncomingMessage, ServerResponse } from 'node:http'
import type { TypeBoxTypeProvider } from '@fastify/type-provider-typebox'
import type { FastifyBaseLogger, FastifyInstance, FastifyRequest, RawServerDefault } from 'fastify'
import { localDay } from '../shared/days.ts'
import { noSuch } from './errors.ts'
import { createIdempotencyKeys } from './store/idempotencyKeys.ts'
import type { Database } from './store/database.ts'
import { keepOnDisk } from './store/keepOnDisk.ts'

/*
 * How the parts of the server meet:
 * - A group of routes is a function `(app, context)` that adds its routes with their whole paths ("/api/tasks/").
 *   Everything under "/api/" but signing in runs after authentication: `request.accountId` is the account's id.
 * - A handler answers with a value, or throws `refusal`, `fieldRefusal` or `notFound` of `errors.ts`.
 * - Each request that writes does so in one `context.write`; what would count twice when it is sent twice, in one
 *   `context.writeOnce`.
 * - Ids are random texts (`store/ids.ts`). Tables that belong to a page carry
 *   `page_id TEXT NOT NULL REFERENCES pages ON DELETE CASCADE`, those of an account
 *   `account_id TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE`.
 * - Rows of page types: `routes/rows/index.ts` has `rowRoutes(app, context)`, `rows/migrations.ts` has `rowMigrations`,
 *   `rows/copy.ts` has `copyRows(db, accountId, fromPageId, toPageId)` and `rows/seed.ts` has
 *   `seedRows(db, accountId, pages, today)`. The last two run inside the caller's transaction.
 */

export type App = FastifyInstance<
  RawServerDefault,
  IncomingMessage,
  ServerResponse,
  FastifyBaseLogger,
  TypeBoxTypeProvider
>

export interface ServerContext {
  db: Database
  /** Epoch milliseconds. The only clock of the server, so that tests can turn it. */
  now: () => number
  /** The day here as "yyyy-MM-dd". */
  today: () => string
  /** Runs `work` as one transaction, whole or not at all, and gives its result. */
  write: <T>(work: () => T) => T
  /**
   * Runs `work` as `write` does and gives the id of the row that it wrote. A request that repeats the key of an earlier
   * one writes nothing and gets that one's row, which may be deleted by now.
   */
  writeOnce: (request: KeyedRequest, work: () => string) => string
  /** Refuses with 404 unless the page is one of the account's own. */
  requirePage: (accountId: string, pageId: string) => void
}

type KeyedRequest = Pick<FastifyRequest, 'accountId' | 'routeOptions'> & { query: { key?: string } }

declare module 'fastify' {
  interface FastifyRequest {
    /** The signed-in account; empty on requests that need no sign-in. */
    accountId: string
  }
}

export function createContext(db: Database, now: () => number): ServerContext {
  const transaction = db.transaction((work: () => unknown) => work())
  const keep = keepOnDisk(db)
  const answers = createIdempotencyKeys(db)
  const ownPage = db.prepare('SELECT 1 FROM pages WHERE id = ? AND account_id = ?').pluck()

  function write<T>(work: () => T) {
    const result = transaction.immediate(work) as T
    keep()
    return result
  }

  return {
    db,
    now,
    today: () => localDay(new Date(now())),
    write,
    writeOnce({ accountId, routeOptions, query }, work) {
      if (query.key === undefined) return write(work)
      const key = `${routeOptions.url} ${query.key}`
      return write(() => {
        const known = answers.rowOf(accountId, key)
        if (known !== undefined) return known
        const rowId = work()
        answers.remember(accountId, key, rowId, now())
        return rowId
      })
    },
    requirePage(accountId, pageId) {
      if (ownPage.get(pageId, accountId) === undefined) throw noSuch('page')
    },
  }
}
