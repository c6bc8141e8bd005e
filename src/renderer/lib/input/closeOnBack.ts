import { useEffect, useEffectEvent, useSyncExternalStore } from 'react'
import { isCovered, takesText } from './keys'

const DRAWER = '[data-drawer]:not([inert])'

let backHandler: (() => void) | null = null
const listeners = new Set<() => void>()

function setBackHandler(close: typeof backHandler) {
  backHandler = close
  for (const listener of [...listeners]) listener()
}

/**
 * While `isActive` is true, going back calls `close` instead of leaving the page. For a row that takes the place of its
 * page, as on a phone.
 */
export function useBackHandler(isActive: boolean, close: () => void): void {
  const onBack = useEffectEvent(close)
  useEffect(() => {
    if (!isActive) return
    setBackHandler(() => onBack())
    return () => setBackHandler(null)
  }, [isActive])
}

function subscribe(listener: () => void) {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

/** What going back does before it leaves the page, or null. */
export const useActiveBackHandler = () => useSyncExternalStore(subscribe, () => backHandler)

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
    if (!isOver && !backHandler) return
    event.preventDefault()
    if (!isOver) {
      backHandler?.()
      return
    }
    // Lists in popovers only handle Escape when the focus is inside, so the event is dispatched there. A text field is
    // left first, which saves its text: Escape would discard it.
    let target = document.activeElement
    if (target instanceof HTMLElement && takesText(target)) {
      const { parentElement } = target
      target.blur()
      target = parentElement
    }
    if (!target?.isConnected) target = document.body
    const { dataset } = document.documentElement
    const { pointer } = dataset
    target.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }))
    // The event has removed `data-pointer`. No real key was pressed, so it is restored and focus rings stay hidden.
    if (pointer !== undefined) dataset['pointer'] = pointer
  })
}
