import type { KeyboardEvent } from 'react'
import { isComposing } from '@/lib/input/keys'

/** The handlers of an input whose text is written once it is left, by Enter too. */
export const writeOnLeaving = (write: () => void) => ({
  onBlur: write,
  onKeyDown(event: KeyboardEvent<HTMLInputElement>) {
    if (event.key !== 'Enter' || isComposing(event)) return
    // The key would press the button of a question that what was written brings up.
    event.preventDefault()
    event.currentTarget.blur()
  },
})
