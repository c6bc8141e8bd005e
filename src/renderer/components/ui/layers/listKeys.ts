import type { KeyboardEvent } from 'react'
import { isComposing } from '@/lib/input/keys'

/** Lets the arrow keys, Home and End go from option to option of a list; its options carry `data-option`. */
export function moveInList(event: KeyboardEvent<HTMLElement>): void {
  if (isComposing(event)) return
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
