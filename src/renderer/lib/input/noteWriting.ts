import { takesText } from './keys'

/** Notes from now on whether the user turns to a text, and answers that once, when it is asked. */
export function noteWriting(): () => boolean {
  let writes = false
  const listening = new AbortController()
  const note = ({ type, target }: Event) => {
    if (type === 'input' || takesText(target)) writes = true
  }
  for (const type of ['pointerdown', 'input']) {
    addEventListener(type, note, { capture: true, signal: listening.signal })
  }
  return () => {
    listening.abort()
    return writes
  }
}
