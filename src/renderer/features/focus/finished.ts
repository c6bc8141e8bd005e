import { queryClient } from '@/lib/queryClient'
import { readJson, removeText, writeJson } from '@/lib/storage'
import type { FocusSession } from './model'

/** A session that is over, until the server has it and its task has the time. */
export interface Finished {
  pageId: string
  /** Whose it is, as far as that was known. */
  account?: string | undefined
  session: FocusSession
  /** The server has it; only the task is left. */
  stored?: boolean | undefined
}

const KEY = 'nuvra:finished-focus-sessions'

/** What could not be stored. What was stored before stays where a reload finds it. */
let unkept: readonly Finished[] = []
const listeners = new Set<() => void>()

/** Read anew every time, since other windows keep theirs in the same place. */
export function finishedSessions(): readonly Finished[] {
  const stored = readJson(KEY)
  const here = new Set(unkept.map(({ session }) => session.id))
  const kept = Array.isArray(stored) ? (stored as Finished[]) : []
  return [...kept.filter(({ session }) => !here.has(session.id)), ...unkept]
}

function write(list: readonly Finished[]) {
  if (list.length === 0) removeText(KEY)
  unkept = list.length === 0 || writeJson(KEY, list) ? [] : list
}

const others = (id: string) => finishedSessions().filter(({ session }) => session.id !== id)

export const keepFinished = (finished: Finished): void => write([...others(finished.session.id), finished])
export const dropFinished = (id: string): void => write(others(id))

/** The account is gone for good. */
export const forgetFinished = (account: string): void =>
  write(finishedSessions().filter((finished) => finished.account !== account))

export function announceFinished(): void {
  for (const listener of [...listeners]) listener()
}

/** Hears when there may be something to send. */
export function onFinished(listener: () => void): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

// What kept some from the server may be over.
addEventListener('focus', announceFinished)
addEventListener('online', announceFinished)

// Another window has brought some there.
addEventListener('storage', ({ key }) => {
  if (key === KEY) void queryClient.invalidateQueries()
})
