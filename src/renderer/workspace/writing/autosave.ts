import { replaceEqualDeep } from '@tanstack/react-query'
import { ApiError } from '@/lib/server/api'
import { randomId } from '@/lib/randomId'
import { isStoredId } from '../records/ids'
import { editOf } from '../records/changes/rowChange'
import type { RecordRow, MutationCallbacks } from '../records/types'
import { isInvalid, isRefusal } from '../records/sending/errors'
import { addDraft, isClosing, replaceEntry } from '../records/sending/outbox'
import { changedFields, newBinding, type Binding, type FailedSave } from './binding'
import { createSaveTimer } from './saveTimer'
import type { Autosave, AutosaveOptions, SaveState } from './types'

const NOTHING_SAVED: SaveState = { savedAt: null, failed: false }

/**
 * Saves a row while the user types in it. Pending saves continue after the editor has closed. If one of them fails
 * then, the user is asked, as for any other change.
 */
export function createAutosave<Row extends RecordRow>(options: AutosaveOptions<Row>): Autosave<Row> {
  const {
    rows,
    id: openedId,
    createEmpty,
    isBlank,
    complete = (stored: Row) => stored,
    survivesDeletion,
    onMove,
  } = options
  let row = openedId === null ? createEmpty() : undefined
  let binding = newBinding(openedId ?? row?.id ?? '', openedId, row)
  binding.isCreated = openedId !== null
  let state = NOTHING_SAVED
  const timer = createSaveTimer(() => save())
  let attached = true
  let removed = false
  const listeners = new Set<() => void>()

  function notify(next = state) {
    if (next.savedAt !== state.savedAt || next.failed !== state.failed) state = next
    for (const listener of [...listeners]) listener()
  }

  const isUnsent = () =>
    row !== undefined && !removed && row !== binding.sent && (binding.isCreated || !isBlank(row))

  /** The row that the next save is based on. */
  const seenBy = (own: Binding<Row>) => (own.sent === own.confirmed ? (own.incomplete ?? own.sent) : own.sent)

  /** The text that is not sent yet, in the outbox. Each save has an entry of its own. */
  const unsent = rows.draftEntry(randomId(), () => {
    const now = row ?? createEmpty()
    if (!binding.isCreated) return { kind: 'create', row: now }
    return editOf(binding.id, changedFields(binding.sent, now), seenBy(binding))
  })
  /** Call this whenever `row` or `binding.sent` has changed. */
  const storeUnsent = () => (isUnsent() ? addDraft(unsent) : replaceEntry(unsent.id))

  const discard = (saves: FailedSave[]) => saves.splice(0).forEach((save) => save.discard())

  /** Called when a save has succeeded or failed. Once no save is pending, it decides what has to be saved next. */
  function settle(own: Binding<Row>, stored?: Row | null) {
    own.pendingCount -= 1
    if (own.pendingCount > 0) return
    const { refused } = own
    own.refused = undefined
    const hasFailed = refused !== undefined || own.failed.length > 0
    if (refused) own.sent = refused.base
    else if (!hasFailed) {
      own.confirmed = own.sent
      own.incomplete = undefined
    }
    storeUnsent()
    if (refused) discard(refused.saves)
    if (own !== binding || removed) {
      discard(own.failed)
      return
    }
    const isUnsaved = hasFailed || row !== own.sent
    if (hasFailed && isLast()) save(true)
    else if (!isUnsaved && rows.rows().length > 0) refresh(rows.rows())
    else if (!timer.isSet()) {
      if (hasFailed) timer.retry()
      else save()
    }
    // An edit of a refused new row has no effect on the server until the user sends the row again. Until then it does
    // not count as saved.
    const isStored = !stored || isStoredId(stored.id)
    notify({ failed: hasFailed || !isStored, savedAt: isUnsaved || !isStored ? null : new Date() })
  }

  /**
   * Whether the editor has closed or the window is closing. A failed save is then not retried here, so the user is
   * asked.
   */
  const isLast = () => !attached || isClosing()

  interface Save<Result> {
    own: Binding<Row>
    /** The row as it was sent before. */
    base: Row | undefined
    send: (callbacks: MutationCallbacks<Result>) => void
    onStored?: (stored: Result) => void
    /** Returns whether to send the same change again. Otherwise its text is sent with the next save. */
    onFailure: (error: unknown) => boolean
  }

  function start<Result extends Row | null>(change: Save<Result>) {
    const { own, base, send, onStored, onFailure } = change
    if (isLast()) {
      send({ onSuccess: onStored })
      return
    }
    own.pendingCount += 1
    send({
      onSuccess(stored) {
        // Before `settle`, which may start another save that changes the id again.
        onStored?.(stored)
        settle(own, stored)
      },
      onError(error, { retry, discard }) {
        const save = { send: () => start({ ...change, send: retry }), discard }
        const isRepeated = own === binding && !removed && onFailure(error)
        if (isRepeated && !own.refused) own.failed.push(save)
        else (own.refused ??= { base, saves: [] }).saves.push(save)
        settle(own)
      },
    })
  }

  function create(own: Binding<Row>, now: Row) {
    const base = own.sent
    own.sent = now
    own.isCreated = true
    start<Row>({
      own,
      base,
      send: (callbacks) => rows.create.mutate(now, callbacks),
      onStored: (stored) => onMove?.(now.id, stored.id),
      onFailure(error) {
        // A text that is too long would be refused again. The row is created with the text that is typed next.
        if (isInvalid(error)) own.isCreated = false
        return own.isCreated
      },
    })
    if (own.from !== now.id) onMove?.(own.from, now.id)
    own.from = now.id
  }

  function update(own: Binding<Row>, now: Row) {
    const [base, patch, seen] = [own.sent, changedFields(own.sent, now), seenBy(own)]
    own.sent = now
    start<Row | null>({
      own,
      base,
      send: (callbacks) => rows.update.mutate({ id: own.id, patch, seen }, callbacks),
      onFailure(error) {
        if (error instanceof ApiError && error.status === 404) {
          // Somebody has deleted the row. It is saved as a new one, with what has been typed since.
          row = { ...(row ?? now), id: randomId('tmp-') }
          binding = newBinding(row.id, rows.ids.current(own.id))
          timer.flush()
        }
        // Without a response, the server may have the change already. It recognises the same one, but would merge
        // another one with it.
        return !isRefusal(error)
      },
    })
  }

  /** Continues with a new row after the old one has been deleted. */
  function startNewRow(next: Row) {
    const id = rows.ids.current(binding.id)
    discard(binding.failed)
    row = next
    binding = newBinding(row.id, null, row)
    notify(NOTHING_SAVED)
    if (attached) onMove?.(id, null)
  }

  /** Saves the latest edits. Waits for a pending save first, unless there is no time for that. */
  function save(isUrgent = false) {
    timer.clear()
    const isReady = () => !removed && (isUrgent || binding.pendingCount === 0)
    while (isReady() && row && (row !== binding.sent || binding.failed.length > 0)) {
      if (isBlank(row)) {
        if (!binding.isCreated) break
        rows.delete.mutate(rows.ids.current(binding.id))
        startNewRow(createEmpty(row))
      } else if (binding.failed.length > 0) binding.failed.splice(0).forEach(({ send }) => send())
      else if (binding.isCreated) update(binding, row)
      else create(binding, row)
    }
    storeUnsent()
  }

  function refresh(all: readonly Row[]) {
    if (removed || !binding.isCreated || binding.pendingCount > 0) return
    if (row !== binding.sent || binding.failed.length > 0) return
    const stored = all.find(({ id }) => id === rows.ids.current(binding.id))
    // The user has sent the refused new row again, and it is stored now.
    if (state.failed && stored && isStoredId(stored.id)) notify({ failed: false, savedAt: new Date() })
    if (survivesDeletion && row && !stored) {
      startNewRow({ ...row, id: randomId('tmp-') })
      return
    }
    const completed = stored && complete(stored)
    // Equal values keep their identity, so that they are not rendered again.
    const next = completed && replaceEqualDeep<Row>(row, completed)
    binding.incomplete = completed === stored ? undefined : stored
    if (next === row) return
    row = binding.confirmed = binding.sent = next
    notify()
  }

  const flush = () => save(true)
  /** The user may continue in another window, which should show the latest text. */
  const onBlur = () => save()
  refresh(rows.rows())
  return {
    row: () => row,
    state: () => state,
    subscribe(listener) {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
    edit(patch) {
      if (!row || removed) return
      row = { ...row, ...(typeof patch === 'function' ? patch(row) : patch) }
      timer.schedule()
      storeUnsent()
      notify({ ...state, savedAt: null })
    },
    flush,
    refresh,
    is(id) {
      if (!binding.isCreated) return id === binding.from
      return id !== null && rows.ids.current(id) === rows.ids.current(binding.id)
    },
    attach() {
      attached = true
      addEventListener('pagehide', flush)
      addEventListener('blur', onBlur)
      return () => {
        attached = false
        removeEventListener('pagehide', flush)
        removeEventListener('blur', onBlur)
        flush()
      }
    },
    remove() {
      removed = true
      timer.clear()
      storeUnsent()
      discard(binding.failed)
      if (binding.isCreated) rows.delete.mutate(binding.id)
    },
  }
}
