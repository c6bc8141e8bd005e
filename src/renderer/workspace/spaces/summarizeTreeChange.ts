/*
 * Describes a change to the tree for the user: `name` says what is affected, and `text` holds a
 * new name if there is one. Names come from the tree passed in, so a deletion has to be summarized
 * while its item is still there; otherwise it reads “Untitled”.
 */
import type { ChangeSummary } from '../records/sending/outbox'
import type { TreeChange } from './changes'
import { findPage, type Tree } from './tree'

export function summarizeTreeChange(tree: Tree, change: TreeChange): ChangeSummary {
  const named = (id: string) => {
    const item = tree.find((space) => space.id === id) ?? findPage(tree, id)?.page
    return `“${item?.name ?? 'Untitled'}”`
  }
  switch (change[0]) {
    case 'createSpace':
      return { name: 'New space', text: change[1].name ?? '' }
    case 'createPage':
      return { name: 'New page', text: change[2].name }
    case 'copyPage':
      return { name: `A copy of ${named(change[1])}`, text: '' }
    case 'updateSpace':
    case 'updatePage':
      // The presence of `spaceId` marks a move, which takes precedence over a new name in the same
      // patch.
      if ('spaceId' in change[2]) return { name: `Moving ${named(change[1])}`, text: '' }
      return { name: named(change[1]), text: change[2].name ?? '' }
    case 'deleteSpace':
    case 'deletePage':
      return { name: `Deleting ${named(change[1])}`, text: '' }
    case 'reorderSpaces':
      return { name: 'The order of your spaces', text: '' }
    case 'reorderPages':
      return { name: `The order of the pages in ${named(change[1])}`, text: '' }
  }
}
