import { useEffect } from 'react'
import { focusedByKey } from '@/lib/input/focusedByKey'
import { takesText } from '@/lib/input/keys'
import { focusRegion, createNearestFocus, createFocusReturn } from './focusReturn'

/** How long other code has to focus something more suitable. */
const GRACE_MS = 100

/** Browsers only remove the focus a moment after the change. */
const SETTLE_MS = 50

/** When the focus inside a dialog is lost, Radix focuses the dialog itself. */
const isLost = (dialog: Element | null) => {
  const { activeElement } = document
  return (
    !activeElement ||
    activeElement === document.body ||
    activeElement === dialog ||
    activeElement.matches(':disabled')
  )
}

function ancestorsOf(element: Element) {
  const found: Element[] = []
  for (let at = element.parentElement; at && at !== document.body; at = at.parentElement) found.push(at)
  return found
}

/**
 * Used once for the whole window: when the focused element is removed or disabled, the focus moves on. For keyboard
 * users it moves to the nearest control. After a click, and from a text field, it moves to the region around the
 * element, where the next key cannot press a button by accident.
 */
export function useKeptFocus(): void {
  useEffect(() => {
    let moveOn = () => {}
    let dialog: Element | null = null
    let timer: ReturnType<typeof setTimeout> | undefined
    let frame = 0
    const recover = () => {
      // Panels that close return the focus in the next frame, however late that is, so this waits for that frame.
      frame = requestAnimationFrame(() => {
        timer = undefined
        if (isLost(dialog)) moveOn()
      })
    }
    const check = () => {
      timer = isLost(dialog) ? setTimeout(recover, GRACE_MS) : undefined
    }
    const changes = new MutationObserver(() => {
      if (timer === undefined) timer = setTimeout(check, SETTLE_MS)
    })
    const watch = (at: Element, byKey: boolean) => {
      const isText = takesText(at)
      // If another page opens, its top gets the focus. That does not apply to elements outside the page, such as the
      // tabs.
      const isOfPage = at.closest('main') !== null
      const address = location.hash
      const createReturn = isOfPage ? createFocusReturn : createNearestFocus
      const toNearest = byKey && !isText ? createReturn(at) : undefined
      const around = ancestorsOf(at)
      const layer = (dialog = at.closest('[role=dialog]'))
      moveOn = () => {
        // The field still exists: the user has left it with Enter.
        if (isText && at.isConnected) return
        // The dialog has replaced its whole content, such as with its next step, and has the focus itself. The user
        // starts at its top.
        const hasOldContent = [at, ...around].some((part) => part !== layer && layer?.contains(part))
        if (layer && document.activeElement === layer && !hasOldContent) return
        toNearest?.()
        // Elements that contain the whole page are left out: from there, Tab would lead to the first button of the
        // window.
        const isRegion = (part: Element) => part.firstElementChild && !part.querySelector('main')
        const places = around.filter((part) => part.matches('main') || isRegion(part))
        const isElsewhere = isOfPage && location.hash !== address
        if (isLost(dialog) && (isElsewhere || !places.some(focusRegion)))
          focusRegion(document.querySelector('main'))
      }
      const attributeFilter = ['disabled', 'inert']
      changes.observe(document.body, { subtree: true, childList: true, attributeFilter })
    }
    const press = ({ target, detail }: MouseEvent) => {
      const button = document.activeElement
      if (button?.matches('button') && target instanceof Node && button.contains(target))
        watch(button, detail === 0)
    }
    const type = () => {
      const at = document.activeElement
      if (at && at !== document.body) watch(at, true)
    }
    const stop = () => {
      changes.disconnect()
      clearTimeout(timer)
      cancelAnimationFrame(frame)
      timer = undefined
    }
    const listening = new AbortController()
    const { signal } = listening
    document.addEventListener('click', press, { signal, capture: true })
    document.addEventListener('keydown', type, { signal, capture: true })
    // The user has gone on elsewhere, or has clicked on an empty area.
    const onFocus = ({ target }: FocusEvent) => {
      if (target === dialog) return
      stop()
      if (target instanceof Element && focusedByKey(target)) watch(target, true)
    }
    document.addEventListener('focusin', onFocus, { signal })
    document.addEventListener('pointerdown', stop, { signal, capture: true })
    return () => {
      listening.abort()
      stop()
    }
  }, [])
}
