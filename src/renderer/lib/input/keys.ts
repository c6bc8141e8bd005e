import type { KeyboardEvent as ReactKeyboardEvent } from 'react'

/**
 * Whether a key belongs to a word that is still being composed (Japanese, Chinese, accents). The Enter that
 * confirms such a word must do nothing else.
 */
export function isComposing(event: KeyboardEvent | ReactKeyboardEvent): boolean {
  const { isComposing: composes } = 'nativeEvent' in event ? event.nativeEvent : event
  // WebKit ends the composition before it sends the key event. Then only the deprecated key code shows it.
  // eslint-disable-next-line @typescript-eslint/no-deprecated
  return composes || event.keyCode === 229
}

/** The key in lower case. On a keyboard for Cyrillic, Greek or the like, it is the Latin letter on the same key. */
export function latinKey({ key, code }: KeyboardEvent): string {
  const letter = key > '~' ? /^Key(.)$/.exec(code)?.[1] : undefined
  return (letter ?? key).toLowerCase()
}

/** Whether Ctrl or Cmd is held. With Alt, some keyboards write characters that way. */
export const isCommand = ({ ctrlKey, metaKey, altKey }: KeyboardEvent) => (ctrlKey || metaKey) && !altKey

/** Whether the keys are the shortcut for undo or redo. */
export function historyKey(event: KeyboardEvent): 'undo' | 'redo' | null {
  if (!isCommand(event)) return null
  const key = latinKey(event)
  if (key !== 'z' && key !== 'y') return null
  return key === 'y' || event.shiftKey ? 'redo' : 'undo'
}

/**
 * A handler that calls `run` on Enter, but not with Shift. The key must not also press a button, such as one of a
 * dialog that `run` opens.
 */
export const onEnter = (run: () => void) => (event: ReactKeyboardEvent) => {
  if (event.key !== 'Enter' || isComposing(event)) return
  event.preventDefault()
  if (!event.shiftKey) run()
}

const LAYERS = ':is([role=dialog], [role=alertdialog], [role=menu])[data-state=open]'

/** Whether a dialog, menu or popover is open, apart from `layer`. Meanwhile the shortcuts of the page are off. */
export function isCovered(layer?: Element | null): boolean {
  return [...document.querySelectorAll(LAYERS)].some((other) => other !== layer)
}

/** Whether an element takes typed text, and needs all keys for that. */
export function takesText(target: EventTarget | null): boolean {
  return (
    target instanceof HTMLElement &&
    (target.matches('input:not([type=range], [type=radio]), textarea, select') || target.isContentEditable)
  )
}
