import type { ServerContext } from '../../context.ts'
import { digest, newToken } from '../tokens.ts'

export type Resets = ReturnType<typeof createResets>

/** The links by which somebody who has forgotten the password gets a new one: good for a while, and until one is used. */
export function createResets({ db, now, write }: ServerContext, lifetime: number) {
  const add = db.prepare('INSERT INTO password_resets (hash, account_id, expires_at) VALUES (?, ?, ?)')
  const dropOld = db.prepare('DELETE FROM password_resets WHERE expires_at <= ?')
  const find = db.prepare(`
    SELECT a.id, a.email FROM password_resets r JOIN accounts a ON a.id = r.account_id
    WHERE r.hash = ? AND r.expires_at > ?`)
  const change = db.prepare('UPDATE accounts SET password = ? WHERE id = ?')
  const endings = ['password_resets', 'email_changes', 'sign_in_codes', 'sessions'].map((table) =>
    db.prepare(`DELETE FROM ${table} WHERE account_id = ?`),
  )

  /** Whose password the link changes; undefined once it is of no use any more. */
  const accountOf = (token: string) =>
    find.get(digest(token), now()) as { id: string; email: string } | undefined

  return {
    accountOf,
    /** Gives the token of a new link. */
    ask(accountId: string): string {
      const token = newToken()
      write(() => {
        dropOld.run(now())
        add.run(digest(token), accountId, now() + lifetime)
      })
      return token
    },
    /** Takes the new password, as it is stored, and ends whatever the old one has opened. */
    confirm: (token: string, password: string) =>
      write(() => {
        const account = accountOf(token)
        if (!account) return undefined
        change.run(password, account.id)
        for (const end of endings) end.run(account.id)
        return account
      }),
  }
}
