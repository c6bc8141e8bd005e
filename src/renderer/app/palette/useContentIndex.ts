import { useQueries, type UseQueryOptions, type UseQueryResult } from '@tanstack/react-query'
import { eventsListQuery } from '@/features/calendar/data'
import { goalsListQuery } from '@/features/goals/data'
import { notesListQuery } from '@/features/notes/data'
import { tasksListQuery } from '@/features/tasks/data'
import type { Icon } from '@/lib/menu'
import { PAGE_ICONS } from '@/workspace/pageGlyphs'
import { stageReveal } from '@/workspace/revealBus'
import { itemRoute, pageRoute } from '@/workspace/routes'
import type { Page, Space } from '@/workspace/types'
import type { PaletteEntry } from './entries'

interface FoundRow {
  id: string
  title: string
}

type RowsQuery = UseQueryOptions<FoundRow[], Error, FoundRow[], string[]>

interface Kind {
  noun: string
  group: string
  icon: Icon
  /** The list query of the page's own rows, which are only read here. */
  rows: (pageId: string) => object
  /** Has a place of its own instead of being shown on its page. */
  ownRoute?: boolean
}

/** The page types whose rows are found by their titles. */
const KINDS: Readonly<Record<string, Kind>> = {
  tasks: { noun: 'task', group: 'Tasks', icon: PAGE_ICONS.tasks, rows: tasksListQuery },
  goals: { noun: 'goal', group: 'Goals', icon: PAGE_ICONS.goals, rows: goalsListQuery },
  calendar: { noun: 'event', group: 'Events', icon: PAGE_ICONS.calendar, rows: eventsListQuery },
  notes: { noun: 'note', group: 'Notes', icon: PAGE_ICONS.notes, rows: notesListQuery, ownRoute: true },
}

/** One letter would have every page's rows read for nothing. */
const MIN_QUERY = 2
const FRESH_MS = 30_000
const NO_SPACES: readonly Space[] = []

const combine = (results: UseQueryResult<FoundRow[]>[]) => ({
  lists: results.map(({ data }) => data),
  pending: results.some(({ isPending }) => isPending),
})

interface Target {
  space: Space
  page: Page
  kind: Kind
}

const targetsIn = (spaces: readonly Space[]): Target[] =>
  spaces.flatMap((space) =>
    space.pages.flatMap((page) => {
      const kind = Object.hasOwn(KINDS, page.typeId) ? KINDS[page.typeId] : undefined
      return kind ? { space, page, kind } : []
    }),
  )

/** The rows of all pages as entries, and whether some of them are still being read. */
export function useContentIndex(
  active: boolean,
  query: string,
  spaces: readonly Space[],
  open: (path: string) => void,
): { items: readonly PaletteEntry[]; pending: boolean } {
  const enabled = active && query.trim().length >= MIN_QUERY
  const { lists, pending } = useQueries({
    queries: targetsIn(spaces).map(({ page, kind }) => ({
      ...(kind.rows(page.id) as RowsQuery),
      enabled,
      staleTime: FRESH_MS,
    })),
    combine,
  })
  // Thousands of rows: the compiler keeps them from letter to letter only as the result of one call after all hooks.
  const items = rowEntries(enabled ? spaces : NO_SPACES, lists, open)
  return { items, pending: enabled && pending }
}

function rowEntries(
  spaces: readonly Space[],
  lists: readonly (readonly FoundRow[] | undefined)[],
  open: (path: string) => void,
): PaletteEntry[] {
  return targetsIn(spaces).flatMap(({ space, page, kind }, index) => {
    const hint = `${space.name} / ${page.name}`
    const show = (rowId: string) => {
      if (!kind.ownRoute) stageReveal(page.id, rowId)
      open(kind.ownRoute ? itemRoute(page.id, rowId) : pageRoute(page.id))
    }
    return (lists[index] ?? []).flatMap(({ id, title }): PaletteEntry | [] => {
      const label = title.trim()
      if (!label) return []
      return {
        id: `${kind.noun}:${page.id}:${id}`,
        group: kind.group,
        label,
        hint,
        icon: kind.icon,
        run: () => show(id),
      }
    })
  })
}
