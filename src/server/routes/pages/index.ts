import { Type } from 'typebox'
import type { App, ServerContext } from '../../context.ts'
import { notFound } from '../../errors.ts'
import { copyRows } from '../../rows/copy.ts'
import { newId } from '../../store/ids.ts'
import { createOrder } from '../../store/order.ts'
import { Id, Name } from '../schemas.ts'
import { createTree } from '../spaces/tree.ts'

const closed = { additionalProperties: false }

/** Drawn by the interface, which also knows what to do with a kind it has never seen: kept as it comes. */
const Banner = Type.Union([Type.Object({ type: Type.String() }), Type.Null()])
const Icon = Type.Union([Type.Object({}), Type.Null()])

const NewPage = Type.Object(
  {
    spaceId: Type.String(),
    typeId: Type.String({ minLength: 1, maxLength: 100 }),
    name: Type.Optional(Type.String({ maxLength: 1000 })),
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

export function pageRoutes(app: App, { db, write }: ServerContext) {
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
    if (ownSpace.get(spaceId, accountId) === undefined) throw notFound()
  }

  function requireSpaceOf(accountId: string, pageId: string) {
    const spaceId = spaceOf.get(pageId, accountId) as string | undefined
    if (spaceId === undefined) throw notFound()
    return spaceId
  }

  app.post('/api/pages/', { schema: { body: NewPage } }, async ({ accountId, body }, reply) => {
    const { spaceId, typeId, name } = body
    const id = newId()
    write(() => {
      requireSpace(accountId, spaceId)
      add.run(id, accountId, spaceId, typeId, name?.trim() ? name : 'Untitled', order.next(spaceId))
    })
    return reply.code(201).send(tree.page(accountId, id))
  })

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
    if (write(() => remove.run(id, accountId)).changes === 0) throw notFound()
    return reply.code(204).send()
  })

  app.post(
    '/api/pages/:id/copy/',
    { schema: { params: Id, body: Copy } },
    async ({ accountId, params, body: { spaceId: target, name, entries, setup } }, reply) => {
      const id = newId()
      const copied = write(() => {
        const spaceId = target ?? requireSpaceOf(accountId, params.id)
        requireSpaceOf(accountId, params.id)
        requireSpace(accountId, spaceId)
        copy.run(id, spaceId, name ?? null, order.next(spaceId), params.id)
        if (setup) copySettings.run(id, params.id)
        return { entries: entries && copyRows(db, accountId, params.id, id), settings: setup }
      })
      return reply.code(201).send({ ...tree.page(accountId, id), copied })
    },
  )

  app.patch(
    '/api/pages/:id/settings/',
    { schema: { params: Id, body: Settings } },
    async ({ accountId, params: { id }, body }) => {
      write(() => {
        requireSpaceOf(accountId, id)
        for (const [feature, record] of Object.entries(body)) {
          if (record === null) dropSettings.run(id, feature)
          else putSettings.run(id, feature, JSON.stringify(record))
        }
      })
      return tree.page(accountId, id)
    },
  )
}
