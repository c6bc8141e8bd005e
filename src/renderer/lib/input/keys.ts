import type { KeyboardEvent as ReactKeyboardEvent } from 'react'

/**
 * Whether a key belongs to a word that is still being composed (Japanese, Chinese, accents). The Enter that
 * confirms such a word must do nothing else.
 */
export function isComposing(event: KeyboardEvent | ReactKeyboardEvent): boolean {
  const { isComposing: composes } = 'nativeEvent' in event ? event.nativeEvent : event
  // WebKit ends the composition before it reports the key; the old code is then the only sign.
  // eslint-disable-next-line @typescript-eslint/no-deprecated
  return composes || event.keyCode === 229
}

/** The key in lower case, as the Latin letter that it also stands for where the keyboard writes Cyrillic, Greek or the like. */
export function latinKey({ key, code }: KeyboardEvent): string {
  const letter = key > '~' ? /^Key(.)$/.exec(code)?.[1] : undefined
  return (letter ?? key).toLowerCase()
}

/** Whether a command key is held: Ctrl or Cmd. With Alt, keyboards write letters of their own. */
export const isCommand = ({ ctrlKey, metaKey, altKey }: KeyboardEvent) => (ctrlKey || metaKey) && !altKey

/** Whether the keys ask for the last change to be taken back, or to be made again. */
export function historyKey(event: KeyboardEvent): 'undo' | 'redo' | null {
  if (!isCommand(event)) return null
  const key = latinKey(event)
  if (key !== 'z' && key !== 'y') return null
  return key === 'y' || event.shiftKey ? 'redo' : 'undo'
}

/**
 * Hears the Enter that ends a text of one line; with Shift it does nothing. The key presses nothing else, such as a
 * button of the question that `run` brings up.
 */
export const onEnter = (run: () => void) => (event: ReactKeyboardEvent) => {
  if (event.key !== 'Enter' || isComposing(event)) return
  event.preventDefault()
  if (!event.shiftKey) run()
}

const LAYERS = ':is([role=dialog], [role=alertdialog], [role=menu])[data-state=open]'

/**
 * Whether a dialog, menu or popover lies over the page, or over the given layer. Keys that a page takes from the window
 * rest meanwhile.
 */
export function isCovered(layer?: Element | null): boolean {
  return [...document.querySelectorAll(LAYERS)].some((other) => other !== layer)
}

/** Whether what has the focus takes text, and with it every key. */
export function takesText(target: EventTarget | null): boolean {
  return (
    target instanceof HTMLElement &&
    (target.matches('input:not([type=range], [type=radio]), textarea, select') || target.isContentEditable)
  )
}
