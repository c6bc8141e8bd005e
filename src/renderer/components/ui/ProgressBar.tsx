import { cx } from '@/lib/cx'

export function ProgressBar({ percent, className }: { percent: number; className?: string | undefined }) {
  return (
    <span aria-hidden className={cx('block h-1 overflow-hidden rounded-pill bg-fill-3', className)}>
      <span
        className={cx(
          'block h-full rounded-pill transition-[width] duration-300',
          percent === 100 ? 'bg-success' : 'bg-info',
        )}
        style={{ width: `${percent}%` }}
      />
    </span>
  )
}
