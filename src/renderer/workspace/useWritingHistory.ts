import { useEffect, useEffectEvent, useState } from 'react'
import { flushSync } from 'react-dom'
import { historyKey, isComposing, isCovered, takesText } from '@/lib/input/keys'
import type { Autosave } from './records/autosave'
import type { RecordRow } from './records/types'
import { createWritingHistory, type WritingHistoryOptions } from './records/writingHistory'

interface Options<Row> extends WritingHistoryOptions<Row> {
  /** Selects the fields that the draft is written in. All others have an undo of their own. */
  texts: string
  locked?: boolean
  /** Shows what a step has changed, and puts the caret there. */
  onStep: (before: Row, after: Row) => void
}

/** The draft, with Ctrl+Z, Y and Shift+Z for all that is written in it. */
export function useWritingHistory<Row extends RecordRow>(
  draft: Autosave<Row>,
  options: Options<Row>,
): Autosave<Row> {
  const { texts, locked = false, onStep } = options
  const [history] = useState(() => createWritingHistory(draft, options))
  const press = useEffectEvent((event: KeyboardEvent) => {
    const direction = historyKey(event)
    if (!direction || isComposing(event) || isCovered()) return
    if (takesText(event.target) && !(event.target as Element).matches(texts)) return
    event.preventDefault()
    const step = locked ? null : flushSync(history[direction])
    if (step) onStep(step.before, step.after)
  })
  useEffect(() => {
    const listener = (event: KeyboardEvent) => press(event)
    const begin = () => history.compose(true)
    const end = () => history.compose(false)
    addEventListener('keydown', listener)
    addEventListener('compositionstart', begin)
    addEventListener('compositionend', end)
    return () => {
      removeEventListener('keydown', listener)
      removeEventListener('compositionstart', begin)
      removeEventListener('compositionend', end)
    }
  }, [history])
  return history.draft
}
