import type { Page, Space } from '../types'

export type Tree = readonly Space[]

interface PagePlace {
  space: Space
  page: Page
}

/** The items with these ids in the order of the ids, and then all others as they were. */
export function reorder<Item extends { id: string }>(items: readonly Item[], ids: readonly string[]): Item[] {
  const named = ids.flatMap((id) => items.find((item) => item.id === id) ?? [])
  return [...new Set(named), ...items.filter((item) => !ids.includes(item.id))]
}

export function findPage(tree: Tree, pageId: string): PagePlace | undefined {
  for (const space of tree) {
    const page = space.pages.find((candidate) => candidate.id === pageId)
    if (page) return { space, page }
  }
  return undefined
}

export const patchSpace = (tree: Tree, spaceId: string, patch: Partial<Space>): Space[] =>
  tree.map((space) => (space.id === spaceId ? { ...space, ...patch } : space))

export const patchPage = (tree: Tree, pageId: string, patch: Partial<Page>): Space[] =>
  tree.map((space) =>
    space.pages.some((page) => page.id === pageId)
      ? { ...space, pages: space.pages.map((page) => (page.id === pageId ? { ...page, ...patch } : page)) }
      : space,
  )

export const withoutPage = (tree: Tree, pageId: string): Space[] =>
  tree.map((space) =>
    space.pages.some((page) => page.id === pageId)
      ? { ...space, pages: space.pages.filter((page) => page.id !== pageId) }
      : space,
  )

/**
 * Moves a page to the end of another space. Returns the same tree if the page is there already, or if the page or the
 * space does not exist.
 */
export function movePage(tree: Tree, pageId: string, targetSpaceId: string): Tree {
  const place = findPage(tree, pageId)
  const target = tree.find((space) => space.id === targetSpaceId)
  if (!place || !target || place.space === target) return tree
  return withoutPage(tree, pageId).map((space) =>
    space.id === targetSpaceId ? { ...space, pages: [...space.pages, place.page] } : space,
  )
}

/** A page name that the space does not use yet: `base`, or `base` with the first free number. */
export function uniquePageName(tree: Tree, spaceId: string, base: string): string {
  const pages = tree.find((space) => space.id === spaceId)?.pages ?? []
  const taken = new Set(pages.map((page) => page.name.trim().toLowerCase()))
  const name = (base || 'Untitled').trim()
  if (!taken.has(name.toLowerCase())) return name
  let number = 2
  while (taken.has(`${name} ${number}`.toLowerCase())) number++
  return `${name} ${number}`
}

/** Starred spaces first, each group in tree order. */
export const displayOrder = (tree: Tree): Space[] => [
  ...tree.filter((space) => space.favorite),
  ...tree.filter((space) => !space.favorite),
]
