import type { KeyboardEvent } from 'react'
import { onEnter } from '@/lib/input/keys'
import { afterPress } from '@/lib/input/press'
import { writeTyped } from '@/lib/input/writeTyped'

/** Event handlers for an input that saves its text on blur. Enter blurs it. */
export const saveOnBlur = (write: () => void) => ({
  onBlur: () => afterPress(() => writeTyped(write)),
  onKeyDown: (event: KeyboardEvent<HTMLInputElement>) => onEnter(() => event.currentTarget.blur())(event),
})
