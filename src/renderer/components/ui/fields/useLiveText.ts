import { useRef, useState } from 'react'
import { writeTyped } from '@/lib/input/writeTyped'

/**
 * For a text that is saved on every keystroke. The stored `value` follows a moment later, so the field shows its own
 * text while it has the focus: fast typing would lose letters otherwise. Until the field is left, all calls of
 * `onWrite` pass the same object, so that they are undone together.
 */
export function useLiveText(value: string, onWrite: (text: string, undoGroup: object) => void) {
  const [typed, setTyped] = useState<string | null>(null)
  const undoGroup = useRef({ from: value })
  const save = (text: string) => writeTyped(() => onWrite(text, undoGroup.current))
  const begin = () => {
    undoGroup.current = { from: value }
  }
  const write = (text: string) => {
    setTyped(text)
    save(text)
  }
  const end = () => setTyped(null)
  /** Restores the text that the field had when it took the focus. */
  const cancel = () => {
    const { from } = undoGroup.current
    if (typed !== null && typed !== from) save(from)
    end()
  }
  return { text: typed ?? value, begin, write, end, cancel }
}
