import { useEffect } from 'react'
import { meQuery } from '@/lib/server/account'
import { queryClient } from '@/lib/queryClient'
import { loadSessionEarly } from '@/lib/server/session'
import { readJson, readOwnJson, writeOwnJson } from '@/lib/storage'
import { fetchTree } from '@/workspace/spaces/SpacesProvider'
import type { Page } from '@/workspace/types'
import { pageComponent, recordsOf, type PageView } from './features'
import { signedOutScreen } from './signin/signedOutScreen'

const KEY = 'nuvra:open-page'

interface OpenPage extends Pick<Page, 'id' | 'typeId'> {
  view: PageView
}

/** Stores which page is open, for the next start. */
export function useOpenPage({ id, typeId }: Partial<Page> = {}, view: PageView): void {
  useEffect(() => {
    if (!id) return
    writeOwnJson(KEY, { id, typeId, view })
    return () => writeOwnJson(KEY, {})
  }, [id, typeId, view])
}

/**
 * Requests everything that the first frame needs at the same time. While rendering, each request would wait for the one
 * before it: first the account, then the spaces, then the code of the page, and then its rows.
 */
export async function fetchFirstFrame(): Promise<void> {
  const stored = (readOwnJson(KEY) ?? readJson(KEY) ?? {}) as Partial<OpenPage>
  const { id = '', typeId = '', view = 'page' } = stored
  // Errors are ignored here: the component that needs the data requests it again.
  const noop = () => undefined
  pageComponent(view, typeId)?.load().catch(noop)
  const records = recordsOf(typeId)?.().catch(noop)
  if (!(await loadSessionEarly().catch(noop))) {
    signedOutScreen.load().catch(noop)
    return
  }
  fetchTree(queryClient).catch(noop)
  queryClient.query(meQuery).catch(noop)
  const rows = (await records)?.listQuery(id)
  if (rows) firstRows = queryClient.query(rows).catch(noop)
}

let firstRows: Promise<unknown> | undefined

const readCaptures = () =>
  import('@/features/capture/data')
    .then(({ capturesQuery }) => queryClient.query(capturesQuery))
    .catch(() => undefined)

/** Waits for the rows or captures of the first page, but at most 100 ms. */
export const waitForFirstRows = (capturing: boolean): Promise<unknown> =>
  Promise.race([capturing ? readCaptures() : firstRows, new Promise((resolve) => setTimeout(resolve, 100))])
