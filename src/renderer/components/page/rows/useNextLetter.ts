import { useEffect, useEffectEvent } from 'react'
import { isComposing, isCovered, takesText } from '@/lib/input/keys'

/** Pressed on the way to a letter, or, as a blank, for the button that has the focus. */
const NO_LETTERS = ['Shift', 'CapsLock', 'AltGraph', 'Dead', ' ']

/**
 * While it waits, hands over the next letter that is typed, wherever the focus is but in a field. Anything else that is
 * done first hands over null.
 */
export function useNextLetter(waits: boolean, onKey: (letter: string | null) => void): void {
  const press = useEffectEvent((event: KeyboardEvent) => {
    const { key, target, ctrlKey, metaKey, altKey } = event
    const isWriting = takesText(target)
    if (isComposing(event) || (NO_LETTERS.includes(key) && !isWriting)) return
    // On a phone the details of a row lie over the page.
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
    if (!waits) return
    const listening = new AbortController()
    const options = { capture: true, signal: listening.signal }
    addEventListener('keydown', (event) => press(event), options)
    addEventListener('pointerdown', () => leave(), options)
    return () => listening.abort()
  }, [waits])
}
