import { settingsFingerprint } from '../../../shared/fingerprint.ts'
import { asRecord } from '@/lib/asRecord'
import { api } from '@/lib/server/api'
import { withIdempotencyKey } from '../records/wire/rest'
import type { Page, Space } from '../types'
import { readSpaces } from './readSpaces'
import type { CopiedPage, WorkspaceOperations } from './operations'

const spacePath = (spaceId: string) => `/api/spaces/${spaceId}/`
const pagePath = (pageId: string) => `/api/pages/${pageId}/`

/** The operations on the workspace tree, as requests to the server. */
export const workspace: WorkspaceOperations = {
  async listSpaces() {
    const response = await api.get('/api/spaces/')
    return readSpaces(asRecord(response)['results'] ?? response)
  },
  createSpace: ({ name }, key) =>
    api.post<Space>(withIdempotencyKey('/api/spaces/', key), { name: name || 'New space' }),
  updateSpace: (spaceId, patch) => api.patch(spacePath(spaceId), patch),
  async deleteSpace(spaceId) {
    await api.delete(spacePath(spaceId))
    return spaceId
  },
  async reorderSpaces(ids) {
    await api.post('/api/spaces/reorder/', { ids })
  },
  createPage: (spaceId, { typeId, name }, key) =>
    api.post<Page>(withIdempotencyKey('/api/pages/', key), { spaceId, typeId, name }),
  updatePage: (pageId, patch) => api.patch(pagePath(pageId), patch),
  async deletePage(pageId) {
    await api.delete(pagePath(pageId))
    return pageId
  },
  async reorderPages(spaceId, ids) {
    await api.post(`${spacePath(spaceId)}reorder-pages/`, { ids })
  },
  copyPage: (sourcePageId, { spaceId, name, entries = false, setup = true }, key) =>
    api.post<CopiedPage | null>(withIdempotencyKey(`${pagePath(sourcePageId)}copy/`, key), {
      spaceId,
      name,
      entries,
      setup,
    }),
  patchPageSettings(pageId, patch, base) {
    const query = base ? `?over=${settingsFingerprint(base, patch)}` : ''
    return api.patch(`${pagePath(pageId)}settings/${query}`, patch)
  },
}
