import { isComposing, takesText } from './keys'

/** What the keys are for: a new capture, a new note, or the name of something new. */
type Reader = 'capture' | 'note' | 'name'

/** How long the keys wait for their field, in ms. */
const PATIENCE = 3000

let reader: Reader | null = null
/** What has been typed before the field is rendered. */
let early = ''
/** What had the focus when the keys were first caught. */
let before: Element | null = null
let timeout: ReturnType<typeof setTimeout> | undefined

function catchKey(event: KeyboardEvent) {
  const { key, ctrlKey, metaKey, altKey, target } = event
  if (ctrlKey || metaKey || altKey) return
  if (target !== before && takesText(target)) {
    // The user has gone on to another text field, and types there.
    stopCatching()
    return
  }
  if (key === 'Enter') early += '\n'
  else if (key === 'Backspace') early = early.slice(0, -1)
  else if (key.length === 1) early += key
  else return
  event.preventDefault()
  event.stopPropagation()
}

function stopCatching() {
  clearTimeout(timeout)
  removeEventListener('keydown', catchKey, true)
}

/** Collects all keys for a field that is not rendered yet. They follow the text that was already `typed`. */
export function catchKeys(next: Reader, typed = ''): void {
  stopCatching()
  if (reader !== next) early = ''
  early += typed
  reader = next
  before = document.activeElement
  addEventListener('keydown', catchKey, true)
  timeout = setTimeout(stopCatching, PATIENCE)
}

/** Returns the lines that were typed too early, and stops collecting keys. */
export function takeKeys(next: Reader): [line: string, ...lines: string[]] {
  if (reader !== next) return ['']
  stopCatching()
  const [line = '', ...lines] = early.split('\n')
  early = ''
  reader = null
  return [line, ...lines]
}

/**
 * Writes `typed` into the empty field of a new row, once that field is rendered and takes the focus. `onEnter` is
 * called when the user presses Enter there.
 */
export function typeIntoNew(typed: string, onEnter?: () => void): void {
  const text = typed.replaceAll('\n', ' ')
  if (!text && !onEnter) return
  const known = new Set<EventTarget | null>(document.querySelectorAll('input, textarea'))
  const waiting = new AbortController()
  const options = { capture: true, signal: waiting.signal }
  const stop = () => waiting.abort()
  const write = ({ target: field }: Event) => {
    if (!takesText(field)) return
    stop()
    if (known.has(field) || !(field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement))
      return
    const onKeyDown = (event: Event) => {
      const { key, shiftKey } = event as KeyboardEvent
      if (key === 'Enter' && !shiftKey && !isComposing(event as KeyboardEvent)) onEnter?.()
    }
    field.addEventListener('keydown', onKeyDown)
    // Once the user has left the field, `onEnter` does not apply any more. If the field is still the active element,
    // only the window has lost the focus.
    field.addEventListener('blur', () => {
      if (document.activeElement !== field) field.removeEventListener('keydown', onKeyDown)
    })
    if (!text) return
    // The field may still be rendering.
    queueMicrotask(() => {
      if (field.value || document.activeElement !== field) return
      field.setRangeText(text, 0, 0, 'end')
      field.dispatchEvent(new InputEvent('input', { bubbles: true, inputType: 'insertText', data: text }))
    })
  }
  addEventListener('focusin', write, options)
  // After another press, the focus may move to any other field.
  addEventListener('keydown', stop, options)
  addEventListener('pointerdown', stop, options)
}
