import { queryClient } from '@/lib/queryClient'
import { readJson, removeText, writeJson } from '@/lib/storage'
import type { FocusSession } from './model'

/** A finished session, stored on this device until the server has it and its time has been added to its task. */
export interface Finished {
  pageId: string
  /** The account that started the session, if it was known. */
  account?: string | undefined
  session: FocusSession
  /** The server has stored the session. Only its time may still have to be added to the task. */
  stored?: boolean | undefined
}

const KEY = 'nuvra:finished-focus-sessions'

/**
 * All finished sessions, if they did not fit into local storage. What was written there before stays for the next
 * start.
 */
let unstored: readonly Finished[] = []
const listeners = new Set<() => void>()

/** Reads local storage every time, since all windows write to the same key. */
export function finishedSessions(): readonly Finished[] {
  const stored = readJson(KEY)
  const unstoredIds = new Set(unstored.map(({ session }) => session.id))
  const storedSessions = Array.isArray(stored) ? (stored as Finished[]) : []
  return [...storedSessions.filter(({ session }) => !unstoredIds.has(session.id)), ...unstored]
}

function write(list: readonly Finished[]) {
  if (list.length === 0) removeText(KEY)
  unstored = list.length === 0 || writeJson(KEY, list) ? [] : list
}

const others = (id: string) => finishedSessions().filter(({ session }) => session.id !== id)

export const storeFinished = (finished: Finished): void => write([...others(finished.session.id), finished])
export const removeFinished = (id: string): void => write(others(id))

/** Called when an account has been deleted. */
export const forgetFinished = (account: string): void =>
  write(finishedSessions().filter((finished) => finished.account !== account))

export function requestSending(): void {
  for (const listener of [...listeners]) listener()
}

/** The listener is called whenever there may be something to send. */
export function onSendingRequested(listener: () => void): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

// The server may be reachable again.
addEventListener('focus', requestSending)
addEventListener('online', requestSending)

// Another window may have sent sessions, so the lists in this one are out of date.
addEventListener('storage', ({ key }) => {
  if (key === KEY) void queryClient.invalidateQueries()
})
