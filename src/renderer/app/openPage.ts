import { useEffect } from 'react'
import { meQuery } from '@/lib/server/account'
import { queryClient } from '@/lib/queryClient'
import { loadSessionEarly } from '@/lib/server/session'
import { readJson, readOwnJson, writeOwnJson } from '@/lib/storage'
import { fetchTree } from '@/workspace/spaces/SpacesProvider'
import type { Page } from '@/workspace/types'
import { pageComponent, recordsOf } from './features'

const KEY = 'nuvra:open-page'

/** Notes which page is open, for the next start. */
export function useOpenPage({ id, typeId }: Partial<Page> = {}): void {
  useEffect(() => {
    if (!id) return
    writeOwnJson(KEY, { id, typeId })
    return () => writeOwnJson(KEY, {})
  }, [id, typeId])
}

/**
 * Asks for everything that the first frame needs at once. Drawn step by step, the workspace would ask for its tree once
 * the user is known, for the page's code once the tree is there, and for the page's rows after that.
 */
export async function fetchFirstFrame(): Promise<void> {
  const { id = '', typeId = '' } = (readOwnJson(KEY) ?? readJson(KEY) ?? {}) as Partial<Page>
  // What fails here is asked for again by whoever needs it.
  const nothing = () => undefined
  pageComponent('page', typeId)?.load().catch(nothing)
  const records = recordsOf(typeId)?.().catch(nothing)
  if (!(await loadSessionEarly().catch(nothing))) return
  fetchTree(queryClient).catch(nothing)
  queryClient.query(meQuery).catch(nothing)
  const rows = (await records)?.listQuery(id)
  if (rows) firstRows = queryClient.query(rows).catch(nothing)
}

let firstRows: Promise<unknown> | undefined

/** Until the rows of the page that the window opens on are there, but no longer than nobody notices. */
export const firstRowsOrSoon = (): Promise<unknown> =>
  Promise.race([firstRows, new Promise((resolve) => setTimeout(resolve, 100))])
