import type { KeyboardEvent } from 'react'
import { onEnter } from '@/lib/input/keys'
import { afterPress } from '@/lib/input/press'
import { writeTyped } from '@/lib/input/writeTyped'

/** The handlers of an input whose text is written once it is left, by Enter too. */
export const writeOnLeaving = (write: () => void) => ({
  onBlur: () => afterPress(() => writeTyped(write)),
  onKeyDown: (event: KeyboardEvent<HTMLInputElement>) => onEnter(() => event.currentTarget.blur())(event),
})
