import { ProgressBar } from '@/components/ui/ProgressBar'
import { cx } from '@/lib/cx'
import { asPercent } from '@/lib/percent'
import { Empty } from './cells'

interface ProgressCellProps {
  /** From 0 to 1; null where nothing tells. */
  progress: number | null
  /** Set by hand, not worked out. */
  firm: boolean
  /** Where the figure comes from. */
  hint: string | undefined
}

export function ProgressCell({ progress, firm, hint }: ProgressCellProps) {
  if (progress === null) return <Empty />
  const percent = asPercent(progress)
  return (
    <span title={hint} className="flex w-full items-center gap-3">
      <ProgressBar percent={percent} className="flex-1" />
      <span
        className={cx(
          'w-9 flex-none text-right font-display text-small tabular-nums',
          firm ? 'font-medium' : 'text-muted-foreground',
        )}
      >
        {percent}%
      </span>
    </span>
  )
}
