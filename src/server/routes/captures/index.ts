/*
 * Lists, creates, changes and deletes the captures of an account, and tells whether all of them
 * are examples. The statements are prepared once, when the routes are registered, and each is
 * bound to the account, so a capture of somebody else is treated like one that does not exist.
 * Creating and changing both go through `save`, which writes a whole row, and their replies are
 * read back through `get`, which adds the current name of the page.
 */
import { Type } from 'typebox'
import { fingerprint } from '../../../shared/fingerprint.ts'
import type { App, ServerContext } from '../../context.ts'
import { conflict, deletedSince, fieldRefusal, rowNotFound, notFound } from '../../errors.ts'
import { longText, text, textOrNull } from '../../rows/fields.ts'
import { newId } from '../../store/ids.ts'
import { Id, IdempotencyKey, RowPrecondition } from '../schemas.ts'

const closed = { additionalProperties: false }
const fields = {
  title: Type.Unsafe<string>(text().schema),
  body: Type.Unsafe<string>(longText().schema),
  pinned: Type.Boolean(),
  triaged_to: Type.Unsafe<string | null>(textOrNull().schema),
  is_sample: Type.Boolean(),
}
/**
 * Has no `created_at`, which can be given only when a capture is created.
 */
const CapturePatch = Type.Partial(Type.Object(fields), closed)
const NewCapture = Type.Partial(
  Type.Object({ ...fields, created_at: Type.String({ maxLength: 40 }) }),
  closed,
)

interface CaptureRow {
  id: string
  title: string
  body: string
  pinned: number
  triaged_to: string | null
  triaged_to_name: string | null
  is_sample: number
  created_at: string
}

/**
 * The database holds the two flags as 0 or 1, while clients get booleans; `save` converts them
 * back.
 */
const toResponse = (row: CaptureRow) => ({ ...row, pinned: row.pinned === 1, is_sample: row.is_sample === 1 })

/**
 * The left join keeps captures without a page, whose `triaged_to_name` is then null. The text ends
 * within its WHERE clause, so that a further condition or an order can be appended.
 */
const CAPTURE = `
  SELECT c.id, c.title, c.body, c.pinned, c.triaged_to, p.name AS triaged_to_name, c.is_sample, c.created_at
  FROM captures c LEFT JOIN pages p ON p.id = c.triaged_to WHERE c.account_id = ?`

export function captureRoutes(app: App, { db, now, write, writeOnce, waitForTurn }: ServerContext) {
  const list = db.prepare(`${CAPTURE} ORDER BY c.created_at DESC`)
  // Counts bytes rather than characters. Without any rows, `sum` gives null, which the route turns
  // into 0.
  const listSize = db.prepare('SELECT sum(octet_length(body)) FROM captures WHERE account_id = ?').pluck()
  const find = db.prepare(`${CAPTURE} AND c.id = ?`)
  const samples = db.prepare(
    'SELECT count(*) AS total, sum(is_sample) AS samples FROM captures WHERE account_id = ?',
  )
  const ownPage = db.prepare('SELECT 1 FROM pages WHERE id = ? AND account_id = ?').pluck()
  const remove = db.prepare('DELETE FROM captures WHERE id = ? AND account_id = ?')
  // Replaces a row with the same id as a whole, so `save` needs a complete capture even if one
  // field has changed.
  const put = db.prepare(`
    INSERT OR REPLACE INTO captures (id, account_id, title, body, pinned, triaged_to, is_sample, created_at)
    VALUES (?, ?, ?, ?, ?, ?, ?, ?)`)

  const get = (accountId: string, id: string) => {
    const row = find.get(accountId, id) as CaptureRow | undefined
    return row && toResponse(row)
  }
  // The page's name is not a column of `captures`, so it is not part of what is saved.
  type Capture = Omit<ReturnType<typeof toResponse>, 'triaged_to_name'>

  function save(accountId: string, capture: Capture) {
    const { id, title, body, pinned, triaged_to, is_sample, created_at } = capture
    // A page of another account is refused as if it did not exist, and null means that the capture
    // is not filed.
    if (triaged_to !== null && ownPage.get(triaged_to, accountId) === undefined) {
      throw fieldRefusal('triaged_to', 'This page does not exist.')
    }
    put.run(id, accountId, title, body, Number(pinned), triaged_to, Number(is_sample), created_at)
  }

  app.get('/api/captures/', async (request, reply) => {
    const { accountId } = request
    await waitForTurn(request, reply, () => (listSize.get(accountId) as number | null) ?? 0)
    return (list.all(accountId) as CaptureRow[]).map(toResponse)
  })

  app.get('/api/captures/sample-state/', async ({ accountId }) => {
    // `samples` is null for an account without captures, and `total > 0` makes the answer false
    // then. With two examples among three captures, 2 is not 3, so it is false as well.
    const { total, samples: examples } = samples.get(accountId) as { total: number; samples: number | null }
    return { all_sample: total > 0 && examples === total }
  })

  app.post(
    '/api/captures/',
    { schema: { querystring: IdempotencyKey, body: NewCapture } },
    async (request, reply) => {
      const { accountId, body } = request
      if (body.created_at !== undefined && Number.isNaN(Date.parse(body.created_at))) {
        throw fieldRefusal('created_at', 'This must be a moment.')
      }
      const blank = {
        title: '',
        body: '',
        pinned: false,
        triaged_to: null,
        is_sample: false,
        created_at: new Date(now()).toISOString(),
      }
      // Only the id comes out of `writeOnce`. The row is read afterwards, and may be gone by then.
      const id = writeOnce(request, () => {
        const id = newId()
        // The order matters: sent fields replace the blanks, and the new id comes last.
        save(accountId, { ...blank, ...body, id })
        return id
      })
      const capture = get(accountId, id)
      if (!capture) throw deletedSince()
      return reply.code(201).send(capture)
    },
  )

  app.patch(
    '/api/captures/:id/',
    { schema: { params: Id, querystring: RowPrecondition, body: CapturePatch } },
    async ({ accountId, params: { id }, query: { over, words }, body }) => {
      // Reading, comparing and saving happen without an `await` in between, so no other request in
      // this process can change the row after the comparison.
      write(() => {
        const capture = get(accountId, id)
        if (!capture) throw rowNotFound()
        // `over` is the fingerprint of the values the client started from; without it, the change
        // is made unconditionally. `words` is a list separated by commas, so that `title,body`
        // becomes `['title', 'body']`.
        if (over !== undefined && over !== fingerprint(capture, body, words?.split(','))) throw conflict()
        // Fields that were not sent keep the values just read.
        save(accountId, { ...capture, ...body })
      })
      return get(accountId, id)
    },
  )

  app.delete('/api/captures/:id/', { schema: { params: Id } }, async ({ accountId, params }, reply) => {
    // No row changes if the id is unknown or belongs to another account, and both get the same
    // answer.
    if (write(() => remove.run(params.id, accountId)).changes === 0) throw notFound()
    return reply.code(204).send()
  })
}
