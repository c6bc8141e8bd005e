import type { KeyboardEvent } from 'react'
import { isComposing } from '@/lib/input/keys'

/** Letters that follow one another this fast are one word. */
const TYPING_MS = 800
let typed: { list: Element; text: string; at: number } | null = null

const isTypingIn = ({ currentTarget, timeStamp }: KeyboardEvent) =>
  typed?.list === currentTarget && timeStamp - typed.at < TYPING_MS

/** The option that begins with what is being typed, or has a word that does. The same letter again leads to the next one. */
function typedOption(options: readonly HTMLElement[], event: KeyboardEvent) {
  const letter = event.key.toLowerCase()
  const word = ((isTypingIn(event) && typed?.text) || '') + letter
  typed = { list: event.currentTarget, text: word, at: event.timeStamp }
  const isRepeated = new Set(word).size === 1
  const text = isRepeated ? letter : word
  const at = options.findIndex((option) => option === document.activeElement)
  const from = isRepeated ? at + 1 : Math.max(at, 0)
  const order = [...options.slice(from), ...options.slice(0, from)]
  const labelOf = (option: HTMLElement) => ` ${option.textContent.toLowerCase()}`
  return (
    order.find((option) => labelOf(option).startsWith(` ${text}`)) ??
    order.find((option) => labelOf(option).includes(` ${text}`))
  )
}

/**
 * Lets the arrow keys, Home and End go from option to option of a list, and letters to the one that they begin; its
 * options carry `data-option`. Where the list has a search field, that takes the letters, and its Enter the first match.
 */
export function moveInList(event: KeyboardEvent<HTMLElement>): void {
  if (isComposing(event)) return
  const { key, currentTarget: list, target: field } = event
  const options = [...list.querySelectorAll<HTMLElement>('[data-option]')]
  const at = options.findIndex((option) => option === document.activeElement)
  const typing = field instanceof HTMLInputElement
  const isLetter = key.length === 1 && !(event.ctrlKey || event.metaKey || event.altKey)
  // A space alone presses the option.
  if (!typing && isLetter && (key !== ' ' || isTypingIn(event))) {
    const search = list.querySelector('input')
    if (search) search.focus()
    else {
      typedOption(options, event)?.focus()
      event.preventDefault()
    }
    return
  }
  if (typing && key === 'Enter' && field.value.trim()) {
    event.preventDefault()
    options[0]?.click()
    return
  }
  const targets: Record<string, number> = {
    ArrowDown: Math.min(at + 1, options.length - 1),
    ArrowUp: Math.max(at - 1, 0),
    ...(typing ? {} : { Home: 0, End: options.length - 1 }),
  }
  const target = options[targets[key] ?? -1]
  if (!target) return
  event.preventDefault()
  target.focus()
}

/** Brings the chosen option or day into view as a panel opens, and the focus to it unless a search field takes that. */
export function startAtChosen(event: Event): void {
  const panel = event.currentTarget
  if (!(panel instanceof HTMLElement)) return
  const chosen = panel.querySelector<HTMLElement>(
    '[data-option][aria-pressed="true"], [data-day][tabindex="0"]',
  )
  // Where there is little room, the panel gets its height only after its first frame has been laid out.
  requestAnimationFrame(() => chosen?.scrollIntoView({ block: 'nearest' }))
  if (!chosen || panel.querySelector('input')) return
  event.preventDefault()
  chosen.focus()
}
