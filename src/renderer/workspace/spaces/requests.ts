import type { QueryClient } from '@tanstack/react-query'
import { ApiError } from '@/lib/server/api'
import { clearBannerImage, copyBannerImage, sessionOwner } from '../banners'
import { workspace } from './api'
import type { TreeChange } from './changes'
import { spacesKey, type WorkspaceOperations } from './operations'

/**
 * Sends changes to the tree. When the server has confirmed them, the banner images on this machine are updated, too.
 */
export function createRequests(client: QueryClient) {
  /** Rows of other pages may have linked to what was deleted, and the server has removed those links. */
  const refetchRows = () =>
    void client.invalidateQueries(
      { predicate: ({ queryKey }) => queryKey[0] !== spacesKey[0] },
      { cancelRefetch: false },
    )

  async function remove(deletion: Promise<unknown>) {
    try {
      await deletion
    } catch (error) {
      // It is deleted already: by somebody else, or by an earlier request whose response was lost.
      if (!(error instanceof ApiError && error.status === 404)) throw error
    }
    refetchRows()
  }

  async function copyPage(...[sourceId, options, key]: Parameters<WorkspaceOperations['copyPage']>) {
    const copy = await workspace.copyPage(sourceId, options, key)
    if (!copy) return null
    if (options.setup) copyBannerImage(sessionOwner(sourceId), sessionOwner(copy.id))
    if (copy.banner?.type === 'image' && !copyBannerImage(sourceId, copy.id)) {
      // The image is not on this machine, so the copy gets the default banner of its type.
      await workspace.updatePage(copy.id, { banner: null })
    }
    return copy
  }

  return async (change: TreeChange, key: string): Promise<unknown> => {
    switch (change[0]) {
      case 'createSpace':
        return workspace.createSpace(change[1], key)
      case 'createPage': {
        const page = await workspace.createPage(change[1], change[2], key)
        if (!page) throw new ApiError(404, { detail: 'This space has been deleted.' })
        return page
      }
      case 'copyPage':
        return copyPage(change[1], change[2], key)
      case 'deleteSpace':
        return remove(workspace.deleteSpace(change[1]))
      case 'deletePage':
        await remove(workspace.deletePage(change[1]))
        clearBannerImage(change[1])
        clearBannerImage(sessionOwner(change[1]))
        return null
      case 'updateSpace':
        return workspace.updateSpace(change[1], change[2])
      case 'updatePage':
        return workspace.updatePage(change[1], change[2])
      case 'reorderSpaces':
        return workspace.reorderSpaces(change[1])
      case 'reorderPages':
        return workspace.reorderPages(change[1], change[2])
    }
  }
}
