import { readJson, removeText, writeJson } from '@/lib/storage'
import type { FocusSession } from './model'

/** A session that is over, until the server has it and its task has the time. */
export interface Finished {
  pageId: string
  session: FocusSession
  /** The server has it; only the task is left. */
  stored?: boolean | undefined
}

const KEY = 'nuvra:finished-focus-sessions'

/** What could not be stored. */
let unkept: Finished[] = []
const listeners = new Set<() => void>()

/** Read anew every time, since other windows keep theirs in the same place. */
export function finishedSessions(): readonly Finished[] {
  const stored = readJson(KEY)
  return Array.isArray(stored) ? (stored as Finished[]) : unkept
}

function write(list: Finished[]) {
  const kept = list.length > 0 && writeJson(KEY, list)
  if (!kept) removeText(KEY)
  unkept = kept ? [] : list
}

const others = (id: string) => finishedSessions().filter(({ session }) => session.id !== id)

export const keepFinished = (finished: Finished): void => write([...others(finished.session.id), finished])
export const dropFinished = (id: string): void => write(others(id))

export function announceFinished(): void {
  for (const listener of [...listeners]) listener()
}

/** Hears of every session that ends. */
export function onFinished(listener: () => void): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}
