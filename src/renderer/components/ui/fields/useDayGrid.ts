import { useState, type FocusEvent, type KeyboardEvent } from 'react'
import { flushSync } from 'react-dom'
import { addDays } from '@/lib/dates'

interface DayGrid {
  /** Whole weeks. */
  days: readonly string[]
  /** Where Tab arrives. */
  home: string
  /** Turns to a day that isn't among them; without it the arrow keys end with them. */
  show?: (day: string) => void
}

const dayAt = (target: EventTarget) => (target instanceof HTMLElement ? target.dataset['day'] : undefined)

/**
 * Makes one stop for Tab of all days of a grid, whose controls carry `data-day`; the arrow keys go from day to day,
 * Home and End to the ends of the week.
 */
export function useDayGrid({ days, home, show }: DayGrid) {
  /** The day that the keys have come to. */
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
        const place = days.indexOf(day) % 7
        const steps: Record<string, number> = {
          ArrowLeft: -1,
          ArrowRight: 1,
          ArrowUp: -7,
          ArrowDown: 7,
          Home: -place,
          End: 6 - place,
        }
        const step = steps[event.key]
        if (step === undefined) return
        event.preventDefault()
        const target = addDays(day, step)
        const grid = event.currentTarget
        // The other month has to stand before one of its days can take the focus.
        if (show && !days.includes(target)) flushSync(() => show(target))
        grid.querySelector<HTMLElement>(`[data-day="${target}"]`)?.focus()
      },
    },
  }
}
