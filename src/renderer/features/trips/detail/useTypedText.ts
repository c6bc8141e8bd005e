import { useEffect, useEffectEvent, useRef, useState } from 'react'

/**
 * A text that is written once its field is left, or goes: a page that is left by a key takes its fields along before
 * they can lose the focus. A stored text that changes meanwhile takes the place of what was typed.
 */
export function useTypedText(stored: string, write: (text: string) => void) {
  const [typed, setTyped] = useState({ text: stored, over: stored })
  const text = typed.over === stored ? typed.text : stored
  // A field may go because it was left, and then has written already.
  const waits = useRef(false)
  const report = () => {
    if (waits.current && text !== stored) write(text)
    waits.current = false
  }
  const rescue = useEffectEvent(report)
  useEffect(() => () => rescue(), [])
  return {
    text,
    type: (next: string) => {
      waits.current = true
      setTyped({ text: next, over: stored })
    },
    commit: () => {
      setTyped({ text: stored, over: stored })
      report()
    },
  }
}
