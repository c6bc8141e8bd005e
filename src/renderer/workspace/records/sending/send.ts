import { errorMessage } from '@/lib/server/api'
import type { Mutation, MutationCallbacks } from '../types'
import { isDeleted, isInvalid, isDeferred, isSilentFailure } from './errors'
import type { Origin } from './conflictPolicy'
import { currentStep, addRefused } from './refused'
import {
  removeEntry,
  addEntry,
  isClosing,
  markConfirmed,
  releaseEntry,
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
  if (!effects) {
    removeEntry(entry.id)
    return
  }
  markConfirmed(entry)
  void effects.finally(() => (isClosing() ? releaseEntry(entry.id) : removeEntry(entry.id)))
}

async function deliver<Result>(attempt: Attempt<Result>, origin: Origin, asks = false): Promise<Result> {
  const { send, entry } = attempt
  if (entry) addEntry(entry)
  try {
    const result = await send(origin, asks)
    finish(attempt, origin)
    return result
  } catch (error) {
    if (entry) {
      if (isDeferred(error)) releaseEntry(entry.id)
      else removeEntry(entry.id)
    }
    throw error
  }
}

/** Sends a change. If it fails and the caller has no `onError`, the user can send it again or discard it. */
export function send<Result>(
  attempt: Attempt<Result>,
  { onSuccess, onError, onSettled }: MutationCallbacks<Result> = {},
  origin: Origin = 'made',
): void {
  const step = currentStep()
  const refuse = (reason: unknown) => {
    if (isSilentFailure(reason)) return
    const refusal = errorMessage(reason, UNREACHABLE)
    // An invalid new row stays on screen, where the user can correct it and send it again.
    const isFinal = isDeleted(reason) || (isInvalid(reason) && !attempt.removeFromScreen)
    offerRetry(attempt, { refusal, isFinal }, () => start('retried'), step)
  }
  const fail = (reason: unknown) =>
    onError ? onError(reason, (callbacks) => send(attempt, callbacks, 'retried')) : refuse(reason)
  const start = (from: Origin) =>
    void deliver(attempt, from, !onError).then(onSuccess, fail).finally(onSettled)
  start(origin)
}

/** Lets the user decide whether to send a failed change again. */
export function offerRetry<Result>(
  { entry, removeFromScreen }: Attempt<Result>,
  { refusal, isFinal }: Refusal,
  retry: () => void,
  step: object | null = null,
): void {
  if (entry) addEntry(entry, { refusal, isFinal })
  addRefused({ reason: refusal, retry: isFinal ? undefined : retry, removeFromScreen, entry, step })
}

/** `begin` is called once for each change, at the moment when it is made. A retry does not call it again. */
export const asMutation = <Variables, Result>(
  begin: (variables: Variables) => Attempt<Result>,
): Mutation<Variables, Result> => ({
  mutate: (variables, callbacks) => send(begin(variables), callbacks),
  mutateAsync: (variables) => deliver(begin(variables), 'made'),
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
