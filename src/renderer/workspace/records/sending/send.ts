import { errorMessage } from '@/lib/server/api'
import type { Write, WriteCallbacks } from '../types'
import { isGone, isInvalid, isLeftOpen, isNoQuestion } from './answers'
import type { Origin } from './origin'
import { currentStep, keepRefused } from './refused'
import { forget, hold, isLeaving, keepTaken, leave, type Kept, type Refusal } from './unsent'

/** A change on its way to the server, for as often as it has to be sent. */
export interface Attempt<Result> {
  /** `asks`: the user will be asked about a refusal. */
  send: (origin: Origin, asks: boolean) => Promise<Result>
  /** What it brings along elsewhere once the server has taken it; answers nothing when that is no work. */
  taken?: ((origin: Origin) => Promise<unknown> | undefined) | undefined
  /** Has it outlive the page. Without it, whoever makes the change keeps it. */
  kept?: Kept | undefined
  /** Shows what an earlier page was refused, for as long as the user has not decided about it. */
  wait?: ((reason: unknown) => void) | undefined
  /** Takes away what waits on screen for that. */
  drop?: (() => void) | undefined
}

const UNREACHABLE = 'Could not reach the server. Check your connection.'

/** Does what is left of a change that the server has taken. When the page goes first, the next one does it. */
export function finish({ taken, kept }: Pick<Attempt<unknown>, 'taken' | 'kept'>, origin: Origin): void {
  const rest = taken?.(origin)
  if (!kept) return
  if (!rest) {
    forget(kept.id)
    return
  }
  keepTaken(kept)
  void rest.finally(() => (isLeaving() ? leave(kept.id) : forget(kept.id)))
}

async function deliver<Result>(attempt: Attempt<Result>, origin: Origin, asks = false): Promise<Result> {
  const { send, kept } = attempt
  if (kept) hold(kept)
  try {
    const result = await send(origin, asks)
    finish(attempt, origin)
    return result
  } catch (error) {
    if (kept) {
      if (isLeftOpen(error)) leave(kept.id)
      else forget(kept.id)
    }
    throw error
  }
}

/** Sends a change. Unless the caller deals with a refusal, the user is told and may have it sent again. */
export function send<Result>(
  attempt: Attempt<Result>,
  { onSuccess, onError, onSettled }: WriteCallbacks<Result> = {},
  origin: Origin = 'made',
): void {
  const step = currentStep()
  const refuse = (reason: unknown) => {
    if (isNoQuestion(reason)) return
    const refusal = errorMessage(reason, UNREACHABLE)
    // A new row waits on screen, where it can be mended.
    const isFinal = isGone(reason) || (isInvalid(reason) && !attempt.drop)
    askAgain(attempt, { refusal, isFinal }, () => go('retried'), step)
  }
  const fail = (reason: unknown) =>
    onError ? onError(reason, (callbacks) => send(attempt, callbacks, 'retried')) : refuse(reason)
  const go = (from: Origin) => void deliver(attempt, from, !onError).then(onSuccess, fail).finally(onSettled)
  go(origin)
}

/** Leaves it to the user what becomes of a refused change. */
export function askAgain<Result>(
  { kept, drop }: Attempt<Result>,
  { refusal, isFinal }: Refusal,
  again: () => void,
  step: object | null = null,
): void {
  if (kept) hold(kept, { refusal, isFinal })
  keepRefused({ reason: refusal, again: isFinal ? undefined : again, drop, kept, step })
}

/** `begin` runs once for a change, in the moment in which it is made. */
export const asWrite = <Variables, Result>(
  begin: (variables: Variables) => Attempt<Result>,
): Write<Variables, Result> => ({
  mutate: (variables, callbacks) => send(begin(variables), callbacks),
  mutateAsync: (variables) => deliver(begin(variables), 'made'),
})

/** A write whose page is named with every call. */
export const onPage = <Variables, Own, Result>(
  pick: (variables: Variables) => readonly [write: Write<Own, Result>, own: Own],
): Write<Variables, Result> => ({
  mutate(variables, callbacks) {
    const [write, own] = pick(variables)
    write.mutate(own, callbacks)
  },
  mutateAsync(variables) {
    const [write, own] = pick(variables)
    return write.mutateAsync(own)
  },
})
