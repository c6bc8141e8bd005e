import { errorMessage } from '@/lib/server/api'
import type { Mutation, MutationCallbacks } from '../types'
import { isDeleted, isInvalid, isDeferred, isRefusal, isSilentFailure } from './errors'
import type { Origin } from './conflictPolicy'
import { addRefused, askAgainAfter, currentStep } from './refused'
import {
  addEntry,
  isClosing,
  markConfirmed,
  releaseEntry,
  removeEntry,
  replaceEntry,
  type OutboxEntry,
  type Refusal,
} from './outbox'

/** A change and how it is sent. It may be sent several times. */
export interface Attempt<Result> {
  /** `asks`: whether the user is asked if the change fails. */
  send: (origin: Origin, asks: boolean) => Promise<Result>
  /**
   * Runs the effects of the change outside of its list, once the server has confirmed it. Returns undefined if there is
   * nothing to wait for.
   */
  onConfirmed?: ((origin: Origin) => Promise<unknown> | undefined) | undefined
  /** Its entry in the outbox. Without one, the change is lost when the window closes, unless the caller stores it. */
  entry?: OutboxEntry | undefined
  /**
   * Whether the next start asks the user about this change if it has failed without a response, instead of sending it.
   * Set for changes that delete, move or undo something: that is back on screen, and the user may go on working with it.
   */
  asksAgain?: boolean | undefined
  /** Whether the change would have no effect, because it was made already or what it changes is gone. */
  isObsolete?: (() => boolean) | undefined
  /** Whether the change is an undo that would restore the deleted row with this id. */
  restores?: ((id: string) => boolean) | undefined
  /** For a new row that failed in an earlier window: shows it until the user has decided about it. */
  showRefused?: ((reason: unknown) => void) | undefined
  /** Removes a new row that failed from the screen. */
  removeFromScreen?: (() => void) | undefined
}

const UNREACHABLE = 'Could not reach the server. Check your connection.'

/** Finishes a change that the server has confirmed. If the window closes first, the next start finishes it. */
export function finish(
  { onConfirmed, entry }: Pick<Attempt<unknown>, 'onConfirmed' | 'entry'>,
  origin: Origin,
): void {
  const effects = onConfirmed?.(origin)
  if (!entry) return
  askAgainAfter(entry)
  if (!effects) {
    removeEntry(entry.id)
    return
  }
  markConfirmed(entry)
  void effects.finally(() => (isClosing() ? releaseEntry(entry.id) : removeEntry(entry.id)))
}

/** A change that fails stays in the outbox until the caller has decided about it. */
async function deliver<Result>(attempt: Attempt<Result>, origin: Origin, asks = false): Promise<Result> {
  if (attempt.entry) addEntry(attempt.entry)
  const result = await attempt.send(origin, asks)
  finish(attempt, origin)
  return result
}

/** Takes a failed change out of the outbox. If the window is closing, it stays in storage for the next start. */
function discardFailed({ entry }: Attempt<unknown>, reason: unknown) {
  if (!entry) return
  if (isDeferred(reason)) releaseEntry(entry.id)
  else replaceEntry(entry.id)
}

/** Sends a change. If it fails and the caller has no `onError`, the user can send it again or discard it. */
export function send<Result>(
  attempt: Attempt<Result>,
  { onSuccess, onError, onSettled }: MutationCallbacks<Result> = {},
  origin: Origin = 'made',
): void {
  const step = currentStep()
  const discard = (reason: unknown) => discardFailed(attempt, reason)
  const refuse = (reason: unknown) => {
    if (isSilentFailure(reason)) {
      discard(reason)
      return
    }
    const refusal = errorMessage(reason, UNREACHABLE)
    // An invalid new row stays on screen, where the user can correct it and send it again.
    const isFinal = isDeleted(reason) || (isInvalid(reason) && !attempt.removeFromScreen)
    const asksAgain = attempt.asksAgain || isRefusal(reason)
    offerRetry(attempt, { refusal, isFinal }, () => start('retried'), { step, asksAgain })
  }
  const fail = (reason: unknown) => {
    if (!onError) {
      refuse(reason)
      return
    }
    if (isDeferred(reason)) discard(reason)
    onError(reason, {
      retry: (callbacks) => send(attempt, callbacks, 'retried'),
      discard: () => discard(reason),
    })
  }
  const start = (from: Origin) =>
    void deliver(attempt, from, !onError).then(onSuccess, fail).finally(onSettled)
  start(origin)
}

interface RetryOptions {
  step?: object | null
  /** Whether the next start asks the user again. Otherwise it sends the change by itself. */
  asksAgain?: boolean
}

/** Lets the user decide whether to send a failed change again. */
export function offerRetry<Result>(
  { entry, removeFromScreen }: Attempt<Result>,
  { refusal, isFinal }: Refusal,
  retry: () => void,
  { step = null, asksAgain = true }: RetryOptions = {},
): void {
  if (entry) addEntry(entry, asksAgain ? { refusal, isFinal } : {})
  addRefused({ reason: refusal, retry: isFinal ? undefined : retry, removeFromScreen, entry, step })
}

/** `begin` is called once for each change, at the moment when it is made. A retry does not call it again. */
export const asMutation = <Variables, Result>(
  begin: (variables: Variables) => Attempt<Result>,
): Mutation<Variables, Result> => ({
  mutate: (variables, callbacks) => send(begin(variables), callbacks),
  async mutateAsync(variables) {
    const attempt = begin(variables)
    try {
      return await deliver(attempt, 'made')
    } catch (error) {
      discardFailed(attempt, error)
      throw error
    }
  },
})

/** Creates a mutation for all pages. `pick` returns the mutation of the right page, and the variables for it. */
export const onPage = <Variables, Own, Result>(
  pick: (variables: Variables) => readonly [mutation: Mutation<Own, Result>, variables: Own],
): Mutation<Variables, Result> => ({
  mutate(variables, callbacks) {
    const [mutation, own] = pick(variables)
    mutation.mutate(own, callbacks)
  },
  mutateAsync(variables) {
    const [mutation, own] = pick(variables)
    return mutation.mutateAsync(own)
  },
})
