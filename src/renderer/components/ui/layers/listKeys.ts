import type { KeyboardEvent } from 'react'
import { isComposing } from '@/lib/input/keys'

/** Letters that are typed this quickly after one another form one word. */
const TYPING_MS = 800
let typed: { list: Element; text: string; at: number } | null = null

const isTypingIn = ({ currentTarget, timeStamp }: KeyboardEvent) =>
  typed?.list === currentTarget && timeStamp - typed.at < TYPING_MS

/**
 * The first option whose label, or a word in it, begins with what is being typed. Typing the same letter again finds
 * the next one.
 */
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
 * Keyboard control for a list whose options have the attribute `data-option`: the arrow keys, Home and End move the
 * focus, and letters find an option. If the list has a search field, letters go to that field, and Enter there chooses
 * the first match.
 */
export function moveInList(event: KeyboardEvent<HTMLElement>): void {
  if (isComposing(event)) return
  const { key, currentTarget: list, target: field } = event
  const options = [...list.querySelectorAll<HTMLElement>('[data-option]')]
  const at = options.findIndex((option) => option === document.activeElement)
  const typing = field instanceof HTMLInputElement
  const isLetter = key.length === 1 && !(event.ctrlKey || event.metaKey || event.altKey)
  // A space presses the option, unless it is part of a word.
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

/**
 * When a panel opens, scrolls the chosen option or day into view and focuses it, unless the panel has a search field.
 */
export function startAtChosen(event: Event): void {
  const panel = event.currentTarget
  if (!(panel instanceof HTMLElement)) return
  const chosen = panel.querySelector<HTMLElement>(
    '[data-option][aria-pressed="true"], [data-day][tabindex="0"]',
  )
  // In a low window, the panel only gets its height after its first frame.
  requestAnimationFrame(() => chosen?.scrollIntoView({ block: 'nearest' }))
  if (!chosen || panel.querySelector('input')) return
  event.preventDefault()
  chosen.focus()
}
