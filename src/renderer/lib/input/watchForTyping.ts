import { takesText } from './keys'

/**
 * Watches whether the user clicks into a text field or types from now on. The returned function ends that and returns
 * the result.
 */
export function watchForTyping(): () => boolean {
  let isTyping = false
  const listening = new AbortController()
  const note = ({ type, target }: Event) => {
    if (type === 'input' || takesText(target)) isTyping = true
  }
  for (const type of ['pointerdown', 'input']) {
    addEventListener(type, note, { capture: true, signal: listening.signal })
  }
  return () => {
    listening.abort()
    return isTyping
  }
}
