import { useRef, useState } from 'react'
import { isKeyboardInUse } from '@/lib/input/focusedByKey'
import { createFocusReturn } from './focusReturn'

type OutsideEvent = CustomEvent<{ originalEvent: Event }>

/**
 * For panels without a Radix trigger: returns the focus when the panel closes, to `trigger()` or else to the element
 * that had it before. It does not if the user has clicked somewhere else. A press on the trigger does not count as
 * outside, since the trigger closes the panel itself.
 */
export function useFocusReturn(trigger: () => Element | null) {
  const [before] = useState(() => document.activeElement)
  const [focusNearest] = useState(() => createFocusReturn(trigger() ?? before))
  const hasClickedOutside = useRef(false)
  const returnFocus = () => {
    const origin = trigger() ?? before
    if (origin instanceof HTMLElement) origin.focus()
    // The trigger may have been removed by the choice. Only keyboard users then get the nearest control: after a click
    // no focus ring is visible, and the next key would press that control by accident.
    if (document.activeElement !== origin && isKeyboardInUse()) focusNearest()
  }
  return {
    returnFocus,
    handlers: {
      onInteractOutside(event: OutsideEvent) {
        if (event.defaultPrevented) return
        if (event.target instanceof Node && trigger()?.contains(event.target)) event.preventDefault()
        else hasClickedOutside.current = true
      },
      onCloseAutoFocus(event: Event) {
        event.preventDefault()
        if (!hasClickedOutside.current && document.activeElement === document.body) returnFocus()
        hasClickedOutside.current = false
      },
    },
  }
}
