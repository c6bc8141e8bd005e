import type { ServerContext } from '../context.ts'
import { digest, newToken } from './tokens.ts'

export type EmailChanges = ReturnType<typeof createEmailChanges>

/** Changes of address that wait for the link in a mail: one for each account, good once and for a while. */
export function createEmailChanges({ db, now, write }: ServerContext, lifetime: number) {
  const replace = db.prepare(
    'REPLACE INTO email_changes (account_id, hash, email, expires_at) VALUES (?, ?, ?, ?)',
  )
  const find = db.prepare(
    'SELECT account_id AS accountId, email FROM email_changes WHERE hash = ? AND expires_at > ?',
  )
  const isTaken = db.prepare('SELECT 1 FROM accounts WHERE email = ?').pluck()
  const change = db.prepare('UPDATE accounts SET email = ? WHERE id = ?')
  const drop = db.prepare('DELETE FROM email_changes WHERE account_id = ?')
  const dropResets = db.prepare('DELETE FROM password_resets WHERE account_id = ?')

  const waiting = (token: string) =>
    find.get(digest(token), now()) as { accountId: string; email: string } | undefined

  return {
    /** Gives the token of the link, which takes the place of an earlier one. */
    ask(accountId: string, email: string): string {
      const token = newToken()
      write(() => replace.run(accountId, digest(token), email, now() + lifetime))
      return token
    },
    /** The new address; undefined once the link is of no use any more. */
    addressOf: (token: string): string | undefined => waiting(token)?.email,
    /** Makes the change, or tells why it cannot be made. */
    confirm: (token: string): 'changed' | 'taken' | 'expired' =>
      write(() => {
        const asked = waiting(token)
        if (!asked) return 'expired'
        if (isTaken.get(asked.email) !== undefined) return 'taken'
        change.run(asked.email, asked.accountId)
        drop.run(asked.accountId)
        // Their links have gone to the old address.
        dropResets.run(asked.accountId)
        return 'changed'
      }),
  }
}
