import type { QueryClient } from '@tanstack/react-query'
import { clearBannerImage, copyBannerImage, sessionOwner } from '../banners'
import { pageType } from '../pageTypes'
import type { BannerSetting, IconRef, Page, Space } from '../types'
import type { TreeEdits } from './edits'
import { spacesKey } from './operations'
import type { CopiedPage, CopyOptions, PagePatch, SpacePatch, WorkspaceOperations } from './operations'
import { findPage, movePage, patchPage, patchSpace, reorder, withoutPage } from './tree'
import type { Tree } from './tree'

/**
 * Everything that changes the workspace. Changes show at once and vanish again when they are refused, without a
 * message; what creates something rejects instead, and shows once the tree has been read again.
 */
export interface SpacesActions {
  addSpace: (name?: string) => Promise<Space>
  renameSpace: (spaceId: string, name: string) => void
  toggleFavorite: (spaceId: string) => void
  deleteSpace: (spaceId: string) => void
  reorderSpaces: (ids: readonly string[]) => void
  addPage: (spaceId: string, typeId: string, name?: string) => Promise<Page>
  copyPageInto: (
    spaceId: string,
    sourcePageId: string,
    name: string,
    options?: CopyOptions,
  ) => Promise<CopiedPage | null>
  renamePage: (pageId: string, name: string) => void
  setPageBanner: (pageId: string, banner: BannerSetting) => void
  setPageIcon: (pageId: string, icon: IconRef | null | undefined) => void
  togglePageFavorite: (pageId: string) => void
  togglePageLock: (pageId: string) => void
  duplicatePage: (pageId: string) => Promise<CopiedPage | null>
  movePage: (pageId: string, targetSpaceId: string) => void
  reorderPages: (spaceId: string, ids: readonly string[]) => void
  deletePage: (pageId: string) => void
}

export function createSpacesActions(
  client: QueryClient,
  provider: WorkspaceOperations,
  edits: TreeEdits,
  forgetVisits: (pageId: string) => void,
): SpacesActions {
  const tree = (): Tree => client.getQueryData<Tree>(spacesKey) ?? []
  const pageOf = (pageId: string) => findPage(tree(), pageId)?.page

  const editSpace = (spaceId: string, patch: SpacePatch) =>
    edits.edit(
      spaceId,
      (now) => patchSpace(now, spaceId, patch),
      () => provider.updateSpace(spaceId, patch),
    )
  const editPage = (pageId: string, patch: Omit<PagePatch, 'spaceId'>) =>
    edits.edit(
      pageId,
      (now) => patchPage(now, pageId, patch),
      () => provider.updatePage(pageId, patch),
    )

  /** Rows of other pages may have named what was deleted, and the server has cut those links. */
  const readRows = () =>
    void client.invalidateQueries(
      { predicate: ({ queryKey }) => queryKey[0] !== spacesKey[0] },
      { cancelRefetch: false },
    )

  const copyPageInto: SpacesActions['copyPageInto'] = async (
    spaceId,
    sourcePageId,
    name,
    { entries = false, setup = true } = {},
  ) => {
    const source = pageOf(sourcePageId)
    if (!source) return null
    const options = { spaceId, name: name || source.name, entries, setup }
    const copy = await edits.create(() => provider.copyPage(sourcePageId, options))
    if (copy && setup) copyBannerImage(sessionOwner(sourcePageId), sessionOwner(copy.id))
    if (copy && source.banner?.type === 'image' && !copyBannerImage(sourcePageId, copy.id)) {
      // Better the type's own gradient than an image that is not there.
      await edits.create(() => provider.updatePage(copy.id, { banner: null }))
    }
    return copy
  }

  return {
    addSpace: (name = '') => edits.create(() => provider.createSpace({ name })),
    renameSpace: (spaceId, name) => editSpace(spaceId, { name }),
    toggleFavorite: (spaceId) =>
      editSpace(spaceId, { favorite: !tree().find((space) => space.id === spaceId)?.favorite }),
    deleteSpace: (spaceId) => {
      // A page that is still on its way out of the space, or cannot leave it, would be deleted with it.
      const earlier = edits.earlier()
      edits.edit(
        spaceId,
        (now) => now.filter((space) => space.id !== spaceId),
        async () => {
          await earlier
          await provider.deleteSpace(spaceId)
          readRows()
        },
      )
    },
    reorderSpaces: (ids) =>
      edits.edit(
        'order',
        (now) => reorder(now, ids),
        () => provider.reorderSpaces(ids),
      ),

    addPage: (spaceId, typeId, name) =>
      edits.create(async () => {
        const fields = { typeId, name: name || (pageType(typeId)?.label ?? 'Untitled') }
        const page = await provider.createPage(spaceId, fields)
        if (!page) throw new Error('The space for the new page is gone.')
        return page
      }),
    copyPageInto,
    renamePage: (pageId, name) => editPage(pageId, { name }),
    setPageBanner: (pageId, banner) => editPage(pageId, { banner }),
    setPageIcon: (pageId, icon) => editPage(pageId, { icon: icon ?? null }),
    togglePageFavorite: (pageId) => editPage(pageId, { favorite: !pageOf(pageId)?.favorite }),
    togglePageLock: (pageId) => editPage(pageId, { locked: !pageOf(pageId)?.locked }),
    duplicatePage: async (pageId) => {
      const place = findPage(tree(), pageId)
      if (!place) return null
      return copyPageInto(place.space.id, pageId, `${place.page.name} (copy)`, { entries: true, setup: true })
    },
    movePage: (pageId, targetSpaceId) => {
      const place = findPage(tree(), pageId)
      if (!place || place.space.id === targetSpaceId) return
      edits.edit(
        pageId,
        (now) => movePage(now, pageId, targetSpaceId),
        () => provider.updatePage(pageId, { spaceId: targetSpaceId }),
      )
    },
    reorderPages: (spaceId, ids) =>
      edits.edit(
        `order:${spaceId}`,
        (now) => {
          const space = now.find((candidate) => candidate.id === spaceId)
          return space ? patchSpace(now, spaceId, { pages: reorder(space.pages, ids) }) : now
        },
        () => provider.reorderPages(spaceId, ids),
      ),
    deletePage: (pageId) => {
      forgetVisits(pageId)
      edits.edit(
        pageId,
        (now) => withoutPage(now, pageId),
        async () => {
          await provider.deletePage(pageId)
          // The image exists on this machine only, so it waits for the server's yes.
          clearBannerImage(pageId)
          clearBannerImage(sessionOwner(pageId))
          readRows()
        },
      )
    },
  }
}
