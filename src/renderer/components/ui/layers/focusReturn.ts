import { useRef, useState } from 'react'
import { isKeyboardInUse } from '@/lib/input/focusedByKey'
import { wayBackTo } from './focusPlace'

type OutsideEvent = CustomEvent<{ originalEvent: Event }>

/**
 * Gives the focus back when a panel closes whose trigger is not the primitive's own: to that trigger, or to where the
 * focus was, but not when the user has turned to something else. A press on the trigger is the trigger's own matter.
 */
export function useFocusReturn(trigger: () => Element | null) {
  const [before] = useState(() => document.activeElement)
  const [wayBack] = useState(() => wayBackTo(trigger() ?? before))
  const elsewhere = useRef(false)
  const giveBack = () => {
    const origin = trigger() ?? before
    if (origin instanceof HTMLElement) origin.focus()
    // What was chosen may have taken it away. Whoever has clicked sees no ring, and would press unseen what stands near.
    if (document.activeElement !== origin && isKeyboardInUse()) wayBack()
  }
  return {
    giveBack,
    handlers: {
      onInteractOutside(event: OutsideEvent) {
        if (event.defaultPrevented) return
        if (event.target instanceof Node && trigger()?.contains(event.target)) event.preventDefault()
        else elsewhere.current = true
      },
      onCloseAutoFocus(event: Event) {
        event.preventDefault()
        if (!elsewhere.current && document.activeElement === document.body) giveBack()
        elsewhere.current = false
      },
    },
  }
}
