import { ApiError } from '@/lib/server/api'
import { isClosing } from './outbox'

/**
 * Whether the server has refused a request, so that a retry would fail as well. All other errors count as no response.
 */
export const isRefusal = (error: unknown) =>
  error instanceof ApiError && error.status < 500 && ![401, 408, 429].includes(error.status)

const isOneOf = (statuses: readonly number[]) => (error: unknown) =>
  error instanceof ApiError && statuses.includes(error.status)
/** Whether the row or page that was to be changed has been deleted. */
export const isDeleted = isOneOf([404, 410])
/** The new id and page of a row that somebody else has moved to another page. */
export const movedTo = (error: unknown) =>
  error instanceof ApiError
    ? (error.body as { moved?: { id: string; page: string } } | null)?.moved
    : undefined
/** Whether the server cannot accept the content, such as a text that is too long. */
export const isInvalid = isOneOf([400, 413])

/**
 * Whether a change without a response is left for the next start, since the window is closing or the user is signing
 * out.
 */
export const isDeferred = (reason: unknown) => !isRefusal(reason) && isClosing()

/**
 * Whether the user need not be asked about a failed change. That is so if it is deferred, and if a new row was sent
 * again after it had been created and then deleted (410).
 */
export const isSilentFailure = (reason: unknown) =>
  (reason instanceof ApiError && reason.status === 410) || isDeferred(reason)

/** Whether somebody else has changed the same data first. The change must then be merged with theirs. */
export const isConflict = (error: unknown) => error instanceof ApiError && error.status === 412

const FIRST_WAIT = 250
const LAST_WAIT = 4000
/** Errors that have been retried already, so that nested calls do not retry them again. */
const retriedErrors = new WeakSet<object>()

/** Repeats a request for some seconds if it gets no response: a server that restarts is back by then. */
export async function withRetry<Result>(send: () => Promise<Result>): Promise<Result> {
  for (let wait = FIRST_WAIT; ; wait *= 2) {
    try {
      return await send()
    } catch (error) {
      if (!(error instanceof Error) || isRefusal(error) || retriedErrors.has(error)) throw error
      if (wait <= LAST_WAIT && !isClosing() && (await waitUnlessClosing(wait))) continue
      retriedErrors.add(error)
      throw error
    }
  }
}

/** Waits for this time. Resolves to false at once if the window closes. */
function waitUnlessClosing(ms: number) {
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
