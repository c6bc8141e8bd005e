import { Type } from 'typebox'
import { settingsFingerprint } from '../../../shared/fingerprint.ts'
import type { App, ServerContext } from '../../context.ts'
import { conflict, deletedSince, noSuch } from '../../errors.ts'
import { copyRows, hasRows } from '../../rows/copy.ts'
import { newId } from '../../store/ids.ts'
import { createOrder } from '../../store/order.ts'
import { AnyName, Id, IdempotencyKey, Name, Precondition } from '../schemas.ts'
import { createTree } from '../spaces/tree.ts'

const closed = { additionalProperties: false }

/** Stored as it was sent. Only the client knows which types of banners and icons there are. */
const Banner = Type.Union([Type.Object({ type: Type.String() }), Type.Null()])
const Icon = Type.Union([Type.Object({}), Type.Null()])

const NewPage = Type.Object(
  {
    spaceId: Type.String(),
    typeId: Type.String({ minLength: 1, maxLength: 100 }),
    name: Type.Optional(AnyName),
  },
  closed,
)
const PagePatch = Type.Object(
  {
    name: Type.Optional(Name),
    banner: Type.Optional(Banner),
    icon: Type.Optional(Icon),
    favorite: Type.Optional(Type.Boolean()),
    locked: Type.Optional(Type.Boolean()),
    spaceId: Type.Optional(Type.String()),
  },
  closed,
)
const Copy = Type.Object(
  {
    spaceId: Type.Optional(Type.String()),
    name: Type.Optional(Name),
    entries: Type.Boolean({ default: false }),
    setup: Type.Boolean({ default: true }),
  },
  closed,
)
const Settings = Type.Record(Type.String(), Type.Union([Type.Object({}), Type.Null()]))

const flag = (value: boolean | undefined) => (value === undefined ? null : Number(value))
const json = (value: unknown) => (value === undefined ? null : JSON.stringify(value))

export function pageRoutes(app: App, { db, write, writeOnce }: ServerContext) {
  const tree = createTree(db)
  const order = createOrder(db, 'pages', 'space_id')
  const ownSpace = db.prepare('SELECT 1 FROM spaces WHERE id = ? AND account_id = ?').pluck()
  const spaceOf = db.prepare('SELECT space_id FROM pages WHERE id = ? AND account_id = ?').pluck()
  const add = db.prepare(
    'INSERT INTO pages (id, account_id, space_id, type_id, name, position) VALUES (?, ?, ?, ?, ?, ?)',
  )
  const change = db.prepare(`
    UPDATE pages SET name = coalesce(?, name), banner = coalesce(?, banner), icon = coalesce(?, icon),
      favorite = coalesce(?, favorite), locked = coalesce(?, locked) WHERE id = ?`)
  const move = db.prepare('UPDATE pages SET space_id = ?, position = ? WHERE id = ?')
  const remove = db.prepare('DELETE FROM pages WHERE id = ? AND account_id = ?')
  const copy = db.prepare(`
    INSERT INTO pages (id, account_id, space_id, type_id, name, banner, icon, position)
    SELECT ?, account_id, ?, type_id, coalesce(?, name), banner, icon, ? FROM pages WHERE id = ?`)
  const copySettings = db.prepare(
    'INSERT INTO page_settings (page_id, feature, record) SELECT ?, feature, record FROM page_settings WHERE page_id = ?',
  )
  const putSettings = db.prepare(
    'INSERT OR REPLACE INTO page_settings (page_id, feature, record) VALUES (?, ?, ?)',
  )
  const dropSettings = db.prepare('DELETE FROM page_settings WHERE page_id = ? AND feature = ?')

  function requireSpace(accountId: string, spaceId: string) {
    if (ownSpace.get(spaceId, accountId) === undefined) throw noSuch('space')
  }

  function requireSpaceOf(accountId: string, pageId: string) {
    const spaceId = spaceOf.get(pageId, accountId) as string | undefined
    if (spaceId === undefined) throw noSuch('page')
    return spaceId
  }

  function createdPage(accountId: string, id: string) {
    const page = tree.page(accountId, id)
    if (!page) throw deletedSince()
    return page
  }

  app.post(
    '/api/pages/',
    { schema: { querystring: IdempotencyKey, body: NewPage } },
    async (request, reply) => {
      const { accountId, body } = request
      const { spaceId, typeId, name } = body
      const id = writeOnce(request, () => {
        requireSpace(accountId, spaceId)
        const id = newId()
        add.run(id, accountId, spaceId, typeId, name?.trim() ? name : 'Untitled', order.next(spaceId))
        return id
      })
      return reply.code(201).send(createdPage(accountId, id))
    },
  )

  app.patch(
    '/api/pages/:id/',
    { schema: { params: Id, body: PagePatch } },
    async ({ accountId, params: { id }, body }) => {
      write(() => {
        const spaceId = requireSpaceOf(accountId, id)
        if (body.spaceId !== undefined && body.spaceId !== spaceId) {
          requireSpace(accountId, body.spaceId)
          move.run(body.spaceId, order.next(body.spaceId), id)
        }
        change.run(
          body.name ?? null,
          json(body.banner),
          json(body.icon),
          flag(body.favorite),
          flag(body.locked),
          id,
        )
      })
      return tree.page(accountId, id)
    },
  )

  app.delete('/api/pages/:id/', { schema: { params: Id } }, async ({ accountId, params: { id } }, reply) => {
    if (write(() => remove.run(id, accountId)).changes === 0) throw noSuch('page')
    return reply.code(204).send()
  })

  app.post(
    '/api/pages/:id/copy/',
    { schema: { params: Id, querystring: IdempotencyKey, body: Copy } },
    async (request, reply) => {
      const { accountId, params, body } = request
      const { name, entries, setup } = body
      const id = writeOnce(request, () => {
        const ownSpaceId = requireSpaceOf(accountId, params.id)
        const spaceId = body.spaceId ?? ownSpaceId
        requireSpace(accountId, spaceId)
        const id = newId()
        copy.run(id, spaceId, name ?? null, order.next(spaceId), params.id)
        if (setup) copySettings.run(id, params.id)
        if (entries) copyRows(db, accountId, params.id, id)
        return id
      })
      const page = createdPage(accountId, id)
      const copied = { entries: entries && hasRows(page.typeId), settings: setup }
      return reply.code(201).send({ ...page, copied })
    },
  )

  app.patch(
    '/api/pages/:id/settings/',
    { schema: { params: Id, querystring: Precondition, body: Settings } },
    async ({ accountId, params: { id }, query: { over }, body }) => {
      write(() => {
        const page = tree.page(accountId, id)
        if (!page) throw noSuch('page')
        if (over !== undefined && over !== settingsFingerprint(page.settings, body)) throw conflict()
        for (const [feature, record] of Object.entries(body)) {
          if (record === null) dropSettings.run(id, feature)
          else putSettings.run(id, feature, JSON.stringify(record))
        }
      })
      return tree.page(accountId, id)
    },
  )
}
