import { replaceEqualDeep } from '@tanstack/react-query'
import { ApiError } from '@/lib/server/api'
import { randomId } from '@/lib/ids'
import { isStoredId } from '../records/ids'
import type { RecordRow, MutationCallbacks } from '../records/types'
import { isInvalid } from '../records/sending/errors'
import { isClosing } from '../records/sending/outbox'
import { changes, newBinding, type Binding } from './binding'
import { createSaveTimer } from './saveTimer'
import type { Autosave, AutosaveOptions, SaveState } from './types'

const NOTHING_SAVED: SaveState = { savedAt: null, failed: false }

/**
 * Saves a row while the user types in it. Pending saves continue after the editor has closed. If one of them fails
 * then, the user is asked, as for any other change.
 */
export function createAutosave<Row extends RecordRow>(options: AutosaveOptions<Row>): Autosave<Row> {
  const { rows, id: openedId, fresh, isBlank, complete = (stored: Row) => stored, outlives, onMove } = options
  let row = openedId === null ? fresh() : undefined
  let binding = newBinding(openedId ?? row?.id ?? '', openedId, row)
  binding.made = openedId !== null
  let state = NOTHING_SAVED
  const timer = createSaveTimer(() => save())
  let attached = true
  let removed = false
  const listeners = new Set<() => void>()

  function tell(next = state) {
    if (next.savedAt !== state.savedAt || next.failed !== state.failed) state = next
    for (const listener of [...listeners]) listener()
  }

  /** Called when a save has succeeded or failed. Once no save is pending, it decides what has to be saved next. */
  function settle(own: Binding<Row>, taken: boolean, stored?: Row | null) {
    own.open -= 1
    own.lost ||= !taken
    if (own.open > 0) return
    const { lost } = own
    own.lost = false
    // Later saves were based on the failed one, so all of their changes are sent again.
    if (lost) own.sent = own.known
    else {
      own.known = own.sent
      own.bare = undefined
    }
    if (own !== binding || removed) return
    const waits = row !== own.sent
    if (lost && isLast()) save(true)
    else if (!waits && rows.rows().length > 0) refresh(rows.rows())
    else if (!timer.isSet()) {
      if (lost) timer.retry()
      else save()
    }
    // An edit of a new row that was refused has no effect on the server until the user sends the row again. Until then
    // it does not count as saved.
    const isMade = !stored || isStoredId(stored.id)
    tell({ failed: lost || !isMade, savedAt: waits || !isMade ? null : new Date() })
  }

  /**
   * Whether the editor has closed or the window is closing. A failed save is then not retried here, so the user is
   * asked.
   */
  const isLast = () => !attached || isClosing()

  /** `retry` is called when the save fails. Its second argument sends the same change again. */
  const callbacksOf = <Result extends Row | null>(
    own: Binding<Row>,
    onStored: (stored: Result) => void,
    retry: (error: unknown, again: (callbacks?: MutationCallbacks<Result>) => void) => void,
  ): MutationCallbacks<Result> => {
    if (isLast()) return { onSuccess: onStored }
    own.open += 1
    return {
      onSuccess(stored) {
        // Before `settle`, which may start another save that changes the id again.
        onStored(stored)
        settle(own, true, stored)
      },
      onError(error, again) {
        if (own === binding && !removed) retry(error, again)
        settle(own, false)
      },
    }
  }

  function make(own: Binding<Row>, now: Row) {
    const { first, send } = own.remake ?? {
      first: now,
      send: (callbacks: MutationCallbacks<Row>) => rows.create.mutate(now, callbacks),
    }
    own.remake = undefined
    own.sent = first
    own.made = true
    send(
      callbacksOf<Row>(
        own,
        (stored) => onMove?.(first.id, stored.id),
        (error, again) => {
          // A text that is too long would be refused again. The row is created with the text that is typed next.
          if (isInvalid(error)) own.made = false
          else own.remake = { first, send: again }
        },
      ),
    )
    if (own.from !== first.id) onMove?.(own.from, first.id)
    own.from = first.id
  }

  function update(own: Binding<Row>, now: Row) {
    const patch = changes(own.sent, now)
    const seen = own.sent === own.known ? (own.bare ?? own.sent) : own.sent
    own.sent = now
    const retry = (error: unknown) => {
      if (!(error instanceof ApiError) || error.status !== 404) return
      // Somebody has deleted the row. It is saved as a new one, with what has been typed since.
      row = { ...(row ?? now), id: randomId('tmp-') }
      binding = newBinding(row.id, rows.ids.current(own.id))
      timer.flush()
    }
    rows.update.mutate(
      { id: own.id, patch, seen },
      callbacksOf<Row | null>(own, () => undefined, retry),
    )
  }

  /** Continues with a new row after the old one has been deleted. */
  function beginAnew(next: Row) {
    const id = rows.ids.current(binding.id)
    row = next
    binding = newBinding(row.id, null, row)
    tell(NOTHING_SAVED)
    if (attached) onMove?.(id, null)
  }

  /** Saves the latest edits. Waits for a pending save first, unless there is no time for that. */
  function save(hurry = false) {
    timer.clear()
    while (!removed && row && row !== binding.sent && (hurry || binding.open === 0)) {
      if (isBlank(row)) {
        if (!binding.made) return
        rows.delete.mutate(rows.ids.current(binding.id))
        beginAnew(fresh(row))
      } else if (binding.made && !binding.remake) update(binding, row)
      else make(binding, row)
    }
  }

  function refresh(all: readonly Row[]) {
    if (removed || !binding.made || binding.open > 0 || row !== binding.sent) return
    const stored = all.find(({ id }) => id === rows.ids.current(binding.id))
    // The user has sent the refused new row again, and it is stored now.
    if (state.failed && stored && isStoredId(stored.id)) tell({ failed: false, savedAt: new Date() })
    if (outlives && row && !stored) {
      beginAnew({ ...row, id: randomId('tmp-') })
      return
    }
    const whole = stored && complete(stored)
    // Equal values keep their identity, so that they are not rendered again.
    const next = whole && replaceEqualDeep<Row>(row, whole)
    binding.bare = whole === stored ? undefined : stored
    if (next === row) return
    row = binding.known = binding.sent = next
    tell()
  }

  const flush = () => save(true)
  /** The user may continue in another window, which should show the latest text. */
  const leave = () => save()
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
      timer.write()
      tell({ ...state, savedAt: null })
    },
    flush,
    refresh,
    is(id) {
      if (!binding.made) return id === binding.from
      return id !== null && rows.ids.current(id) === rows.ids.current(binding.id)
    },
    attach() {
      attached = true
      addEventListener('pagehide', flush)
      addEventListener('blur', leave)
      return () => {
        attached = false
        removeEventListener('pagehide', flush)
        removeEventListener('blur', leave)
        flush()
      }
    },
    remove() {
      removed = true
      timer.clear()
      if (binding.made) rows.delete.mutate(binding.id)
    },
  }
}
