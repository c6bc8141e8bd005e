import { useEffect, useEffectEvent, useSyncExternalStore } from 'react'
import { isCovered, takesText } from './keys'

const DRAWER = '[data-drawer]:not([inert])'

let closeInner: (() => void) | null = null
const listeners = new Set<() => void>()

function setInner(close: typeof closeInner) {
  closeInner = close
  for (const listener of [...listeners]) listener()
}

/** While something stands in the place of its page, as a row does on a phone, the way back leads from there to the page. */
export function useInnerBack(isInner: boolean, close: () => void): void {
  const leave = useEffectEvent(close)
  useEffect(() => {
    if (!isInner) return
    setInner(() => leave())
    return () => setInner(null)
  }, [isInner])
}

function subscribe(listener: () => void) {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

/** What the way back does before it leaves the page, if anything. */
export const useInnerWayBack = () => useSyncExternalStore(subscribe, () => closeInner)

/**
 * The browser's way back takes away what lies over the page before it leaves the page, as on a phone; what was typed
 * there is written. Browsers that cannot be asked to stay go back at once.
 */
export function closeOnBack(): void {
  // Not every browser has it.
  const { navigation } = window as Partial<Pick<Window, 'navigation'>>
  navigation?.addEventListener('navigate', (event) => {
    if (event.navigationType !== 'traverse' || !event.cancelable) return
    const isOver = isCovered() || document.querySelector(DRAWER) !== null
    if (!isOver && !closeInner) return
    event.preventDefault()
    if (!isOver) {
      closeInner?.()
      return
    }
    // Small lists hear the key only from within. A text would take back what has just been written.
    let hearer = document.activeElement
    if (hearer instanceof HTMLElement && takesText(hearer)) {
      const { parentElement } = hearer
      hearer.blur()
      hearer = parentElement
    }
    if (!hearer?.isConnected) hearer = document.body
    const { dataset } = document.documentElement
    const { pointer } = dataset
    hearer.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }))
    // No real key was pressed, so rings stay hidden where they were.
    if (pointer !== undefined) dataset['pointer'] = pointer
  })
}
