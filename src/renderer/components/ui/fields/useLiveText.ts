import { useRef, useState } from 'react'
import { writeTyped } from '@/lib/input/writeTyped'

/**
 * A text that is written at every key. `value` is the stored one, which follows a moment later: while the field has the
 * focus it shows its own, or fast typing would lose letters. All writes of one stay in the field bring the same object,
 * so that they are undone together.
 */
export function useLiveText(value: string, onWrite: (text: string, stay: object) => void) {
  const [typed, setTyped] = useState<string | null>(null)
  const stay = useRef({ from: value })
  const pass = (text: string) => writeTyped(() => onWrite(text, stay.current))
  const begin = () => {
    stay.current = { from: value }
  }
  const write = (text: string) => {
    setTyped(text)
    pass(text)
  }
  const end = () => setTyped(null)
  /** Puts back what stood there before. */
  const giveUp = () => {
    const { from } = stay.current
    if (typed !== null && typed !== from) pass(from)
    end()
  }
  return { text: typed ?? value, begin, write, end, giveUp }
}
