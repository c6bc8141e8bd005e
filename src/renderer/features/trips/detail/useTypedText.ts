import { writeTyped } from '@/lib/input/writeTyped'
import { useEffect, useEffectEvent, useRef, useState } from 'react'

/**
 * A text that is written once its field is left, or goes: a page that is left by a key takes its fields along before
 * they can lose the focus. A stored text that changes meanwhile, such as by a refusal, shows once nobody types any more.
 */
export function useTypedText(stored: string, write: (text: string) => void) {
  const [typed, setTyped] = useState<{ text: string; over: string } | null>(null)
  const text = typed?.text ?? stored
  // A field may go because it was left, and then has written already.
  const waits = useRef(false)
  const report = () => {
    if (waits.current && text !== typed?.over && text !== stored) writeTyped(() => write(text))
    waits.current = false
  }
  const rescue = useEffectEvent(report)
  useEffect(() => () => rescue(), [])
  return {
    text,
    type: (next: string) => {
      waits.current = true
      setTyped({ text: next, over: typed?.over ?? stored })
    },
    commit: () => {
      setTyped(null)
      report()
    },
  }
}
