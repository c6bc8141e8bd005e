import type { KeyboardEvent } from 'react'

const STEPS: Readonly<Record<string, number>> = { ArrowRight: 1, ArrowDown: 1, ArrowLeft: -1, ArrowUp: -1 }

/**
 * Handles the arrow keys in a group of radio buttons: they focus and choose the next button, and wrap around at the
 * ends.
 */
export function chooseByArrows(event: KeyboardEvent<HTMLElement>, choose: (index: number) => void): void {
  const buttons = [...event.currentTarget.querySelectorAll<HTMLElement>('[role=radio]')]
  const at = buttons.findIndex((button) => button === event.target)
  const step = STEPS[event.key]
  if (!step || at < 0) return
  event.preventDefault()
  const next = (at + step + buttons.length) % buttons.length
  buttons[next]?.focus()
  choose(next)
}
