import type { KeyboardEvent } from 'react'

const STEPS: Readonly<Record<string, number>> = { ArrowRight: 1, ArrowDown: 1, ArrowLeft: -1, ArrowUp: -1 }

/** For a group of radio buttons, of which Tab stops at one: the arrow keys go round them and choose. */
export function chooseByArrows(event: KeyboardEvent<HTMLElement>, choose: (place: number) => void): void {
  const buttons = [...event.currentTarget.querySelectorAll<HTMLElement>('[role=radio]')]
  const at = buttons.findIndex((button) => button === event.target)
  const step = STEPS[event.key]
  if (!step || at < 0) return
  event.preventDefault()
  const next = (at + step + buttons.length) % buttons.length
  buttons[next]?.focus()
  choose(next)
}
