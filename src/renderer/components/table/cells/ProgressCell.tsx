import { ProgressBar } from '@/components/ui/ProgressBar'
import { cx } from '@/lib/cx'
import { asPercent } from '@/lib/percent'
import { Empty } from './cells'

interface ProgressCellProps {
  /** From 0 to 1; null when it is unknown. */
  progress: number | null
  /** Whether the user has set the progress, instead of it being computed. */
  isManual: boolean
  /** The tooltip, which says how the progress is computed. */
  hint: string | undefined
}

export function ProgressCell({ progress, isManual, hint }: ProgressCellProps) {
  if (progress === null) return <Empty />
  const percent = asPercent(progress)
  return (
    <span title={hint} className="flex w-full items-center gap-3">
      <ProgressBar percent={percent} className="flex-1" />
      <span
        className={cx(
          'w-9 flex-none text-right font-display text-small tabular-nums',
          isManual ? 'font-medium' : 'text-muted-foreground',
        )}
      >
        {percent}%
      </span>
    </span>
  )
}
