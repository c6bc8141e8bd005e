import { Type } from 'typebox'
import type { Catalogue } from '../../catalogue/catalogue.ts'
import type { App } from '../../context.ts'
import { notFound, refusal } from '../../errors.ts'

const Wanted = Type.Object({ title: Type.String({ default: '' }), author: Type.String({ default: '' }) })
const Cover = Type.Object({ coverId: Type.Integer({ minimum: 1 }) })

/** What fails is the catalogue: with the status of a gateway the interface would take this server for being down. */
const unreachable = () => refusal(424, 'The catalogue does not answer.')

/** Looks books up in the public catalogue. */
export function lookupRoutes(app: App, catalogue: Catalogue) {
  app.addHook('preClose', async () => catalogue.close())

  app.get('/api/book-lookup/search/', { schema: { querystring: Wanted } }, async ({ query }) => {
    const title = query.title.trim()
    const author = query.author.trim()
    if (!title && !author) return []
    return catalogue.search(title, author).catch(() => {
      throw unreachable()
    })
  })

  app.get('/api/book-lookup/cover/:coverId/', { schema: { params: Cover } }, async ({ params }) => {
    const dataUrl = await catalogue.cover(params.coverId).catch(() => {
      throw notFound()
    })
    return { dataUrl }
  })
}
