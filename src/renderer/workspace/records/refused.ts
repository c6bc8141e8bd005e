import { useSyncExternalStore } from 'react'

interface RefusedWrite {
  reason: string
  again: () => void
  discard: () => void
  /** The step of the undo history that the change belongs to. */
  step: object | null
}

/** Changes that the server did not take. What was typed into them is kept here until the user gives it up. */
let writes: readonly RefusedWrite[] = []
const listeners = new Set<() => void>()

function set(next: readonly RefusedWrite[]) {
  if (next === writes) return
  writes = next
  for (const listener of [...listeners]) listener()
}

/** The step whose changes are being made, and those that have been taken back. */
let current: object | null = null
const settled = new WeakSet<object>()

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

/** Undo or redo has taken a step back: nobody has to be asked any more about changes of it that were refused. */
export function settleStep(step: object): boolean {
  settled.add(step)
  const own = writes.filter((write) => write.step === step)
  for (const { discard } of own) discard()
  if (own.length > 0) set(writes.filter((write) => write.step !== step))
  return own.length > 0
}

export function keepRefused(write: RefusedWrite): void {
  if (write.step && settled.has(write.step)) write.discard()
  else set([...writes, write])
}

export function dropRefused(): void {
  for (const { discard } of writes) discard()
  set([])
}

/** In the order in which they were made, since later ones may need earlier ones. */
export function retryRefused(): void {
  const again = writes
  set([])
  for (const write of again) write.again()
}

export const useRefused = () =>
  useSyncExternalStore(
    (listener) => {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
    () => writes,
  )
