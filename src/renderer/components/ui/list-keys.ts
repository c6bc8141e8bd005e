import type { KeyboardEvent } from 'react'

/** Lets the arrow keys, Home and End go from option to option of a list; its options carry `data-option`. */
export function moveInList(event: KeyboardEvent<HTMLElement>): void {
  const options = [...event.currentTarget.querySelectorAll<HTMLElement>('[data-option]')]
  const at = options.findIndex((option) => option === document.activeElement)
  const typing = event.target instanceof HTMLInputElement
  const targets: Record<string, number> = {
    ArrowDown: Math.min(at + 1, options.length - 1),
    ArrowUp: Math.max(at - 1, 0),
    ...(typing ? {} : { Home: 0, End: options.length - 1 }),
  }
  const target = options[targets[event.key] ?? -1]
  if (!target) return
  event.preventDefault()
  target.focus()
}

/** Brings the chosen option into view as a list opens, and the focus to it unless a search field takes that. */
export function startAtChosen(event: Event, searching = false): void {
  if (!(event.currentTarget instanceof HTMLElement)) return
  const chosen = event.currentTarget.querySelector<HTMLElement>('[data-option][aria-pressed="true"]')
  chosen?.scrollIntoView({ block: 'nearest' })
  if (!chosen || searching) return
  event.preventDefault()
  chosen.focus()
}
