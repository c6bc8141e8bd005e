import type { IncomingMessage, ServerResponse } from 'node:http'
import type { TypeBoxTypeProvider } from '@fastify/type-provider-typebox'
import type { FastifyBaseLogger, FastifyInstance, FastifyRequest, RawServerDefault } from 'fastify'
import { localDay } from '../shared/days.ts'
import { noSuch } from './errors.ts'
import { createRowStore, type RowStore } from './rows/store.ts'
import { createIdempotencyKeys } from './store/idempotencyKeys.ts'
import type { Database } from './store/database.ts'
import { createDiskSync } from './store/createDiskSync.ts'
import { createTurns, type WaitForTurn } from './turns.ts'

/*
 * How the parts of the server work together:
 * - Each group of routes is a function that adds its routes to `app`, with their full paths ("/api/tasks/"). All routes
 *   under "/api/" require authentication, except those for the session and the status. Their handlers find
 *   the id of the account in `request.accountId`.
 * - A handler returns its result, or throws `refusal`, `fieldRefusal` or `notFound` from `errors.ts`.
 * - Changes that belong together are made in one `context.write`, which is a transaction. If a repeated request must
 *   not count twice, use `context.writeOnce`.
 * - Ids are random texts (`store/ids.ts`). Tables with the data of a page have a column
 *   `page_id TEXT NOT NULL REFERENCES pages ON DELETE CASCADE`, those with the data of an account have
 *   `account_id TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE`.
 * - One table holds the rows of all page types. `rows/store.ts` reads and writes it, and `rows/types/` describes each
 *   type. `copyRows` and `seedRows` run inside the caller's transaction.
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
  rows: RowStore
  /** Returns epoch milliseconds. Used instead of `Date.now`, so that tests can set the time. */
  now: () => number
  /** Returns the current day in the server's time zone, as "yyyy-MM-dd". */
  today: () => string
  /** Runs `work` in a transaction and returns its result. */
  write: <T>(work: () => T) => T
  /**
   * Like `write`, for `work` that returns the id of the row that it wrote. If the request repeats the idempotency key
   * of an earlier one, `work` does not run, and the id of the earlier row is returned. That row may have been deleted
   * since.
   */
  writeOnce: (request: IdempotentRequest, work: () => string) => string
  /** Throws a 404 unless the page belongs to the account. */
  requirePage: (accountId: string, pageId: string) => void
  /** Call it before a response is built whose size depends on what the account has stored. */
  waitForTurn: WaitForTurn
}

type IdempotentRequest = Pick<FastifyRequest, 'accountId' | 'routeOptions'> & { query: { key?: string } }

declare module 'fastify' {
  interface FastifyRequest {
    /** The id of the signed-in account, or an empty text on routes that need no sign-in. */
    accountId: string
  }
}

export function createContext(db: Database, now: () => number): ServerContext {
  const rows = createRowStore(db)
  const transaction = db.transaction((work: () => unknown) => {
    const result = work()
    rows.writeLinked()
    return result
  })
  const syncSoon = createDiskSync(db)
  const idempotencyKeys = createIdempotencyKeys(db)
  const ownPage = db.prepare('SELECT 1 FROM pages WHERE id = ? AND account_id = ?').pluck()

  function write<T>(work: () => T) {
    try {
      return transaction.immediate(work) as T
    } finally {
      rows.forgetLinked()
      syncSoon()
    }
  }

  return {
    db,
    rows,
    now,
    today: () => localDay(new Date(now())),
    write,
    writeOnce({ accountId, routeOptions, query }, work) {
      if (query.key === undefined) return write(work)
      const key = `${routeOptions.url} ${query.key}`
      return write(() => {
        const known = idempotencyKeys.rowOf(accountId, key)
        if (known !== undefined) return known
        const rowId = work()
        idempotencyKeys.remember(accountId, key, rowId, now())
        return rowId
      })
    },
    requirePage(accountId, pageId) {
      if (ownPage.get(pageId, accountId) === undefined) throw noSuch('page')
    },
    waitForTurn: createTurns(),
  }
}
