import type { QueryClient } from '@tanstack/react-query'
import { pageType } from '../pageTypes'
import type { BannerSetting, IconRef, Page, Space } from '../types'
import type { TreeChange } from './changes'
import { spacesKey, type CopiedPage, type CopyOptions } from './operations'
import { findPage, uniquePageName, type Tree } from './tree'
import type { TreeMutations } from './mutations'

/**
 * Everything that changes the workspace. Changes show at once, but new spaces and pages only once the tree has been
 * read again. If the server refuses a change, the user is asked, and a function that creates something resolves to
 * null. With a `key` (an idempotency key) it rejects instead, and the caller may retry with the same key without
 * creating anything twice.
 */
export interface SpacesActions {
  addSpace: (name: string) => Promise<Space | null>
  renameSpace: (spaceId: string, name: string) => void
  toggleFavorite: (spaceId: string) => void
  deleteSpace: (spaceId: string) => void
  reorderSpaces: (ids: readonly string[]) => void
  addPage: (spaceId: string, typeId: string, name?: string, key?: string) => Promise<Page | null>
  copyPageInto: (
    spaceId: string,
    sourcePageId: string,
    name: string,
    options: CopyOptions & { key?: string },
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
  { mutate, mutateAsync }: TreeMutations,
  forgetVisits: (pageId: string) => void,
): SpacesActions {
  const tree = (): Tree => client.getQueryData<Tree>(spacesKey) ?? []
  const change = (...treeChange: TreeChange) => mutate({ change: treeChange })

  const create = <Created>(treeChange: TreeChange, key?: string): Promise<Created | null> => {
    if (key !== undefined) return mutateAsync({ change: treeChange, key }) as Promise<Created>
    return new Promise((resolve) =>
      mutate(
        { change: treeChange },
        { onSuccess: (created) => resolve(created as Created), onSettled: () => resolve(null) },
      ),
    )
  }

  /** A retry may come with another name, but the server returns the page that the first request created. */
  const withName = <Created extends Page>(page: Created | null, name: string) => {
    if (page && page.name !== name) change('updatePage', page.id, { name })
    return page
  }

  const actions: SpacesActions = {
    addSpace: (name) => create<Space>(['createSpace', { name }]),
    renameSpace: (spaceId, name) => change('updateSpace', spaceId, { name }),
    toggleFavorite: (spaceId) =>
      change('updateSpace', spaceId, { favorite: !tree().find((space) => space.id === spaceId)?.favorite }),
    deleteSpace: (spaceId) => change('deleteSpace', spaceId),
    reorderSpaces: (ids) => change('reorderSpaces', ids),

    async addPage(spaceId, typeId, typed, key) {
      const name = typed || uniquePageName(tree(), spaceId, pageType(typeId)?.label ?? '')
      return withName(await create<Page>(['createPage', spaceId, { typeId, name }], key), name)
    },
    async copyPageInto(spaceId, sourcePageId, typed, { entries = false, setup = true, key }) {
      const source = findPage(tree(), sourcePageId)?.page
      if (!source) return null
      const name = typed || source.name
      const options = { spaceId, name, entries, setup }
      return withName(await create<CopiedPage>(['copyPage', sourcePageId, options], key), name)
    },
    renamePage: (pageId, name) => change('updatePage', pageId, { name }),
    setPageBanner: (pageId, banner) => change('updatePage', pageId, { banner }),
    setPageIcon: (pageId, icon) => change('updatePage', pageId, { icon: icon ?? null }),
    togglePageFavorite: (pageId) =>
      change('updatePage', pageId, { favorite: !findPage(tree(), pageId)?.page.favorite }),
    togglePageLock: (pageId) =>
      change('updatePage', pageId, { locked: !findPage(tree(), pageId)?.page.locked }),
    duplicatePage: async (pageId) => {
      const place = findPage(tree(), pageId)
      if (!place) return null
      const name = uniquePageName(tree(), place.space.id, `${place.page.name} (copy)`)
      return actions.copyPageInto(place.space.id, pageId, name, { entries: true, setup: true })
    },
    movePage: (pageId, spaceId) => {
      const place = findPage(tree(), pageId)
      if (place && place.space.id !== spaceId) change('updatePage', pageId, { spaceId })
    },
    reorderPages: (spaceId, ids) => change('reorderPages', spaceId, ids),
    deletePage: (pageId) => {
      forgetVisits(pageId)
      change('deletePage', pageId)
    },
  }
  return actions
}
