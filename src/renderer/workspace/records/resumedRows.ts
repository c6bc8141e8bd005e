import { useSyncExternalStore } from 'react'
import { asRecord } from '@/lib/asRecord'
import { readJson, writeJson } from '@/lib/storage'
import { isStoredId } from './ids'

/*
 * After a crash, the browser may restore a window that shows a new row under its temporary id. If another window has
 * created this row in the meantime, only that window knows the new id. So it stores the id here.
 */

const KEY = 'nuvra:resumed-rows'
const LIMIT = 20

const read = () => Object.entries(asRecord(readJson(KEY)))

/** Call this when a row that an earlier window could not send has been created. */
export const noteResumedRow = (temporaryId: string, id: string): void =>
  void writeJson(KEY, Object.fromEntries([...read(), [temporaryId, id]].slice(-LIMIT)))

/** Returns the present id of a row that another window may have created. */
export function resumedId(id: string): string {
  const found = isStoredId(id) ? undefined : read().find(([temporaryId]) => temporaryId === id)?.[1]
  return typeof found === 'string' ? found : id
}

function subscribe(listener: () => void) {
  addEventListener('storage', listener)
  return () => removeEventListener('storage', listener)
}

/** Like `resumedId`, for components. */
export const useResumedId = (id: string | null): string | null =>
  useSyncExternalStore(subscribe, () => id && resumedId(id))
