import { useState, type FocusEvent, type KeyboardEvent } from 'react'
import { flushSync } from 'react-dom'
import { addDays } from '@/lib/dates'

interface DayGrid {
  /** All days of the grid, in whole weeks. */
  days: readonly string[]
  /** The day that Tab focuses first. */
  home: string
  /** Shows the month of a day outside the grid. Without it, the arrow keys stop at the edges. */
  show?: (day: string) => void
}

const dayAt = (target: EventTarget) => (target instanceof HTMLElement ? target.dataset['day'] : undefined)

/**
 * Keyboard control for a grid of days, whose buttons have the attribute `data-day`. Tab stops once at the grid, the
 * arrow keys move from day to day, and Home and End go to the ends of the week.
 */
export function useDayGrid({ days, home, show }: DayGrid) {
  /** The day that has the focus. */
  const [at, setAt] = useState<string | null>(null)
  return {
    stop: at !== null && days.includes(at) ? at : home,
    keys: {
      onFocus: ({ target }: FocusEvent) => setAt((before) => dayAt(target) ?? before),
      onBlur({ currentTarget, relatedTarget }: FocusEvent) {
        if (!currentTarget.contains(relatedTarget)) setAt(null)
      },
      onKeyDown(event: KeyboardEvent) {
        const day = dayAt(event.target)
        if (!day || event.altKey || event.ctrlKey || event.metaKey) return
        const column = days.indexOf(day) % 7
        const steps: Record<string, number> = {
          ArrowLeft: -1,
          ArrowRight: 1,
          ArrowUp: -7,
          ArrowDown: 7,
          Home: -column,
          End: 6 - column,
        }
        const step = steps[event.key]
        if (step === undefined) return
        event.preventDefault()
        const target = addDays(day, step)
        const grid = event.currentTarget
        // The other month has to be rendered before one of its days can take the focus.
        if (show && !days.includes(target)) flushSync(() => show(target))
        grid.querySelector<HTMLElement>(`[data-day="${target}"]`)?.focus()
      },
    },
  }
}
