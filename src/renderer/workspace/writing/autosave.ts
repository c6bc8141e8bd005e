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
 * Keeps what is typed into a row until the server has it. It outlives its editor: what is under way carries on, and
 * what is refused by then is left to the user like any other change.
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

  /** Ends one change; the last one decides whether everything has arrived. */
  function settle(own: Binding<Row>, taken: boolean, stored?: Row | null) {
    own.open -= 1
    own.lost ||= !taken
    if (own.open > 0) return
    const { lost } = own
    own.lost = false
    // What came after a lost change was made on top of it, so all of it goes again.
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
    // Changes to a new row that was refused go with it, whenever the user has it sent again.
    const isMade = !stored || isStoredId(stored.id)
    tell({ failed: lost || !isMade, savedAt: waits || !isMade ? null : new Date() })
  }

  /** Nobody is there to try again: what is refused from now on is left to the user. */
  const isLast = () => !attached || isClosing()

  /** `retry` gets what sends the same change again. */
  const callbacksOf = <Result extends Row | null>(
    own: Binding<Row>,
    onStored: (stored: Result) => void,
    retry: (error: unknown, again: (callbacks?: MutationCallbacks<Result>) => void) => void,
  ): MutationCallbacks<Result> => {
    if (isLast()) return { onSuccess: onStored }
    own.open += 1
    return {
      onSuccess(stored) {
        // What is saved next may move the row once more.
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
          // Words that are too long have made no row, and would not the next time. Those that follow make it.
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
      // Somebody has deleted the row. What was typed into it since makes a new one.
      row = { ...(row ?? now), id: randomId('tmp-') }
      binding = newBinding(row.id, rows.ids.current(own.id))
      timer.flush()
    }
    rows.update.mutate(
      { id: own.id, patch, seen },
      callbacksOf<Row | null>(own, () => undefined, retry),
    )
  }

  /** The row is gone, and the next words make another one. */
  function beginAnew(next: Row) {
    const id = rows.ids.current(binding.id)
    row = next
    binding = newBinding(row.id, null, row)
    tell(NOTHING_SAVED)
    if (attached) onMove?.(id, null)
  }

  /** One change at a time, unless there is no time left. */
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
    // The user has had the refused new row sent again.
    if (state.failed && stored && isStoredId(stored.id)) tell({ failed: false, savedAt: new Date() })
    if (outlives && row && !stored) {
      beginAnew({ ...row, id: randomId('tmp-') })
      return
    }
    const whole = stored && complete(stored)
    // What says the same stays the same object, and is not drawn again.
    const next = whole && replaceEqualDeep<Row>(row, whole)
    binding.bare = whole === stored ? undefined : stored
    if (next === row) return
    row = binding.known = binding.sent = next
    tell()
  }

  const flush = () => save(true)
  /** Somebody may go on in another window. */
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
