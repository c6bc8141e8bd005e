/*
 * Draws a pill that shows whether it is selected, in its colours and for screen readers, and
 * leaves it to the owner to change `selected` after a click.
 */
import type { ReactNode } from 'react'
import { cx } from '@/lib/cx'

interface ChipProps {
  selected: boolean
  onClick: () => void
  children: ReactNode
}

/** A toggle button in the form of a pill. */
export const Chip = ({ selected, onClick, children }: ChipProps) => (
  <button
    type="button"
    aria-pressed={selected}
    onClick={onClick}
    className={cx(
      'h-8 rounded-pill border px-3 text-small focus-ring transition-colors',
      selected
        ? 'border-primary bg-primary font-medium text-primary-foreground'
        : 'border-border-strong text-soft-foreground hover:bg-fill-2 hover:text-foreground',
    )}
  >
    {children}
  </button>
)
