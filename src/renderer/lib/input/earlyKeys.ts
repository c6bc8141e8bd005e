import { isComposing, takesText } from './keys'

/** Who takes the keys: a new capture, a new note, or the name of something new. */
type Reader = 'capture' | 'note' | 'name'

/** For how long the keys wait for a field, in ms. */
const PATIENCE = 3000

let reader: Reader | null = null
/** What is typed before the field is on screen. */
let early = ''
/** What had the focus when the field was asked for. */
let before: Element | null = null
let giveUp: ReturnType<typeof setTimeout> | undefined

function catchKey(event: KeyboardEvent) {
  const { key, ctrlKey, metaKey, altKey, target } = event
  if (ctrlKey || metaKey || altKey) return
  if (target !== before && takesText(target)) {
    // Whoever has gone on to another field writes in that one.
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
  clearTimeout(giveUp)
  removeEventListener('keydown', catchKey, true)
}

/** Keeps all keys for a field that was asked for and is not on screen yet, behind what was `typed` before that. */
export function catchKeys(next: Reader, typed = ''): void {
  stopCatching()
  if (reader !== next) early = ''
  early += typed
  reader = next
  before = document.activeElement
  addEventListener('keydown', catchKey, true)
  giveUp = setTimeout(stopCatching, PATIENCE)
}

/** Answers the lines that were typed too early, and leaves all further keys to the field. */
export function takeKeys(next: Reader): [line: string, ...lines: string[]] {
  if (reader !== next) return ['']
  stopCatching()
  const [line = '', ...lines] = early.split('\n')
  early = ''
  reader = null
  return [line, ...lines]
}

/**
 * Writes what was typed too early into the empty field that a new row brings along and that takes the focus. `onEnter`
 * runs when Enter ends what is typed there.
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
    const press = (event: Event) => {
      const { key, shiftKey } = event as KeyboardEvent
      if (key === 'Enter' && !shiftKey && !isComposing(event as KeyboardEvent)) onEnter?.()
    }
    field.addEventListener('keydown', press)
    // Whoever comes back to it changes a name. Another window may have the keyboard for a while.
    field.addEventListener('blur', () => {
      if (document.activeElement !== field) field.removeEventListener('keydown', press)
    })
    if (!text) return
    // Whatever draws the field is still at work on it.
    queueMicrotask(() => {
      if (field.value || document.activeElement !== field) return
      field.setRangeText(text, 0, 0, 'end')
      field.dispatchEvent(new InputEvent('input', { bubbles: true, inputType: 'insertText', data: text }))
    })
  }
  addEventListener('focusin', write, options)
  // The next press may lead to any other field.
  addEventListener('keydown', stop, options)
  addEventListener('pointerdown', stop, options)
}
