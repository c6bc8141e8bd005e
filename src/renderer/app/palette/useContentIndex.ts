/*
 * Makes the rows inside pages searchable. While the palette is active, `loadRecords` gets the
 * record access of each searchable page type, `targetsIn` pairs it with the pages of that type,
 * and one list query runs per pair. `rowEntries` then walks the same pairs again and takes each
 * list by its position. Both walks therefore need the same spaces and records in the same order.
 */
import { useQueries, type UseQueryResult } from '@tanstack/react-query'
import { useEffect, useState } from 'react'
import { fetchAgain } from '@/lib/fetchAgain'
import { PAGE_TYPES, pageType } from '@/workspace/pageTypes'
import type { RecordRow } from '@/workspace/records/types'
import { stageReveal } from '@/workspace/revealBus'
import { itemRoute, pageRoute } from '@/workspace/routes'
import type { Page, Space } from '@/workspace/types'
import type { AnyRecords } from '@/workspace/records/records'
import { featureOf } from '../features'
import type { PaletteEntry } from './entries'

/** Only page types whose rows have titles are searched. */
type FoundRow = RecordRow & { title: string }

/** For a single letter, it is not worth reading the rows of all pages. */
const MIN_QUERY = 2
/**
 * Lists younger than this are reused from the cache, so reopening the palette soon does not read
 * them again.
 */
const FRESH_MS = 30_000
const NO_SPACES: readonly Space[] = []
/**
 * Also marks “not loaded yet”: the hook compares by identity, so a loaded map counts as loaded
 * even if it is empty.
 */
const NO_RECORDS: ReadonlyMap<string, AnyRecords> = new Map()

/**
 * Kept outside the hook so that its reference is stable and the combined result can be reused. The
 * cast is not checked at runtime: a type with a `searchGroup` must have rows with a `title`, or
 * `trim` would throw later.
 */
const combine = (results: UseQueryResult<RecordRow[]>[]) => ({
  lists: results.map(({ data }) => data as FoundRow[] | undefined),
  pending: results.some(({ isPending }) => isPending),
})

/**
 * Loads all types in parallel. If a single one fails, the whole call rejects, and no partial map
 * is returned.
 */
async function loadRecords(): Promise<ReadonlyMap<string, AnyRecords>> {
  const found = PAGE_TYPES.map(async ({ id }): Promise<[string, AnyRecords] | null> => {
    const feature = featureOf(id)
    return feature?.searchGroup && feature.rows ? [id, await feature.rows()] : null
  })
  return new Map((await Promise.all(found)).filter((entry) => entry !== null))
}

interface Target {
  space: Space
  page: Page
  records: AnyRecords
}

const targetsIn = (spaces: readonly Space[], records: ReadonlyMap<string, AnyRecords>): Target[] =>
  spaces.flatMap((space) =>
    space.pages.flatMap((page) => {
      const found = records.get(page.typeId)
      return found ? { space, page, records: found } : []
    }),
  )

/** Returns the rows of all pages as entries, and whether some of them are still loading. */
export function useContentIndex(
  active: boolean,
  query: string,
  spaces: readonly Space[],
  open: (path: string) => void,
): { items: readonly PaletteEntry[]; pending: boolean } {
  // Spaces around the query do not count: “ a ” is too short, “ab” is enough.
  const enabled = active && query.trim().length >= MIN_QUERY
  const [records, setRecords] = useState(NO_RECORDS)
  useEffect(() => {
    if (!active) return
    let wanted = true
    // A failed load is handed to `fetchAgain`, which can ask through `wanted` whether the palette
    // is still active. An empty outcome leaves the records as they were.
    loadRecords()
      .catch(() => fetchAgain(loadRecords, () => wanted))
      .then((found) => found && setRecords(found), console.error)
    return () => void (wanted = false)
  }, [active])
  const { lists, pending } = useQueries({
    queries: targetsIn(spaces, records).map(({ page, records: found }) => ({
      ...found.listQuery(page.id),
      enabled,
      staleTime: FRESH_MS,
    })),
    combine,
  })
  // There can be thousands of rows. React's compiler only caches them between keystrokes if they are the result of a
  // single call after all hooks.
  const items = rowEntries(enabled ? spaces : NO_SPACES, records, lists, open)
  // A query that is disabled and has no data also reports itself as pending. Without `enabled`, a
  // short query would seem to load forever.
  return { items, pending: enabled && (pending || records === NO_RECORDS) }
}

function rowEntries(
  spaces: readonly Space[],
  records: ReadonlyMap<string, AnyRecords>,
  lists: readonly (readonly FoundRow[] | undefined)[],
  open: (path: string) => void,
): PaletteEntry[] {
  return targetsIn(spaces, records).flatMap(({ space, page, records: { noun } }, index) => {
    const hint = `${space.name} / ${page.name}`
    const { item, searchGroup = '' } = featureOf(page.typeId) ?? {}
    const show = (rowId: string) => {
      // Without `item`, a row has no route of its own. Its page is opened instead, and the row to
      // reveal is staged before that.
      if (!item) stageReveal(page.id, rowId)
      open(item ? itemRoute(page.id, rowId) : pageRoute(page.id))
    }
    return (lists[index] ?? []).flatMap(({ id, title }): PaletteEntry | [] => {
      // Rows with a blank title are dropped, as they would have nothing to show or match.
      const label = title.trim()
      if (!label) return []
      return {
        id: `${noun}:${page.id}:${id}`,
        group: searchGroup,
        label,
        hint,
        icon: pageType(page.typeId)?.icon,
        run: () => show(id),
      }
    })
  })
}
