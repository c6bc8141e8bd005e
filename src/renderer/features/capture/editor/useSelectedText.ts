import { useEffect, useRef, useState, type SyntheticEvent } from 'react'

/** Presses in here use the selection; menus stand outside the bar that opens them. */
const USERS = '[role=toolbar], [role=menu]'

/** The text that is selected in the fields which `read` listens to. */
export function useSelectedText() {
  const [text, setText] = useState('')
  const field = useRef<HTMLTextAreaElement>(null)

  useEffect(() => {
    if (!text) return
    const press = ({ target }: MouseEvent) => {
      if (!(target instanceof Element && target.closest(USERS))) setText('')
    }
    addEventListener('mousedown', press, true)
    return () => removeEventListener('mousedown', press, true)
  }, [text])

  const read = ({ target }: SyntheticEvent) => {
    if (!(target instanceof HTMLTextAreaElement)) return
    const { value, selectionStart, selectionEnd } = target
    const selected = value.slice(selectionStart, selectionEnd)
    field.current = target
    setText(selected.trim() ? selected : '')
  }
  /** The caret stays at the end of what was selected. */
  const drop = () => {
    const end = field.current?.selectionEnd ?? 0
    field.current?.setSelectionRange(end, end)
    setText('')
  }
  return { text, read, drop }
}
