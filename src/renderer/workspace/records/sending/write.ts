import { ApiError, errorMessage } from '@/lib/server/api'
import { currentStep, keepRefused } from './refused'
import type { Write, WriteCallbacks } from '../types'
import { forget, hold, isLeaving, keep, leave, type UnsentChange } from './unsent'

/** One change, for as often as it has to be sent. */
export interface Attempt<Result> {
  /**
   * `again`: it was taken back since it was made, or comes from an earlier page. `asks`: the user will be asked about a
   * refusal.
   */
  send: (again: boolean, asks: boolean) => Promise<Result>
  /** Takes away what waits on screen for the user's answer. */
  drop?: (() => void) | undefined
  /** Shows a new row that an earlier page was refused. */
  wait?: ((reason: unknown) => void) | undefined
  /** Has the change outlive the page, together with what it brings along once the server has taken it. */
  kept?:
    | { id: string; describe: () => UnsentChange; rest?: (() => Promise<unknown> | undefined) | undefined }
    | undefined
}

/** The server has said no, and would say it again. Everything else is no answer. */
export const isRefusal = (error: unknown) =>
  error instanceof ApiError && error.status < 500 && ![401, 408, 429].includes(error.status)

/** It has no answer yet, and waits for the next start. */
export const isLeftOpen = (reason: unknown) => !isRefusal(reason) && isLeaving()

/** Nobody has to be asked about it; it may have been sent again after somebody deleted what it had made. */
export const isNoQuestion = (reason: unknown) =>
  (reason instanceof ApiError && reason.status === 410) || isLeftOpen(reason)

/** Somebody else was faster: the change has to be made on what they have left. */
export const isOvertaken = (error: unknown) => error instanceof ApiError && error.status === 412

const FIRST_WAIT = 250
const LAST_WAIT = 4000
/** Errors that came in spite of waiting: whoever sends something as a part of something else waits once. */
const final = new WeakSet<object>()

const UNREACHABLE = 'Could not reach the server. Check your connection.'

/** Sends again by itself what got no answer: a server that starts anew is back within some seconds. */
export async function insist<Result>(send: () => Promise<Result>): Promise<Result> {
  for (let wait = FIRST_WAIT; ; wait *= 2) {
    try {
      return await send()
    } catch (error) {
      if (!(error instanceof Error) || isRefusal(error) || final.has(error)) throw error
      if (wait <= LAST_WAIT && !isLeaving() && (await stays(wait))) continue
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

async function follow<Result>(
  { send, kept }: Attempt<Result>,
  again: boolean,
  asks = false,
): Promise<Result> {
  if (!kept) return send(again, asks)
  const { id, describe, rest } = kept
  hold(id, describe)
  try {
    const result = await send(again, asks)
    const open = rest?.()
    if (open) {
      // Nothing else would tell the next start what is still missing.
      keep(id)
      void open.finally(() => (isLeaving() ? leave(id) : forget(id)))
    } else forget(id)
    return result
  } catch (error) {
    if (isLeftOpen(error)) leave(id)
    else forget(id)
    throw error
  }
}

/** Sends a change. Unless the caller deals with a refusal, the user is told and may have it sent again. */
export function send<Result>(
  attempt: Attempt<Result>,
  { onSuccess, onError, onSettled }: WriteCallbacks<Result> = {},
  again = false,
): void {
  const step = currentStep()
  const refuse = (reason: unknown) => {
    if (isNoQuestion(reason)) return
    askAgain(attempt, errorMessage(reason, UNREACHABLE), () => go(true), step)
  }
  const fail = (reason: unknown) =>
    onError ? onError(reason, (callbacks) => send(attempt, callbacks, true)) : refuse(reason)
  const go = (again: boolean) =>
    void follow(attempt, again, !onError).then(onSuccess, fail).finally(onSettled)
  go(again)
}

/** Leaves it to the user whether a refused change is sent again. */
export function askAgain<Result>(
  { kept, drop }: Attempt<Result>,
  reason: string,
  again: () => void,
  step: object | null = null,
): void {
  if (kept) hold(kept.id, () => ({ ...kept.describe(), refusal: reason }))
  keepRefused({ reason, again, drop, forget: () => kept && forget(kept.id), causes: [step, kept] })
}

/** `begin` runs once for a change, in the moment in which it is made. */
export const asWrite = <Variables, Result>(
  begin: (variables: Variables) => Attempt<Result>,
): Write<Variables, Result> => ({
  mutate: (variables, callbacks) => send(begin(variables), callbacks),
  mutateAsync: (variables) => follow(begin(variables), false),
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
