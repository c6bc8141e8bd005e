import { useEffect, useRef, useState, type SyntheticEvent } from 'react'

/**
 * Clicks in these elements use the selection and must not clear it. Menus are rendered outside of the toolbar that
 * opens them.
 */
const KEEPS_SELECTION = '[role=toolbar], [role=menu]'

/** The text that is selected in a text field. `read` must be the `onSelect` handler of an element around the fields. */
export function useSelectedText() {
  const [text, setText] = useState('')
  const field = useRef<HTMLTextAreaElement>(null)

  useEffect(() => {
    if (!text) return
    const onMouseDown = ({ target }: MouseEvent) => {
      if (!(target instanceof Element && target.closest(KEEPS_SELECTION))) setText('')
    }
    addEventListener('mousedown', onMouseDown, true)
    return () => removeEventListener('mousedown', onMouseDown, true)
  }, [text])

  const read = ({ target }: SyntheticEvent) => {
    if (!(target instanceof HTMLTextAreaElement)) return
    const { value, selectionStart, selectionEnd } = target
    const selected = value.slice(selectionStart, selectionEnd)
    field.current = target
    setText(selected.trim() ? selected : '')
  }
  /** Clears the selection. The caret stays at its end. */
  const clear = () => {
    const end = field.current?.selectionEnd ?? 0
    field.current?.setSelectionRange(end, end)
    setText('')
  }
  return { text, read, clear }
}
