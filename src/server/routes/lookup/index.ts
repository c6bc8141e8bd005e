import { Type } from 'typebox'
import type { Catalogue } from '../../catalogue/catalogue.ts'
import type { App } from '../../context.ts'
import { notFound } from '../../errors.ts'

const Wanted = Type.Object({ title: Type.String({ default: '' }), author: Type.String({ default: '' }) })
const Cover = Type.Object({ coverId: Type.Integer({ minimum: 1 }) })

/**
 * Looks books up in the public catalogue. A catalogue that fails has nothing: an error of its own would read as one of
 * this server, and the interface would take that for being down.
 */
export function lookupRoutes(app: App, catalogue: Catalogue) {
  app.addHook('preClose', async () => catalogue.close())

  app.get('/api/book-lookup/search/', { schema: { querystring: Wanted } }, async ({ query }) => {
    const title = query.title.trim()
    const author = query.author.trim()
    if (!title && !author) return []
    return catalogue.search(title, author).catch(() => [])
  })

  app.get('/api/book-lookup/cover/:coverId/', { schema: { params: Cover } }, async ({ params }) => {
    const dataUrl = await catalogue.cover(params.coverId).catch(() => {
      throw notFound()
    })
    return { dataUrl }
  })
}
