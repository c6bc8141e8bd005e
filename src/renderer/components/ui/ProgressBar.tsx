import { cx } from '@/lib/cx'

interface ProgressBarProps {
  percent: number
  /** It goes on no more. */
  abandoned?: boolean | undefined
  className?: string | undefined
}

export function ProgressBar({ percent, abandoned = false, className }: ProgressBarProps) {
  return (
    <span aria-hidden className={cx('block h-1 overflow-hidden rounded-pill bg-fill-3', className)}>
      <span
        className={cx(
          'block h-full rounded-pill transition-[width] duration-300',
          abandoned ? 'bg-muted-foreground/50' : percent === 100 ? 'bg-success' : 'bg-info',
        )}
        style={{ width: `${percent}%` }}
      />
    </span>
  )
}
