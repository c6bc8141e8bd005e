import { Type } from 'typebox'
import type { Catalogue } from '../../catalogue/catalogue.ts'
import type { App } from '../../context.ts'
import { notFound, refusal } from '../../errors.ts'

const SearchQuery = Type.Object({ title: Type.String({ default: '' }), author: Type.String({ default: '' }) })
const Cover = Type.Object({ coverId: Type.Integer({ minimum: 1 }) })

/**
 * The status says that the catalogue has failed: a gateway error, such as 502, would make the client believe that this
 * server is down.
 */
const unreachable = () => refusal(424, 'The catalogue does not answer.')

/** The routes that find books in the public catalogue. */
export function lookupRoutes(app: App, catalogue: Catalogue) {
  app.addHook('preClose', async () => catalogue.close())

  app.get('/api/book-lookup/search/', { schema: { querystring: SearchQuery } }, async ({ query }) => {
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
