import { useEffect, useEffectEvent, useState } from 'react'
import { flushSync } from 'react-dom'
import { historyKey, isComposing, isCovered, takesText } from '@/lib/input/keys'
import type { Autosave } from './types'
import type { RecordRow } from '../records/types'
import { createWritingHistory, type TextField, type WritingHistoryOptions } from './writingHistory'

interface Options<Row> extends WritingHistoryOptions<Row> {
  /** A selector for the text fields of the draft. All other fields keep the browser's own undo. */
  texts: string
  locked?: boolean
  /**
   * Shows what undo or redo has changed, and puts the caret there. Not called if the text was typed in a field that
   * still exists: then the caret goes back to that field.
   */
  onStep?: (before: Row, after: Row) => void
}

/**
 * The browser's own undo and redo, from its menus or from keys that are pressed outside of the fields. They would
 * change the text that was edited last, wherever that is.
 */
const BROWSER_UNDO: Partial<Record<string, 'undo' | 'redo'>> = { historyUndo: 'undo', historyRedo: 'redo' }

/** Adds undo and redo to a draft, with Ctrl+Z, Ctrl+Y and Ctrl+Shift+Z. */
export function useWritingHistory<Row extends RecordRow>(
  draft: Autosave<Row>,
  options: Options<Row>,
): Autosave<Row> {
  const { texts, locked = false, onStep } = options
  const [history] = useState(() => createWritingHistory(draft, options))
  const undoOrRedo = (direction: 'undo' | 'redo') => {
    const step = locked ? null : flushSync(history[direction])
    if (!step) return
    const { before, after, caret } = step
    if (caret?.field.isConnected) {
      const { field, start, end } = caret
      // A field scrolls to its caret only when it gets the focus.
      field.blur()
      field.setSelectionRange(start, end)
      field.focus()
    } else onStep?.(before, after)
  }
  /** Whether undo and redo belong to something else at the moment, such as a dialog or a field with its own undo. */
  const isElsewhere = () => {
    const place = document.activeElement
    return isCovered() || (takesText(place) && !place?.matches(texts))
  }
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    const direction = historyKey(event)
    if (!direction || isComposing(event) || isElsewhere()) return
    event.preventDefault()
    undoOrRedo(direction)
  })
  const onBeforeInput = useEffectEvent((event: InputEvent) => {
    const field = event.target as TextField
    if (!field.matches(texts)) return
    const direction = BROWSER_UNDO[event.inputType]
    if (!direction) history.rememberCaret(field)
    else {
      event.preventDefault()
      if (!isElsewhere()) undoOrRedo(direction)
    }
  })
  const onInput = useEffectEvent(({ target, inputType }: InputEvent) => {
    const field = target as TextField
    if (field.matches(texts)) history.setInput({ type: inputType, field })
  })
  useEffect(() => {
    const listeners = new AbortController()
    const { signal } = listeners
    addEventListener('keydown', (event) => onKeyDown(event), { signal })
    addEventListener('beforeinput', (event) => onBeforeInput(event), { signal })
    // The fields handle the event between these two listeners, so `history` knows which input their changes come from.
    addEventListener('input', (event) => onInput(event), { signal, capture: true })
    addEventListener('input', () => history.setInput(), { signal })
    addEventListener('compositionstart', () => history.setComposing(true), { signal })
    addEventListener('compositionend', () => history.setComposing(false), { signal })
    return () => listeners.abort()
  }, [history])
  return history.draft
}
