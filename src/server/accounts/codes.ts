import { randomInt } from 'node:crypto'
import type { ServerContext } from '../context.ts'
import { digest } from './tokens.ts'

/** Without I, O, 0 and 1, which are easily confused when somebody types the code. */
const LETTERS = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789'
const newCode = () => Array.from({ length: 8 }, () => LETTERS[randomInt(LETTERS.length)]).join('')

export type Codes = ReturnType<typeof createCodes>

/**
 * The short codes that carry a sign-in from the browser to the application. A code works once, for a few minutes, and
 * only with the verifier that belongs to its challenge (PKCE).
 */
export function createCodes({ db, now, write }: ServerContext, lifetime: number) {
  const add = db.prepare(
    'INSERT INTO sign_in_codes (hash, account_id, challenge, expires_at) VALUES (?, ?, ?, ?)',
  )
  const dropOld = db.prepare('DELETE FROM sign_in_codes WHERE expires_at <= ?')
  const take = db
    .prepare(
      'DELETE FROM sign_in_codes WHERE hash = ? AND challenge = ? AND expires_at > ? RETURNING account_id',
    )
    .pluck()

  return {
    issue(accountId: string, challenge: string) {
      const code = newCode()
      write(() => {
        dropOld.run(now())
        add.run(digest(code), accountId, challenge, now() + lifetime)
      })
      return code
    },
    /**
     * Returns the account of the code, or undefined if the code is not valid. The challenge is the hash of the verifier
     * (method S256).
     */
    redeem: (code: string, verifier: string) =>
      take.get(digest(code), digest(verifier), now()) as string | undefined,
  }
}
