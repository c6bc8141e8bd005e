import { useSyncExternalStore } from 'react'
import { addEntry, removeEntry, leaveAccount, storageKeyOf, type OutboxEntry } from './outbox'

/** A step of the undo history. */
type Step = object & {
  /** Called when the user discards the failed changes of this step. */
  onDropped?: (() => void) | undefined
}

interface RefusedWrite {
  reason: string
  /** Undefined if the server would never accept the change. */
  retry?: (() => void) | undefined
  /** Removes a new row from the screen, where it stays until the user has decided about it. */
  removeFromScreen?: (() => void) | undefined
  entry?: OutboxEntry | undefined
  /** The step of the undo history that made the change. */
  step?: Step | null | undefined
}

/**
 * The changes that failed, because the server refused them or did not respond. Each one stays here, with the text that
 * was typed, until the user sends it again or discards it.
 */
let writes: readonly RefusedWrite[] = []
const listeners = new Set<() => void>()

function set(next: readonly RefusedWrite[]) {
  if (next === writes) return
  writes = next
  for (const listener of [...listeners]) listener()
}

/** The step that `asStep` is running. */
let current: object | null = null
/**
 * The steps and outbox entries that were reverted or deleted. If one of their changes fails later, it is discarded
 * without asking the user.
 */
const withdrawn = new WeakSet<object>()

export const currentStep = () => current

/** Runs a function, and marks all changes that it makes as changes of one step. */
export function asStep<Result>(step: object, run: () => Result): Result {
  const outer = current
  current = step
  try {
    return run()
  } finally {
    current = outer
  }
}

/** Discards failed changes without asking the user. Returns whether there were any. */
function withdraw(matches: (write: RefusedWrite) => boolean): boolean {
  const own = writes.filter(matches)
  if (own.length > 0) set(writes.filter((write) => !own.includes(write)))
  own.forEach(discard)
  return own.length > 0
}

/** Discards the failed changes of a step or outbox entry that has been reverted or deleted. */
export function withdrawRefused(cause: object): boolean {
  withdrawn.add(cause)
  return withdraw(({ entry, step }) => entry === cause || step === cause)
}

function discard({ entry, removeFromScreen }: RefusedWrite) {
  if (entry) removeEntry(entry.id)
  removeFromScreen?.()
}

export function addRefused(write: RefusedWrite): void {
  if ([write.entry, write.step].some((cause) => cause && withdrawn.has(cause))) discard(write)
  // A change that is sent again may fail once more before the user has decided. It must not be listed twice.
  else set([...writes.filter(({ entry }) => !entry || entry.id !== write.entry?.id), write])
}

const isAbout =
  (id: string) =>
  ({ entry }: RefusedWrite) =>
    entry?.target?.() === id

/** Whether the user has yet to decide about a failed change to a row. */
export const isRefused = (rowId: string): boolean => writes.some(isAbout(rowId))

/** Whether the user has yet to decide about a failed change of a step. */
export const isStepRefused = (step: object): boolean => writes.some((write) => write.step === step)

/** Discards the failed changes to a row or page that has been deleted. For a page, also those to its rows. */
export const withdrawTarget = (id: string): boolean =>
  withdraw((write) => isAbout(id)(write) || write.entry?.list.includes(JSON.stringify(id)) === true)

/**
 * Lets the next start ask about failed edits of values that a later edit has changed. Otherwise the next start would
 * send them, and could overwrite what the user did last.
 */
export function askAgainAfter({ target, parts }: OutboxEntry): void {
  const id = target?.()
  const failed = id ? writes.filter(isAbout(id)) : []
  if (failed.length === 0) return
  const edited = new Set(parts?.())
  for (const { entry, reason, retry } of failed)
    if (entry?.parts?.().some((part) => edited.has(part)))
      addEntry(entry, { refusal: reason, isFinal: !retry })
}

/** Stops asking about a failed change, since a later one has saved it as well. */
export const resolveRefused = (entryId: string) => {
  if (writes.some(({ entry }) => entry?.id === entryId))
    set(writes.filter(({ entry }) => entry?.id !== entryId))
}

/** Renders the list of failed changes again after the text of one has changed. */
export const refreshRefused = () => set([...writes])

export function discardRefused(): void {
  const dropped = writes
  set([])
  dropped.forEach(discard)
  for (const { step } of dropped) step?.onDropped?.()
}

/** Removes the failed changes from the screen when the user signs out. At the next sign-in the user is asked again. */
export function leaveRefused(): void {
  leaveAccount()
  const previous = writes
  set([])
  for (const { removeFromScreen } of previous) removeFromScreen?.()
}

/** Sends the failed changes again in the order in which they were made, since later ones may depend on earlier ones. */
export function retryRefused(): void {
  const all = writes
  set(all.filter(({ retry }) => !retry))
  for (const { retry } of all) retry?.()
}

// Several windows may ask about the same stored change. Once the user has decided in one of them, the others stop
// asking. This does not apply to new rows on screen, since the user may have typed in them here.
addEventListener('storage', ({ key, newValue }) => {
  if (newValue === null)
    withdraw(
      ({ entry, removeFromScreen }) =>
        !removeFromScreen && entry !== undefined && storageKeyOf(entry.id) === key,
    )
})

export const useRefused = () =>
  useSyncExternalStore(
    (listener) => {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
    () => writes,
  )
