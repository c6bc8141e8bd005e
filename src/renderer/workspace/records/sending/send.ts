import { errorMessage } from '@/lib/server/api'
import type { Mutation, MutationCallbacks } from '../types'
import { isGone, isInvalid, isDeferred, isNoQuestion } from './errors'
import type { Origin } from './conflictPolicy'
import { currentStep, keepRefused } from './refused'
import {
  removeEntry,
  addEntry,
  isClosing,
  markConfirmed,
  releaseEntry,
  type OutboxEntry,
  type Refusal,
} from './outbox'

/** A change on its way to the server, for as often as it has to be sent. */
export interface Attempt<Result> {
  /** `asks`: the user will be asked about a refusal. */
  send: (origin: Origin, asks: boolean) => Promise<Result>
  /**
   * Effects outside of this list, once the server has confirmed the change. Returns undefined when there is nothing to
   * wait for.
   */
  onConfirmed?: ((origin: Origin) => Promise<unknown> | undefined) | undefined
  /** Its entry in the outbox, so that it survives the window. Without one, the caller stores the change itself. */
  entry?: OutboxEntry | undefined
  /** Shows a change that was refused in an earlier window, until the user has decided about it. */
  wait?: ((reason: unknown) => void) | undefined
  /** Takes away what waits on screen for that. */
  drop?: (() => void) | undefined
}

const UNREACHABLE = 'Could not reach the server. Check your connection.'

/** Finishes a change that the server has confirmed. If the window closes first, the next start does it. */
export function finish(
  { onConfirmed, entry }: Pick<Attempt<unknown>, 'onConfirmed' | 'entry'>,
  origin: Origin,
): void {
  const rest = onConfirmed?.(origin)
  if (!entry) return
  if (!rest) {
    removeEntry(entry.id)
    return
  }
  markConfirmed(entry)
  void rest.finally(() => (isClosing() ? releaseEntry(entry.id) : removeEntry(entry.id)))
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

/** Sends a change. Unless the caller deals with a refusal, the user is told and may have it sent again. */
export function send<Result>(
  attempt: Attempt<Result>,
  { onSuccess, onError, onSettled }: MutationCallbacks<Result> = {},
  origin: Origin = 'made',
): void {
  const step = currentStep()
  const refuse = (reason: unknown) => {
    if (isNoQuestion(reason)) return
    const refusal = errorMessage(reason, UNREACHABLE)
    // A new row waits on screen, where it can be mended.
    const isFinal = isGone(reason) || (isInvalid(reason) && !attempt.drop)
    offerRetry(attempt, { refusal, isFinal }, () => go('retried'), step)
  }
  const fail = (reason: unknown) =>
    onError ? onError(reason, (callbacks) => send(attempt, callbacks, 'retried')) : refuse(reason)
  const go = (from: Origin) => void deliver(attempt, from, !onError).then(onSuccess, fail).finally(onSettled)
  go(origin)
}

/** Leaves it to the user what becomes of a refused change. */
export function offerRetry<Result>(
  { entry, drop }: Attempt<Result>,
  { refusal, isFinal }: Refusal,
  retry: () => void,
  step: object | null = null,
): void {
  if (entry) addEntry(entry, { refusal, isFinal })
  keepRefused({ reason: refusal, retry: isFinal ? undefined : retry, drop, entry, step })
}

/** `begin` runs once for a change, in the moment in which it is made. */
export const asMutation = <Variables, Result>(
  begin: (variables: Variables) => Attempt<Result>,
): Mutation<Variables, Result> => ({
  mutate: (variables, callbacks) => send(begin(variables), callbacks),
  mutateAsync: (variables) => deliver(begin(variables), 'made'),
})

/** A write whose page is named with every call. */
export const onPage = <Variables, Own, Result>(
  pick: (variables: Variables) => readonly [write: Mutation<Own, Result>, own: Own],
): Mutation<Variables, Result> => ({
  mutate(variables, callbacks) {
    const [write, own] = pick(variables)
    write.mutate(own, callbacks)
  },
  mutateAsync(variables) {
    const [write, own] = pick(variables)
    return write.mutateAsync(own)
  },
})
