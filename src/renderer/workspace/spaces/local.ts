/*
 * Keeps the whole workspace tree as one stored JSON value. Each operation reads the tree, derives
 * its result with the tree helpers and, if it changes something, writes the whole tree back;
 * nothing is cached between calls. `answer` wraps these synchronous functions so that callers get
 * promises, as from a server. Because the read and the write of a call run without a pause, two
 * calls in one window cannot overwrite each other halfway.
 */
import { randomId } from '@/lib/ids'
import { readJson, writeJson } from '@/lib/storage'
import { PAGE_TYPES, pageType } from '../pageTypes'
import type { Page, Space } from '../types'
import { edited } from './changes'
import { findPage, patchPage, patchSpace, reorder, withoutPage } from './tree'
import type { Tree } from './tree'
import type { CopiedPage, WorkspaceOperations } from './operations'

const KEY = 'nuvra:spaces'

const newPage = (id: string, typeId: string, name: string): Page => ({
  id,
  typeId,
  name,
  settings: {},
  favorite: false,
  locked: false,
  banner: null,
  icon: null,
})

/**
 * The first tree: one default space with a page for each type. The pages take the ids of their
 * types, so repeated reads give the same ids even before anything has been written.
 */
const seed = (): Space[] => [
  {
    id: 'personal',
    name: 'Personal',
    favorite: false,
    isDefault: true,
    pages: PAGE_TYPES.map((type) => newPage(type.id, type.id, type.label)),
  },
]

/**
 * A missing value, or one that is not an array, gives the seed, which is not stored until the
 * first write. An empty array counts as stored, so deleting the last space does not bring the seed
 * back.
 */
function read(): Space[] {
  const stored = readJson(KEY)
  return Array.isArray(stored) ? (stored as Space[]) : seed()
}

const write = (tree: Tree) => void writeJson(KEY, tree)

const pageOf = (tree: Tree, pageId: string) => findPage(tree, pageId)?.page ?? null

/** Gives plain functions the shape of requests. */
const answer = <Args extends unknown[], Result>(run: (...args: Args) => Result) => {
  return (...args: Args) => Promise.resolve(run(...args))
}

/** The workspace tree on this machine, as one text. */
export const localWorkspace: WorkspaceOperations = {
  listSpaces: answer(read),
  createSpace: answer(({ name }) => {
    const space: Space = { id: randomId(), name: name || 'New space', favorite: false, pages: [] }
    write([...read(), space])
    return space
  }),
  updateSpace: answer((spaceId, patch) => {
    const tree = patchSpace(read(), spaceId, patch)
    write(tree)
    return tree.find((space) => space.id === spaceId) ?? null
  }),
  deleteSpace: answer((spaceId) => {
    write(read().filter((space) => space.id !== spaceId))
    return spaceId
  }),
  reorderSpaces: answer((ids) => write(reorder(read(), ids))),
  createPage: answer((spaceId, { typeId, name }) => {
    const tree = read()
    const space = tree.find((candidate) => candidate.id === spaceId)
    if (!space) return null
    // `||` lets an empty name fall back too: first to the label of the type, then to 'Untitled' if
    // the type is unknown.
    const page = newPage(randomId(), typeId, name || (pageType(typeId)?.label ?? 'Untitled'))
    write(patchSpace(tree, spaceId, { pages: [...space.pages, page] }))
    return page
  }),
  updatePage: answer((pageId, patch) => {
    const tree = edited.updatePage(read(), pageId, patch)
    write(tree)
    return pageOf(tree, pageId)
  }),
  deletePage: answer((pageId) => {
    write(withoutPage(read(), pageId))
    return pageId
  }),
  reorderPages: answer((spaceId, ids) => write(edited.reorderPages(read(), spaceId, ids))),
  copyPage: answer((sourcePageId, { spaceId, name, setup = true }): CopiedPage | null => {
    const tree = read()
    const source = findPage(tree, sourcePageId)
    // Without a `spaceId` the copy goes into the space of its source. An unknown `spaceId` leaves
    // no target, so nothing is written and the result is null.
    const target = spaceId ? tree.find((space) => space.id === spaceId) : source?.space
    if (!source || !target) return null
    const copy: Page = {
      ...source.page,
      id: randomId(),
      name: name || source.page.name,
      favorite: false,
      locked: false,
      settings: setup ? { ...source.page.settings } : {},
    }
    write(patchSpace(tree, target.id, { pages: [...target.pages, copy] }))
    return { ...copy, copied: { entries: false, settings: setup } }
  }),
  patchPageSettings: answer((pageId, patch) => {
    const tree = read()
    // Null values have to survive the merge so that the filter can remove their records. Settings
    // `{ a: 1, b: 2 }` with the patch `{ b: null, c: 3 }` become `{ a: 1, c: 3 }`.
    const records = Object.entries({ ...pageOf(tree, pageId)?.settings, ...patch })
    const settings = Object.fromEntries(records.filter(([, record]) => record !== null))
    const next = patchPage(tree, pageId, { settings })
    write(next)
    return pageOf(next, pageId)
  }),
}
