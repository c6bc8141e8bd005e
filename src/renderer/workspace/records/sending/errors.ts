import { ApiError } from '@/lib/server/api'
import { isClosing } from './outbox'

/** The server has said no, and would say it again. Everything else is no answer. */
export const isRefusal = (error: unknown) =>
  error instanceof ApiError && error.status < 500 && ![401, 408, 429].includes(error.status)

const isOneOf = (statuses: readonly number[]) => (error: unknown) =>
  error instanceof ApiError && statuses.includes(error.status)
/** What the change was to be made to is there no longer. */
export const isGone = isOneOf([404, 410])
/** Where a row lives on that somebody else has moved to another page. */
export const movedTo = (error: unknown) =>
  error instanceof ApiError
    ? (error.body as { moved?: { id: string; page: string } } | null)?.moved
    : undefined
/** It cannot be taken as it is, such as a text that is too long. */
export const isInvalid = isOneOf([400, 413])

/** It has no answer yet, and waits for the next start. */
export const isDeferred = (reason: unknown) => !isRefusal(reason) && isClosing()

/** Nobody has to be asked about it; it may have been sent again after somebody deleted what it had made. */
export const isNoQuestion = (reason: unknown) =>
  (reason instanceof ApiError && reason.status === 410) || isDeferred(reason)

/** Somebody else was faster: the change has to be made on what they have left. */
export const isConflict = (error: unknown) => error instanceof ApiError && error.status === 412

const FIRST_WAIT = 250
const LAST_WAIT = 4000
/** Errors that have been retried already, so that nested calls do not retry them again. */
const final = new WeakSet<object>()

/** Sends again by itself what got no answer: a server that starts anew is back within some seconds. */
export async function withRetry<Result>(send: () => Promise<Result>): Promise<Result> {
  for (let wait = FIRST_WAIT; ; wait *= 2) {
    try {
      return await send()
    } catch (error) {
      if (!(error instanceof Error) || isRefusal(error) || final.has(error)) throw error
      if (wait <= LAST_WAIT && !isClosing() && (await stays(wait))) continue
      final.add(error)
      throw error
    }
  }
}

/** Resolves to whether the page is still there after this time. */
function stays(ms: number) {
  return new Promise<boolean>((resolve) => {
    const end = (event?: Event) => {
      clearTimeout(timer)
      removeEventListener('pagehide', end)
      resolve(event === undefined)
    }
    const timer = setTimeout(() => end(), ms)
    addEventListener('pagehide', end)
  })
}
