import { useEffect, useEffectEvent } from 'react'
import { isComposing, isCovered, takesText } from '@/lib/input/keys'

/** Keys that don't end the wait: some precede a letter, and the space bar may press the focused button. */
const IGNORED_KEYS = ['Shift', 'CapsLock', 'AltGraph', 'Dead', ' ']

/**
 * While `isWaiting` is true, calls `onKey` with the next letter that is typed outside of a field, or with null if the
 * user does anything else first.
 */
export function useNextLetter(isWaiting: boolean, onKey: (letter: string | null) => void): void {
  const press = useEffectEvent((event: KeyboardEvent) => {
    const { key, target, ctrlKey, metaKey, altKey } = event
    const isWriting = takesText(target)
    if (isComposing(event) || (IGNORED_KEYS.includes(key) && !isWriting)) return
    // The detail panel does not count as a layer, although it covers the page on a phone.
    const isElsewhere = isWriting || isCovered(document.querySelector('[data-panel]'))
    if (key.length > 1 || ctrlKey || metaKey || altKey || isElsewhere) {
      onKey(null)
      return
    }
    event.preventDefault()
    event.stopPropagation()
    onKey(key)
  })
  const leave = useEffectEvent(() => onKey(null))
  useEffect(() => {
    if (!isWaiting) return
    const listening = new AbortController()
    const options = { capture: true, signal: listening.signal }
    addEventListener('keydown', (event) => press(event), options)
    addEventListener('pointerdown', () => leave(), options)
    return () => listening.abort()
  }, [isWaiting])
}
