import { replaceEqualDeep } from '@tanstack/react-query'
import { ApiError } from '@/lib/server/api'
import { randomId } from '@/lib/randomId'
import { isStoredId } from '../records/ids'
import type { RecordRow, MutationCallbacks } from '../records/types'
import { isInvalid } from '../records/sending/errors'
import { isClosing } from '../records/sending/outbox'
import { changedFields, newBinding, type Binding } from './binding'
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

  /** Called when a save has succeeded or failed. Once no save is pending, it decides what has to be saved next. */
  function settle(own: Binding<Row>, succeeded: boolean, stored?: Row | null) {
    own.pendingCount -= 1
    own.hasFailed ||= !succeeded
    if (own.pendingCount > 0) return
    const { hasFailed } = own
    own.hasFailed = false
    // Later saves were based on the failed one, so all of their changes are sent again.
    if (hasFailed) own.sent = own.confirmed
    else {
      own.confirmed = own.sent
      own.incomplete = undefined
    }
    if (own !== binding || removed) return
    const hasNewEdits = row !== own.sent
    if (hasFailed && isLast()) save(true)
    else if (!hasNewEdits && rows.rows().length > 0) refresh(rows.rows())
    else if (!timer.isSet()) {
      if (hasFailed) timer.retry()
      else save()
    }
    // An edit of a refused new row has no effect on the server until the user sends the row again. Until then it does
    // not count as saved.
    const isStored = !stored || isStoredId(stored.id)
    notify({ failed: hasFailed || !isStored, savedAt: hasNewEdits || !isStored ? null : new Date() })
  }

  /**
   * Whether the editor has closed or the window is closing. A failed save is then not retried here, so the user is
   * asked.
   */
  const isLast = () => !attached || isClosing()

  /** `onFailure` is called when the save fails. Its second argument sends the same change again. */
  const callbacksOf = <Result extends Row | null>(
    own: Binding<Row>,
    onStored: (stored: Result) => void,
    onFailure: (error: unknown, retry: (callbacks?: MutationCallbacks<Result>) => void) => void,
  ): MutationCallbacks<Result> => {
    if (isLast()) return { onSuccess: onStored }
    own.pendingCount += 1
    return {
      onSuccess(stored) {
        // Before `settle`, which may start another save that changes the id again.
        onStored(stored)
        settle(own, true, stored)
      },
      onError(error, retry) {
        if (own === binding && !removed) onFailure(error, retry)
        settle(own, false)
      },
    }
  }

  function create(own: Binding<Row>, now: Row) {
    const { first, send } = own.retryCreate ?? {
      first: now,
      send: (callbacks: MutationCallbacks<Row>) => rows.create.mutate(now, callbacks),
    }
    own.retryCreate = undefined
    own.sent = first
    own.isCreated = true
    send(
      callbacksOf<Row>(
        own,
        (stored) => onMove?.(first.id, stored.id),
        (error, retry) => {
          // A text that is too long would be refused again. The row is created with the text that is typed next.
          if (isInvalid(error)) own.isCreated = false
          else own.retryCreate = { first, send: retry }
        },
      ),
    )
    if (own.from !== first.id) onMove?.(own.from, first.id)
    own.from = first.id
  }

  function update(own: Binding<Row>, now: Row) {
    const patch = changedFields(own.sent, now)
    const seen = own.sent === own.confirmed ? (own.incomplete ?? own.sent) : own.sent
    own.sent = now
    const onFailure = (error: unknown) => {
      if (!(error instanceof ApiError) || error.status !== 404) return
      // Somebody has deleted the row. It is saved as a new one, with what has been typed since.
      row = { ...(row ?? now), id: randomId('tmp-') }
      binding = newBinding(row.id, rows.ids.current(own.id))
      timer.flush()
    }
    rows.update.mutate(
      { id: own.id, patch, seen },
      callbacksOf<Row | null>(own, () => undefined, onFailure),
    )
  }

  /** Continues with a new row after the old one has been deleted. */
  function startNewRow(next: Row) {
    const id = rows.ids.current(binding.id)
    row = next
    binding = newBinding(row.id, null, row)
    notify(NOTHING_SAVED)
    if (attached) onMove?.(id, null)
  }

  /** Saves the latest edits. Waits for a pending save first, unless there is no time for that. */
  function save(isUrgent = false) {
    timer.clear()
    while (!removed && row && row !== binding.sent && (isUrgent || binding.pendingCount === 0)) {
      if (isBlank(row)) {
        if (!binding.isCreated) return
        rows.delete.mutate(rows.ids.current(binding.id))
        startNewRow(createEmpty(row))
      } else if (binding.isCreated && !binding.retryCreate) update(binding, row)
      else create(binding, row)
    }
  }

  function refresh(all: readonly Row[]) {
    if (removed || !binding.isCreated || binding.pendingCount > 0 || row !== binding.sent) return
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
      if (binding.isCreated) rows.delete.mutate(binding.id)
    },
  }
}
