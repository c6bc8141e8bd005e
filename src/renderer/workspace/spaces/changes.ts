import type { WorkspaceOperations } from './operations'
import { findPage, movePage, patchPage, patchSpace, reorder, withoutPage, type Tree } from './tree'

/** Operations that change or delete what is in the tree, and operations that create something. */
type EditName = 'updateSpace' | 'deleteSpace' | 'reorderSpaces' | 'updatePage' | 'deletePage' | 'reorderPages'
type CreationName = 'createSpace' | 'createPage' | 'copyPage'

type Call<Name extends EditName | CreationName> = {
  [Each in Name]: readonly [name: Each, ...args: Parameters<WorkspaceOperations[Each]>]
}[Name]

/** A change to the tree as plain data: the name of an operation with its arguments. It can be stored and sent later. */
export type TreeChange = Call<EditName | CreationName>

/** Applies each operation to a tree. */
const EDITS: {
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

export const isEdit = (change: TreeChange): change is Call<EditName> => change[0] in EDITS

export const withEdit = (tree: Tree, [name, ...args]: Call<EditName>): Tree =>
  (EDITS[name] as (tree: Tree, ...args: readonly unknown[]) => Tree)(tree, ...args)

/** The new values of a space or page, if the change sets some. */
export const newValues = (change: TreeChange) =>
  change[0] === 'updateSpace' || change[0] === 'updatePage' ? change[2] : undefined

/** A space with the ids of its pages, or a page with the id of its space and without its settings. */
function itemOf(tree: Tree, id: string): object | undefined {
  const space = tree.find((candidate) => candidate.id === id)
  if (space) return { ...space, pages: space.pages.map((page) => page.id) }
  const place = findPage(tree, id)
  return place && { ...place.page, settings: null, spaceId: place.space.id }
}

/** The ids of all spaces and pages that a change deletes. */
export function deletedBy(tree: Tree, [name, id]: TreeChange): string[] {
  if (name === 'deletePage') return [id]
  const pages = tree.find((space) => space.id === id)?.pages ?? []
  return name === 'deleteSpace' ? [id, ...pages.map((page) => page.id)] : []
}

/** The values that a change replaces. If somebody else has changed them since, the change is not sent again. */
export function replacedValues(tree: Tree, change: TreeChange): unknown {
  switch (change[0]) {
    case 'deleteSpace':
    case 'deletePage':
      return itemOf(tree, change[1])
    case 'updateSpace':
    case 'updatePage': {
      const item = itemOf(tree, change[1])
      const fields = Object.keys(change[2])
      return item && Object.fromEntries(Object.entries(item).filter(([field]) => fields.includes(field)))
    }
    default:
      return null
  }
}
