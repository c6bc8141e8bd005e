import { useEffect, useEffectEvent, useSyncExternalStore } from 'react'
import { isCovered, takesText } from './keys'

const DRAWER = '[data-drawer]:not([inert])'

let closeInner: (() => void) | null = null
const listeners = new Set<() => void>()

function setInner(close: typeof closeInner) {
  closeInner = close
  for (const listener of [...listeners]) listener()
}

/**
 * While `isInner` is true, going back calls `close` instead of leaving the page. For a row that takes the place of its
 * page, as on a phone.
 */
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

/** What going back does before it leaves the page, or null. */
export const useInnerWayBack = () => useSyncExternalStore(subscribe, () => closeInner)

/**
 * Makes the browser's back button close dialogs, menus and drawers before it leaves the page, as on a phone. Text that
 * was typed there is saved. Where a browser cannot cancel the navigation, the page is left at once.
 */
export function closeOnBack(): void {
  // Not every browser has the Navigation API.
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
    // Lists in popovers only handle Escape when the focus is inside, so the event is dispatched there. A text field is
    // left first, which saves its text: Escape would discard it.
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
    // The event has removed `data-pointer`. No real key was pressed, so it is restored and focus rings stay hidden.
    if (pointer !== undefined) dataset['pointer'] = pointer
  })
}
