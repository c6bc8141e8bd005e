import { FIRST_PAGES } from '../../../samples/pages.ts'
import { seedRows } from '../rows/seed.ts'
import type { ServerContext } from '../context.ts'
import { createEraser, markForErasure } from '../store/erase.ts'
import { newId } from '../store/ids.ts'

interface Account {
  id: string
  email: string
  first_name: string
  last_name: string
  has_password: boolean
}

/** The feedback that users can give when they delete their account. */
interface DeletionFeedback {
  reasons: string[]
  detail: string
  disliked: string[]
  replacement: string
}

export type Accounts = ReturnType<typeof createAccounts>

export function createAccounts({ db, now, today, write }: ServerContext) {
  const find = db.prepare(
    `SELECT id, email, first_name, last_name, password <> '' AS has_password FROM accounts WHERE id = ?`,
  )
  const findByEmail = db.prepare('SELECT id, password FROM accounts WHERE email = ?')
  const add = db.prepare(
    'INSERT INTO accounts (id, email, password, created_at) VALUES (?, ?, ?, ?) ON CONFLICT (email) DO NOTHING',
  )
  const addSpace = db.prepare(
    `INSERT INTO spaces (id, account_id, name, is_default, position) VALUES (?, ?, 'Personal', 1, 0)`,
  )
  const addPage = db.prepare(
    'INSERT INTO pages (id, account_id, space_id, type_id, name, icon, position) VALUES (?, ?, ?, ?, ?, ?, ?)',
  )
  const rename = db.prepare(
    'UPDATE accounts SET first_name = coalesce(?, first_name), last_name = coalesce(?, last_name) WHERE id = ?',
  )

  const remove = db.prepare('DELETE FROM accounts WHERE id = ?')
  const addFeedback = db.prepare('INSERT INTO farewells (day, answers) VALUES (?, ?)')
  const eraseSoon = createEraser(db)

  return {
    /** Creates an account with a first space and example rows. Returns null if the email address already has one. */
    create: (email: string, password: string): string | null =>
      write(() => {
        const id = newId()
        if (add.run(id, email, password, now()).changes === 0) return null
        const spaceId = newId()
        addSpace.run(spaceId, id)
        const pages = FIRST_PAGES.map(({ typeId, name, color }, position) => {
          const page = { id: newId(), typeId }
          addPage.run(page.id, id, spaceId, typeId, name, JSON.stringify({ color }), position)
          return page
        })
        seedRows(db, id, pages, today())
        return id
      }),

    byEmail: (email: string) => findByEmail.get(email) as { id: string; password: string } | undefined,

    get(id: string): Account {
      const account = find.get(id) as Omit<Account, 'has_password'> & { has_password: number }
      return { ...account, has_password: account.has_password === 1 }
    },

    rename(id: string, names: { first_name?: string; last_name?: string }) {
      write(() => rename.run(names.first_name ?? null, names.last_name ?? null, id))
    },

    /** Deletes the account with all its data. The user's feedback, if any, is stored without a link to the account. */
    remove(id: string, feedback: DeletionFeedback) {
      write(() => {
        const existed = remove.run(id).changes > 0
        const hasFeedback = Object.values(feedback).some(({ length }: string | string[]) => length > 0)
        if (existed && hasFeedback) addFeedback.run(today(), JSON.stringify(feedback))
        markForErasure(db)
      })
      eraseSoon()
    },
  }
}
