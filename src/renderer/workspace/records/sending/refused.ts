import { useSyncExternalStore } from 'react'
import { removeEntry, leaveAccount, storageKeyOf, type OutboxEntry } from './outbox'

/** An edit of the undo history. */
type Step = object & {
  /** Runs when the user has given up what was refused of it. */
  onDropped?: (() => void) | undefined
}

interface RefusedWrite {
  reason: string
  /** Without it there is nothing that the server would take. */
  retry?: (() => void) | undefined
  /** Takes away what waits on screen for the user's answer. */
  drop?: (() => void) | undefined
  entry?: OutboxEntry | undefined
  /** The step of the undo history that it belongs to. */
  step?: Step | null | undefined
}

/** Changes that the server did not take. What was typed into them is kept here until the user gives it up. */
let writes: readonly RefusedWrite[] = []
const listeners = new Set<() => void>()

function set(next: readonly RefusedWrite[]) {
  if (next === writes) return
  writes = next
  for (const listener of [...listeners]) listener()
}

/** The step whose changes are being made, and what has been taken back. */
let current: object | null = null
const withdrawn = new WeakSet<object>()

export const currentStep = () => current

/** Runs what makes the changes of one step. */
export function asStep<Result>(step: object, run: () => Result): Result {
  const outer = current
  current = step
  try {
    return run()
  } finally {
    current = outer
  }
}

/** Nobody has to be asked about these any more; answers whether there were any. */
function withdraw(isIt: (write: RefusedWrite) => boolean): boolean {
  const own = writes.filter(isIt)
  if (own.length > 0) set(writes.filter((write) => !own.includes(write)))
  own.forEach(discard)
  return own.length > 0
}

/** A step or a change has been taken back, and with it whatever of it was refused. */
export function withdrawRefused(cause: object): boolean {
  withdrawn.add(cause)
  return withdraw(({ entry, step }) => entry === cause || step === cause)
}

function discard({ entry, drop }: RefusedWrite) {
  if (entry) removeEntry(entry.id)
  drop?.()
}

export function keepRefused(write: RefusedWrite): void {
  if ([write.entry, write.step].some((cause) => cause && withdrawn.has(cause))) discard(write)
  // Sent again by itself, it may be refused once more before the user has decided.
  else set([...writes.filter(({ entry }) => !entry || entry.id !== write.entry?.id), write])
}

const isAbout =
  (id: string) =>
  ({ entry }: RefusedWrite) =>
    entry?.target?.() === id

/** Whether the user has yet to decide about a change to a row. */
export const isRefused = (rowId: string): boolean => writes.some(isAbout(rowId))

/** Whether the user has yet to decide about something of a step. */
export const isStepRefused = (step: object): boolean => writes.some((write) => write.step === step)

/** The user has deleted a row, or a page with its rows, and with it whatever was to happen there. */
export const withdrawTarget = (id: string): boolean =>
  withdraw((write) => isAbout(id)(write) || write.entry?.list.includes(JSON.stringify(id)) === true)

/** What one of them is about has changed. */
export const renewRefused = () => set([...writes])

export function dropRefused(): void {
  const dropped = writes
  set([])
  dropped.forEach(discard)
  for (const { step } of dropped) step?.onDropped?.()
}

/** Takes them off the screen with their account, which is asked about them again when it is back. */
export function leaveRefused(): void {
  leaveAccount()
  const left = writes
  set([])
  for (const { drop } of left) drop?.()
}

/** In the order in which they were made, since later ones may need earlier ones. */
export function retryRefused(): void {
  const all = writes
  set(all.filter(({ retry }) => !retry))
  for (const { retry } of all) retry?.()
}

// Several windows may ask about what an earlier one has left behind. Into a new row, which waits on screen, somebody may
// have written here since.
addEventListener('storage', ({ key, newValue }) => {
  if (newValue === null)
    withdraw(({ entry, drop }) => !drop && entry !== undefined && storageKeyOf(entry.id) === key)
})

export const useRefused = () =>
  useSyncExternalStore(
    (listener) => {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
    () => writes,
  )
