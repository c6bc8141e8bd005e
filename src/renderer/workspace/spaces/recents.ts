/*
 * Stores the ids of recently visited pages and works out the next list after a visit, newest
 * first.
 */
import { readJson, writeJson } from '@/lib/storage'

const KEY = 'nuvra:recents'
const MAX_RECENTS = 3

export function readRecents(): readonly string[] {
  const stored = readJson(KEY)
  return Array.isArray(stored) ? stored.filter((id) => typeof id === 'string') : []
}

export const writeRecents = (ids: readonly string[]) => void writeJson(KEY, ids)

/**
 * Returns the same array if the page is already first. From a, b, c, a visit to c gives c, a, b,
 * and one to d gives d, a, b.
 */
export const withVisit = (ids: readonly string[], pageId: string): readonly string[] =>
  ids[0] === pageId ? ids : [pageId, ...ids.filter((id) => id !== pageId)].slice(0, MAX_RECENTS)
