import { lazyPage, type LazyPage } from '@/lib/lazyPage'
import { pageType } from '@/workspace/pageTypes'
import type { PageProps } from '@/workspace/types'

type Pages = Readonly<Record<string, LazyPage<PageProps> | undefined>>

/** The component of every page type that is built; its code arrives when a page of the type is first opened. */
const FEATURES: Pages = {
  tasks: lazyPage(async () => (await import('@/features/tasks/TasksPage')).TasksPage),
}

/** Page types whose table can be shown alone: the same component, told so by `bare`. */
const TABLES: Pages = {
  tasks: FEATURES['tasks'],
  habits: FEATURES['habits'],
  goals: FEATURES['goals'],
  budget: FEATURES['budget'],
  bookshelf: FEATURES['bookshelf'],
}

/** Page types whose rows open on a page of their own; the component takes the row's id from the address. */
const ITEMS: Pages = {}

export type PageView = 'page' | 'table' | 'item'

const REGISTRIES = { page: FEATURES, table: TABLES, item: ITEMS }

/** Stands in for pages of types that are not built yet. */
const later = lazyPage(async () => (await import('./ComingLater')).ComingLater)

export function pageComponent(view: PageView, typeId: string): LazyPage<PageProps> | undefined {
  return REGISTRIES[view][typeId] ?? (view === 'page' && pageType(typeId) ? later : undefined)
}

/** The screens of quick capture. */
export const CAPTURES = lazyPage(async () => (await import('./ComingLater')).CapturesComingLater)
