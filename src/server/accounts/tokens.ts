import { hash, randomBytes } from 'node:crypto'
import type { ServerContext } from '../context.ts'

export interface Lifetimes {
  access: number
  /** Counted from the last renewal, so that active users stay signed in. */
  refresh: number
  code: number
  /** For links in mails. */
  link: number
}

const MINUTE = 60_000
export const LIFETIMES: Lifetimes = {
  access: 60 * MINUTE,
  refresh: 365 * 24 * 60 * MINUTE,
  code: 5 * MINUTE,
  link: 60 * MINUTE,
}

export const newToken = () => randomBytes(32).toString('base64url')
export const digest = (secret: string) => hash('sha256', secret, 'base64url')

interface CachedToken {
  accountId: string
  sessionId: number
  expiresAt: number
}

export type Tokens = ReturnType<typeof createTokens>

/** Sessions and their tokens. Only the hashes of tokens are stored. */
export function createTokens({ db, now, write }: ServerContext, lifetimes: Lifetimes) {
  const addSession = db.prepare(
    'INSERT INTO sessions (account_id, refresh_hash, expires_at) VALUES (?, ?, ?) RETURNING id',
  )
  const addAccess = db.prepare('INSERT INTO access_tokens (hash, session_id, expires_at) VALUES (?, ?, ?)')
  const dropOldAccess = db.prepare('DELETE FROM access_tokens WHERE session_id = ? AND expires_at <= ?')
  const dropOldSessions = db.prepare('DELETE FROM sessions WHERE account_id = ? AND expires_at <= ?')
  const findSession = db.prepare(
    'SELECT id AS sessionId, account_id AS accountId FROM sessions WHERE refresh_hash = ? AND expires_at > ?',
  )
  const extend = db.prepare('UPDATE sessions SET expires_at = ? WHERE id = ?')
  const endSession = db.prepare('DELETE FROM sessions WHERE refresh_hash = ? RETURNING id')
  const findAccess = db.prepare(`
    SELECT s.account_id AS accountId, s.id AS sessionId, t.expires_at AS expiresAt
    FROM access_tokens t JOIN sessions s ON s.id = t.session_id WHERE t.hash = ?`)

  /** A cache of access tokens by their hash, so that most requests need no database query for them. */
  const cache = new Map<string, CachedToken>()

  function addToCache(key: string, token: CachedToken) {
    if (cache.size >= 10_000) cache.clear()
    cache.set(key, token)
  }

  return {
    /** Starts a session. Runs inside the caller's transaction. */
    issue(accountId: string) {
      const refresh = newToken()
      dropOldSessions.run(accountId, now())
      const { id } = addSession.get(accountId, digest(refresh), now() + lifetimes.refresh) as { id: number }
      const access = newToken()
      addAccess.run(digest(access), id, now() + lifetimes.access)
      return { access, refresh }
    },

    /**
     * Returns a new access token, or null if the session has ended. The refresh token stays the same, so that a lost
     * response signs nobody out.
     */
    renew(refresh: string): string | null {
      const session = findSession.get(digest(refresh), now()) as Omit<CachedToken, 'expiresAt'> | undefined
      if (!session) return null
      const access = newToken()
      const key = digest(access)
      const expiresAt = now() + lifetimes.access
      try {
        write(() => {
          extend.run(now() + lifetimes.refresh, session.sessionId)
          dropOldAccess.run(session.sessionId, now())
          addAccess.run(key, session.sessionId, expiresAt)
        })
      } catch {
        // Writing fails on a full disk, for example. The token is then only in the cache, so that the user can still
        // read.
      }
      addToCache(key, { ...session, expiresAt })
      return access
    },

    revoke(refresh: string) {
      const session = endSession.get(digest(refresh)) as { id: number } | undefined
      for (const [key, { sessionId }] of cache) if (sessionId === session?.id) cache.delete(key)
    },

    /** Removes an account's tokens from the cache, after its sessions were deleted. */
    forget(accountId: string) {
      for (const [key, token] of cache) if (token.accountId === accountId) cache.delete(key)
    },

    accountOf(access: string): string | undefined {
      const key = digest(access)
      let token = cache.get(key)
      if (!token) {
        token = findAccess.get(key) as CachedToken | undefined
        if (!token) return undefined
        addToCache(key, token)
      }
      if (token.expiresAt > now()) return token.accountId
      cache.delete(key)
      return undefined
    },
  }
}
