/*
 * Registers the HTTP routes that list, create, patch, reorder and delete an account's spaces, and
 * the one that reorders the pages within a space. The account id comes from the request and goes
 * into the statements and helpers, so the id of another account's space matches no row. Changes
 * run inside `write` or `writeOnce`. A response that contains a space is read back through the
 * tree after the change, which gives it the same form as an entry of the list.
 */
import { Type } from 'typebox'
import type { App, ServerContext } from '../../context.ts'
import { deletedSince, noSuch, refusal } from '../../errors.ts'
import { newId } from '../../store/ids.ts'
import { createOrder } from '../../store/order.ts'
import { AnyName, Id, Ids, IdempotencyKey, Name } from '../schemas.ts'
import { createTree } from './tree.ts'

const NewSpace = Type.Object({ name: Type.Optional(AnyName) }, { additionalProperties: false })
/**
 * A new space may have a blank name, since the handler replaces it. A patch has no such fallback,
 * so its name needs a visible character.
 */
const SpacePatch = Type.Object(
  { name: Type.Optional(Name), favorite: Type.Optional(Type.Boolean()) },
  { additionalProperties: false },
)

export function spaceRoutes(app: App, { db, write, writeOnce, waitForTurn }: ServerContext) {
  const tree = createTree(db)
  const spaces = createOrder(db, 'spaces', 'account_id')
  const pages = createOrder(db, 'pages', 'space_id')
  const add = db.prepare('INSERT INTO spaces (id, account_id, name, position) VALUES (?, ?, ?, ?)')
  // A null parameter keeps the stored value, so `{ favorite: true }` alone leaves the name as it
  // is.
  const change = db.prepare(
    'UPDATE spaces SET name = coalesce(?, name), favorite = coalesce(?, favorite) WHERE id = ? AND account_id = ?',
  )
  const remove = db.prepare('DELETE FROM spaces WHERE id = ? AND account_id = ?')
  const count = db.prepare('SELECT count(*) FROM spaces WHERE account_id = ?').pluck()
  const owned = db.prepare('SELECT 1 FROM spaces WHERE id = ? AND account_id = ?').pluck()

  app.get('/api/spaces/', async (request, reply) => {
    await waitForTurn(request, reply, () => tree.size(request.accountId))
    return tree.list(request.accountId)
  })

  app.post(
    '/api/spaces/',
    { schema: { querystring: IdempotencyKey, body: NewSpace } },
    async (request, reply) => {
      const { accountId, body } = request
      // For a repeated key this is the id of the space from the first request, which may have been
      // deleted in the meantime. That is why the space is looked up below.
      const id = writeOnce(request, () => {
        const id = newId()
        // The trim only decides whether the name is blank: '  Garden ' is stored with its spaces,
        // while '  ' becomes 'New space'.
        add.run(id, accountId, body.name?.trim() ? body.name : 'New space', spaces.next(accountId))
        return id
      })
      const space = tree.space(accountId, id)
      if (!space) throw deletedSince()
      return reply.code(201).send(space)
    },
  )

  app.post('/api/spaces/reorder/', { schema: { body: Ids } }, async ({ accountId, body }, reply) => {
    write(() => spaces.arrange(accountId, body.ids))
    return reply.code(204).send()
  })

  app.patch(
    '/api/spaces/:id/',
    { schema: { params: Id, body: SpacePatch } },
    async ({ accountId, params: { id }, body: { name, favorite } }) => {
      // False has to become 0 and not null, or `coalesce` would keep the old value and a favorite
      // could not be cleared.
      const { changes } = write(() =>
        change.run(name ?? null, favorite === undefined ? null : Number(favorite), id, accountId),
      )
      // SQLite counts matched rows even if their values stay the same, so zero means that the
      // account has no such space.
      if (changes === 0) throw noSuch('space')
      return tree.space(accountId, id)
    },
  )

  app.delete('/api/spaces/:id/', { schema: { params: Id } }, async ({ accountId, params: { id } }, reply) => {
    // The count comes after the deletion, so an unknown id is reported as such even if one space
    // is left. The refusal has to be thrown inside `write`, which then takes the deletion back.
    write(() => {
      if (remove.run(id, accountId).changes === 0) throw noSuch('space')
      // Every page needs a space, so one has to remain.
      if (count.get(accountId) === 0) throw refusal(400, 'The last space cannot be deleted.')
    })
    return reply.code(204).send()
  })

  app.post(
    '/api/spaces/:id/reorder-pages/',
    { schema: { params: Id, body: Ids } },
    async ({ accountId, params: { id }, body }, reply) => {
      write(() => {
        // `arrange` gets only the space id, so the owner has to be checked first.
        if (owned.get(id, accountId) === undefined) throw noSuch('space')
        pages.arrange(id, body.ids)
      })
      return reply.code(204).send()
    },
  )
}
