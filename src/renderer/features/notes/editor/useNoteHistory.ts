import { useEffect, useEffectEvent, useState } from 'react'
import { flushSync } from 'react-dom'
import { historyKey, isComposing, isCovered, takesText } from '@/lib/input/keys'
import type { Autosave } from '@/workspace/records/autosave'
import type { Note } from '../model'
import { placeCaret } from './blocks/placeCaret'
import { createNoteHistory } from './noteHistory'

/** The title, the text of a block and the cell of a table. Any other field has an undo of its own. */
const TEXTS = '[data-block], [data-row]'

/** The draft, with Ctrl+Z, Y and Shift+Z for all that is written in it. `onSheet` shows the sheet that changes. */
export function useNoteHistory(
  draft: Autosave<Note>,
  locked: boolean,
  onSheet: (id: string) => void,
): Autosave<Note> {
  const [history] = useState(() => createNoteHistory(draft))
  const press = useEffectEvent((event: KeyboardEvent) => {
    const direction = historyKey(event)
    if (!direction || isComposing(event) || isCovered()) return
    if (takesText(event.target) && !(event.target as Element).matches(TEXTS)) return
    event.preventDefault()
    if (locked) return
    const place = flushSync(() => {
      const changed = history[direction]()
      if (changed?.sheetId) onSheet(changed.sheetId)
      return changed
    })
    if (place?.caret) placeCaret(place.caret)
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
