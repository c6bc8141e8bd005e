import type { WorkspaceOperations } from './operations'
import { findPage, movePage, patchPage, patchSpace, reorder, withoutPage, type Tree } from './tree'

/** What changes the tree as it is, and what makes something new in it. */
type EditName = 'updateSpace' | 'deleteSpace' | 'reorderSpaces' | 'updatePage' | 'deletePage' | 'reorderPages'
type CreationName = 'createSpace' | 'createPage' | 'copyPage'

type Call<Name extends EditName | CreationName> = {
  [Each in Name]: readonly [name: Each, ...args: Parameters<WorkspaceOperations[Each]>]
}[Name]

/** A change to the tree: an operation and what it is given, which can be kept and sent at any time. */
export type TreeChange = Call<EditName | CreationName>

/** The tree as each operation leaves it. */
const edited: {
  [Name in EditName]: (tree: Tree, ...args: Parameters<WorkspaceOperations[Name]>) => Tree
} = {
  updateSpace: patchSpace,
  deleteSpace: (tree, spaceId) => tree.filter(({ id }) => id !== spaceId),
  reorderSpaces: reorder,
  updatePage(tree, pageId, { spaceId, ...patch }) {
    const patched = patchPage(tree, pageId, patch)
    return spaceId === undefined ? patched : movePage(patched, pageId, spaceId)
  },
  deletePage: withoutPage,
  reorderPages: (tree, spaceId, ids) =>
    tree.map((space) => (space.id === spaceId ? { ...space, pages: reorder(space.pages, ids) } : space)),
}

export const isEdit = (change: TreeChange): change is Call<EditName> => change[0] in edited

export const withEdit = (tree: Tree, [name, ...args]: Call<EditName>): Tree =>
  (edited[name] as (tree: Tree, ...args: readonly unknown[]) => Tree)(tree, ...args)

/** A space or a page with its place, and without what it holds. */
function thingOf(tree: Tree, id: string): object | undefined {
  const space = tree.find((candidate) => candidate.id === id)
  if (space) return { ...space, pages: space.pages.map((page) => page.id) }
  const place = findPage(tree, id)
  return place && { ...place.page, settings: null, spaceId: place.space.id }
}

/** The ids of the pages that go with a change, and of their space. */
export function deletedBy(tree: Tree, [name, id]: TreeChange): string[] {
  if (name === 'deletePage') return [id]
  const pages = tree.find((space) => space.id === id)?.pages ?? []
  return name === 'deleteSpace' ? [id, ...pages.map((page) => page.id)] : []
}

/** What a change replaces: made again later, it must not take back what somebody else has written there since. */
export function replaced(tree: Tree, change: TreeChange): unknown {
  switch (change[0]) {
    case 'deleteSpace':
    case 'deletePage':
      return thingOf(tree, change[1])
    case 'updateSpace':
    case 'updatePage': {
      const thing = thingOf(tree, change[1])
      const fields = Object.keys(change[2])
      return thing && Object.fromEntries(Object.entries(thing).filter(([field]) => fields.includes(field)))
    }
    default:
      return null
  }
}
