import { useEffect, useEffectEvent, useState } from 'react'
import { flushSync } from 'react-dom'
import { historyKey, isComposing, isCovered, takesText } from '@/lib/input/keys'
import type { Autosave } from './types'
import type { RecordRow } from '../records/types'
import { createWritingHistory, type TextField, type WritingHistoryOptions } from './writingHistory'

interface Options<Row> extends WritingHistoryOptions<Row> {
  /** Selects the fields that the draft is written in. All others have an undo of their own. */
  texts: string
  locked?: boolean
  /** Shows what a step has changed, and puts the caret there. Not asked where that was typed in a field that still stands. */
  onStep?: (before: Row, after: Row) => void
}

/** What the browser's own menus ask for, and keys that are pressed elsewhere: its undo goes for the last text, wherever that is. */
const MENU: Partial<Record<string, 'undo' | 'redo'>> = { historyUndo: 'undo', historyRedo: 'redo' }

/** The draft, with Ctrl+Z, Y and Shift+Z for all that is written in it. */
export function useWritingHistory<Row extends RecordRow>(
  draft: Autosave<Row>,
  options: Options<Row>,
): Autosave<Row> {
  const { texts, locked = false, onStep } = options
  const [history] = useState(() => createWritingHistory(draft, options))
  const take = (direction: 'undo' | 'redo') => {
    const step = locked ? null : flushSync(history[direction])
    if (!step) return
    const { before, after, caret } = step
    if (caret?.field.isConnected) {
      const { field, start, end } = caret
      // Only a field that gets the focus scrolls to its caret.
      field.blur()
      field.setSelectionRange(start, end)
      field.focus()
    } else onStep?.(before, after)
  }
  /** Whether the keys belong to something else, such as a dialog or a field with an undo of its own. */
  const isElsewhere = () => {
    const place = document.activeElement
    return isCovered() || (takesText(place) && !place?.matches(texts))
  }
  const press = useEffectEvent((event: KeyboardEvent) => {
    const direction = historyKey(event)
    if (!direction || isComposing(event) || isElsewhere()) return
    event.preventDefault()
    take(direction)
  })
  const write = useEffectEvent((event: InputEvent) => {
    const field = event.target as TextField
    if (!field.matches(texts)) return
    const direction = MENU[event.inputType]
    if (!direction) history.expect(field)
    else {
      event.preventDefault()
      if (!isElsewhere()) take(direction)
    }
  })
  const hear = useEffectEvent(({ target, inputType }: InputEvent) => {
    const field = target as TextField
    if (field.matches(texts)) history.hear({ type: inputType, field })
  })
  useEffect(() => {
    const listeners = new AbortController()
    const { signal } = listeners
    addEventListener('keydown', (event) => press(event), { signal })
    addEventListener('beforeinput', (event) => write(event), { signal })
    // The fields hear of it in between.
    addEventListener('input', (event) => hear(event), { signal, capture: true })
    addEventListener('input', () => history.hear(), { signal })
    addEventListener('compositionstart', () => history.compose(true), { signal })
    addEventListener('compositionend', () => history.compose(false), { signal })
    return () => listeners.abort()
  }, [history])
  return history.draft
}
