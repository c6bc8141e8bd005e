import { useEffect, useEffectEvent, useState } from 'react'

/**
 * A text that is written once its field is left, or goes: a page that is left by a key takes its fields along before
 * they can lose the focus. A stored text that changes meanwhile takes the place of what was typed.
 */
export function useTypedText(stored: string, write: (text: string) => void) {
  const [typed, setTyped] = useState({ text: stored, over: stored })
  const text = typed.over === stored ? typed.text : stored
  const commit = () => {
    setTyped({ text: stored, over: stored })
    if (text !== stored) write(text)
  }
  const rescue = useEffectEvent(() => {
    if (text !== stored) write(text)
  })
  useEffect(() => () => rescue(), [])
  return { text, type: (next: string) => setTyped({ text: next, over: stored }), commit }
}
