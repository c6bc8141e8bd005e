import type { ServerContext } from '../../context.ts'
import { digest, newToken } from '../tokens.ts'

export type Resets = ReturnType<typeof createResets>

/** The links that let users replace a forgotten password. They expire, and using one of them ends the others. */
export function createResets({ db, now, write }: ServerContext, lifetime: number) {
  const add = db.prepare('INSERT INTO password_resets (hash, account_id, expires_at) VALUES (?, ?, ?)')
  const dropOld = db.prepare('DELETE FROM password_resets WHERE expires_at <= ?')
  const find = db.prepare(`
    SELECT a.id, a.email FROM password_resets r JOIN accounts a ON a.id = r.account_id
    WHERE r.hash = ? AND r.expires_at > ?`)
  const change = db.prepare('UPDATE accounts SET password = ? WHERE id = ?')
  const deletions = ['password_resets', 'email_changes', 'sign_in_codes', 'sessions'].map((table) =>
    db.prepare(`DELETE FROM ${table} WHERE account_id = ?`),
  )

  /** Returns the account whose password the link can change, or undefined if the link no longer works. */
  const accountOf = (token: string) =>
    find.get(digest(token), now()) as { id: string; email: string } | undefined

  return {
    accountOf,
    /** Returns the token for a new link. */
    createLink(accountId: string): string {
      const token = newToken()
      write(() => {
        dropOld.run(now())
        add.run(digest(token), accountId, now() + lifetime)
      })
      return token
    },
    /** Stores the hash of the new password. Ends all sessions, sign-in codes and mailed links of the account. */
    confirm: (token: string, password: string) =>
      write(() => {
        const account = accountOf(token)
        if (!account) return undefined
        change.run(password, account.id)
        for (const deletion of deletions) deletion.run(account.id)
        return account
      }),
  }
}
