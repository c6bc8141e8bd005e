import type { ServerContext } from '../context.ts'
import { digest, newToken } from './tokens.ts'

export type EmailChanges = ReturnType<typeof createEmailChanges>

interface EmailChange {
  accountId: string
  email: string
  /** Whether a second link was sent, to the new address. */
  hasSecondLink: boolean
  /** Whether the token is from the second link, which proves that the new address receives mail. */
  isSecondLink: boolean
}

/**
 * Changes of email addresses that wait for a mailed link to be used. An account has at most one, and its links expire.
 */
export function createEmailChanges({ db, now, write }: ServerContext, lifetime: number) {
  const replace = db.prepare(
    'REPLACE INTO email_changes (account_id, hash, email, expires_at) VALUES (?, ?, ?, ?)',
  )
  const addSecond = db.prepare(
    'UPDATE email_changes SET second_hash = ?, expires_at = ? WHERE account_id = ?',
  )
  const dropSecond = db.prepare('UPDATE email_changes SET second_hash = NULL WHERE second_hash = ?')
  const find = db.prepare(`
    SELECT account_id AS accountId, email, second_hash AS second FROM email_changes
    WHERE ? IN (hash, second_hash) AND expires_at > ?`)
  const isTaken = db.prepare('SELECT 1 FROM accounts WHERE email = ?').pluck()
  const change = db.prepare('UPDATE accounts SET email = ? WHERE id = ?')
  const drop = db.prepare('DELETE FROM email_changes WHERE account_id = ?')
  const dropResets = db.prepare('DELETE FROM password_resets WHERE account_id = ?')

  return {
    /** Returns the token for the first link. Links of earlier changes stop working. */
    createLink(accountId: string, email: string): string {
      const token = newToken()
      write(() => replace.run(accountId, digest(token), email, now() + lifetime))
      return token
    },
    /** Returns the change that a link is for, or undefined if the link no longer works. */
    find(token: string): EmailChange | undefined {
      const hash = digest(token)
      const found = find.get(hash, now()) as
        { accountId: string; email: string; second: string | null } | undefined
      if (!found) return undefined
      const { second, ...change } = found
      return { ...change, hasSecondLink: second !== null, isSecondLink: second === hash }
    },
    isTaken: (email: string) => isTaken.get(email) !== undefined,
    /** Returns the token for the second link, which is sent to the new address. */
    createSecondLink(accountId: string): string {
      const token = newToken()
      write(() => addSecond.run(digest(token), now() + lifetime, accountId))
      return token
    },
    /** Revokes a second link that could not be sent. */
    revokeSecondLink: (token: string) => write(() => dropSecond.run(digest(token))),
    confirm: (accountId: string, email: string) =>
      write(() => {
        change.run(email, accountId)
        drop.run(accountId)
        // The links to reset the password were sent to the old address.
        dropResets.run(accountId)
      }),
  }
}
