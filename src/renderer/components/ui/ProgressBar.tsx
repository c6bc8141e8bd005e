/*
 * Draws a thin decorative bar, hidden from screen readers, whose fill is as wide as the
 * percentage.
 */
import { cx } from '@/lib/cx'

interface ProgressBarProps {
  /** From 0 to 100. Pass it unrounded if 99.6 must not look complete. */
  percent: number
  ink?: 'bg-primary' | 'bg-info' | 'bg-success' | 'bg-danger' | 'bg-muted-foreground/50' | undefined
  className?: string | undefined
}

export function ProgressBar({ percent, ink, className }: ProgressBarProps) {
  // Without `ink`, only exactly 100 gives the success colour, and 99.6 keeps the info colour.
  return (
    <span aria-hidden className={cx('block h-1 overflow-hidden rounded-pill bg-fill-3', className)}>
      <span
        className={cx(
          'block h-full rounded-pill transition-[width] duration-300',
          ink ?? (percent === 100 ? 'bg-success' : 'bg-info'),
        )}
        style={{ width: `${percent}%` }}
      />
    </span>
  )
}
